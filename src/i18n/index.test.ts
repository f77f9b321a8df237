/*
 * Checks which language and texts are shown when loads overlap, fail, or are served from outside.
 */
import { expect, it, vi } from 'vitest';
import { build } from '@/config/build';
import { i18nInstance, loadLocale, shownLocale, storedLocale, t } from '.';

it('shows the language chosen last, even when the texts of another one arrive later', async () => {
  await loadLocale('en');
  storedLocale.value = 'tr';
  const slow = loadLocale('tr');
  // The choice returns to English while Turkish is still loading, so its late arrival must change
  // nothing.
  storedLocale.value = 'en';
  await loadLocale('en');
  await slow;
  expect(i18nInstance.global.locale.value).toBe('en');
});

it('shows English, and says so, where the texts of the chosen language can not be loaded', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.doMock('@/locales/hu.json', () => Promise.reject(new Error('a broken file')));
  await loadLocale('en');
  storedLocale.value = 'hu';
  await loadLocale('hu');
  expect([shownLocale.value, t('cancel')]).toEqual(['en', 'Cancel']);
  // The choice itself is kept, although English is shown in its place.
  expect(storedLocale.value).toBe('hu');
});

it("shows the server's texts as they are written, with their placeholders filled", async () => {
  build.catalogueUrl = 'https://texts.example';
  const texts = { login_input2: 'you@example | {} 5 %', screen_text11: '{name}: {0}', confirm: 3 };
  vi.stubGlobal('fetch', async () => Response.json(texts));
  storedLocale.value = 'sl';
  await loadLocale('sl');
  build.catalogueUrl = '';
  expect(t('login_input2')).toBe(texts.login_input2);
  // "$&" has a special meaning in a replacement string of String.replace, so it must come through
  // literally.
  expect([t('screen_text11', [0]), t('screen_text11', { name: '$&' })]).toEqual(['{name}: 0', '$&: {0}']);
  // The served value is a number and not a text, so the built-in Slovenian one stands.
  expect(t('confirm')).toBe('Potrdi');
});
