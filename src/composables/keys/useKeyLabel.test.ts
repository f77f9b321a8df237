/*
 * Opens a keyboard with each kind of legend and checks where the label of a key without an action
 * comes from.
 */
import { expect, it } from 'vitest';
import { useProtocol } from '@/composables/useProtocol';
import { openKeyboard } from '../../../tests/openKeyboard';
import { useKeyLabel } from './useKeyLabel';

const SLASH = 56;

it.each([
  { legends: 'English', keyboardLang: undefined, label: '/?' },
  { legends: 'national', keyboardLang: 'frText', label: '!§' },
  { legends: 'two-line', keyboardLang: 'jaTextBr', label: '? ・\n/ め' },
])('names an unassigned key with $legends legends as it is printed', async ({ keyboardLang, label }) => {
  // useKeyLabel reads the legend language once, when it is called, so the keyboard must be open
  // before.
  await openKeyboard(undefined, { keyboardLang });
  useProtocol();
  const { resolveKeyLabel } = useKeyLabel(() => []);
  expect(resolveKeyLabel({ name: '!§', keyCode: SLASH })).toBe(label);
});
