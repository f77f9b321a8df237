/*
 * Checks which texts get a capital: Turkish turns "i" into "İ", while names, addresses,
 * placeholders and scripts without capitals stay as they are.
 */
import { expect, it } from 'vitest';
import { withCapital } from './capital';

it.each([
  ['en', 'shortcut command', 'Shortcut command'],
  ['en', ' press', ' Press'],
  ['uk', 'екран', 'Екран'],
  ['fr', 'écran matriciel', 'Écran matriciel'],
  ['tr', 'ilk ayar', 'İlk ayar'],
  ['en', 'macOS keys', 'macOS keys'],
  ['en', 'you@example', 'you@example'],
  ['en', '{name} is read', '{name} is read'],
  ['ja', 'eスポーツモード', 'eスポーツモード'],
  ['ko', 'jpg, png 형식만 지원됩니다', 'jpg, png 형식만 지원됩니다'],
])('in %s "%s" stands alone as "%s"', (locale, text, shown) =>
  expect(withCapital(text, 'nav_macro', locale)).toBe(shown),
);

// The key decides here: login_input4 is listed as continuing a sentence, though its text starts
// with a small letter.
it('leaves the middle of a sentence small', () =>
  expect(withCapital('s until you can resend', 'login_input4', 'en')).toBe('s until you can resend'));
