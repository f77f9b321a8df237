/*
 * Checks the translation between button actions and their four-byte slots in both directions. Most
 * cases encode an action into an empty slot and decode the same bytes again, so a change to one
 * direction alone shows up here. The rest cover how combinations are named and what becomes of
 * slots or actions without a known form.
 */
import { expect, test, vi } from 'vitest';
import type { MouseButton, UserKey } from '@/records/deviceRecord';
import { decodeButtonAction, decodeButtonList, encodeMouseAction } from './buttonActions';
import { buildComboChar, comboKeyChars, extendChars, mouseChars } from './characters';

type Slot = [number, number, number, number];
const decode = ([pageType, param1, param2, param3]: Slot) =>
  decodeButtonAction({ pageType, param1, param2, param3 });
function encode(action: UserKey) {
  // Starts from zeros, so an action that can't be stored comes back as four zeros.
  const table = new Uint8Array(4);
  encodeMouseAction(table, 0, action, 'test');
  return [...table];
}

// The consumer key shows the byte order: 0x223 is stored as 0x23, then 2. The modifier key goes
// out with an empty mask, although its row carries bit 128.
test.each<[string, UserKey, Slot]>([
  ['a combination', buildComboChar(3, 4), [2, 3, 4, 0]],
  ['modifiers alone', buildComboChar(0x12), [2, 0x12, 0, 0]],
  ['a modifier key', extendChars.find(({ name }) => name === 'R-Win')!, [2, 0, 231, 0]],
  ['the wheel', mouseChars.find(({ value }) => value === 255)!, [1, 3, 255, 0]],
  [
    'a consumer key',
    { name: '主页', page: 'CONSUMER_KEY', value: 0x223, text: 'medium_text12' },
    [3, 0x23, 2, 0],
  ],
  [
    'fire while held',
    { name: '连击x0', page: 'MOUSE', value: 0, param1: 5, param3: 10, text: 'mouse_text_fire' },
    [1, 5, 0, 10],
  ],
  ['a macro', { name: 'M3', page: 'MACRO', value: 2, param1: 2, param2: 1, param3: 5 }, [6, 2, 1, 5]],
])('%s goes to the mouse and comes back', (_, action, slot) => {
  expect(encode(action)).toEqual(slot);
  expect(decode(slot)).toEqual(action);
});

test('combinations are named after their keys, and one modifier beside its own bit is none', () => {
  expect(buildComboChar(3, 4).name).toBe('L-Ctrl + L-Shift + A');
  expect(buildComboChar(0x12).name).toBe('R-Ctrl + L-Shift');
  // Usage 0xe1 lies in the modifier range and counts as no key, so the mask 1 alone decides the
  // name.
  expect(decode([2, 1, 0xe1, 0])?.name).toBe('L-Ctrl');
  expect(comboKeyChars).toHaveLength(98);
});

test('an action that the program does not know stays on its button; one without a form leaves it empty', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(encode({ name: 'DKS1', page: 'DKS', value: 1 })).toEqual([0, 0, 0, 0]);
  const button: MouseButton = { value: 1, name: '', text: 'mouse_text1', className: '' };
  // The same button object stands in two places, so the results below need a copy that gives each
  // place an object of its own.
  const buttonList = [{ ...button, userKey: buildComboChar(1, 4) }, button, button];
  const slots = [
    { pageType: 1, param1: 1, param2: 32, param3: 0 },
    { pageType: 9, param1: 1, param2: 2, param3: 3 },
    { pageType: 0, param1: 0, param2: 0, param3: 0 },
  ];
  const decoded = decodeButtonList(slots, { buttonList });
  expect(decoded.map(({ userKey }) => userKey && encode(userKey))).toEqual([
    [1, 1, 32, 0],
    [9, 1, 2, 3],
    undefined,
  ]);
  expect(buttonList[0]!.userKey).toBeDefined();
});
