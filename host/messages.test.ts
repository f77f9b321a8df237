/*
 * Checks how a key becomes text: a whole key wins over a dotted path, and anything but a non-empty
 * string gives the key back.
 */
import { expect, test } from 'vitest';
import { setHostMessages, translateMain } from './messages.ts';

// 'constructor' must not find the member that objects inherit, '$&' must stay literal, and {total}
// stays because no parameter has that name.
test.each([
  ['plain', undefined, 'Plain'],
  ['a.b', undefined, 'whole key'],
  ['menu.file.open', undefined, 'Open'],
  ['menu.file', undefined, 'menu.file'],
  ['empty', undefined, 'empty'],
  ['constructor', undefined, 'constructor'],
  ['greeting', { name: '$&', count: 0 }, 'Hello $&, 0 of {total}'],
])('the text of %s', (key, parameters, text) => {
  setHostMessages({
    plain: 'Plain',
    'a.b': 'whole key',
    a: { b: 'path' },
    menu: { file: { open: 'Open' } },
    empty: '',
    greeting: 'Hello {name}, {count} of {total}',
  });
  expect(translateMain(key, parameters)).toBe(text);
});
