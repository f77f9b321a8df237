import { afterEach, expect, it, vi } from 'vitest';
import type { RawKeyAction, UserKey } from '@/records/deviceRecord';
import { basicChars, extendChars, funcV2Chars, jaExtendChars } from './characters';
import { decodeKeyAction, encodeKeyTable, slotsOf } from './keyActions';

afterEach(() => vi.restoreAllMocks());

const encode = (userKey: UserKey) => Array.from(encodeKeyTable([{ value: 0, userKey }], 'test').slice(0, 4));
const raw = (...bytes: number[]) => slotsOf(Uint8Array.from(bytes))[0] as RawKeyAction;

it.each<[string, number[], Partial<UserKey>]>([
  ['a mouse button', [1, 1, 16, 0], { page: 'MOUSE', param1: 1, value: 16 }],
  ['the wheel', [1, 3, 255, 0], { page: 'MOUSE', param1: 3, value: 255 }],
  ['a letter', [2, 0, 4, 0], { name: 'A' }],
  ['a modifier', [2, 0, 0xe0, 0], { name: 'L-Ctrl' }],
  ['a consumer key', [3, 0x23, 2, 0], { page: 'CONSUMER_KEY', value: 0x223 }],
  ['a macro', [6, 2, 1, 5], { name: 'M3', page: 'MACRO', value: 2, param1: 2, param2: 1, param3: 5 }],
  ['a combination', [7, 1, 2, 3], { page: 'CB', param1: 1, param2: 2, param3: 3 }],
  ['a dynamic keystroke', [8, 63, 0, 0], { name: 'DKS63', page: 'DKS', value: 63 }],
  ['mod tap', [9, 1, 2, 3], { page: 'MT', param1: 1, param2: 2, param3: 3 }],
  ['a toggle', [10, 4, 0, 0], { page: 'TGL', value: 4 }],
  ['opposite keys', [11, 4, 7, 9], { page: 'SOCD', text: 'senior_btn2', param1: 4, param2: 7, param3: 9 }],
  ['a key pair', [12, 0, 7, 9], { page: 'RS', param1: 0, param2: 7, param3: 9 }],
  ['a function', [13, 0, 1, 0x2a], { page: 'FUNC', value: 298 }],
  ['an end action', [14, 1, 2, 0], { page: 'END', param1: 1, param2: 2 }],
  ['multi-point', [15, 1, 2, 3], { page: 'MPT', param1: 1, param2: 2, param3: 3 }],
  [
    'two new functions',
    [0x90, 0, 0x20, 0],
    { page: 'FUNC_V2', value: 0x2000, param1: 0x1000, param2: 0x2000 },
  ],
  [
    'a key beside a new function',
    [0x90, 1, 0, 0x3a],
    { name: 'F1', text: 'fun2_4097', page: 'FUNC_V2', value: 58, param1: 0x1001, param2: 58 },
  ],
  ['a key among the new functions', [0x80, 0, 0, 4], { name: 'A', page: 'FUNC_V2', value: 4, param1: 0 }],
])('%s is read from its slot and written back the same', (_, slot, expected) => {
  const action = decodeKeyAction(raw(...slot))!;
  expect(action).toMatchObject(expected);
  expect(encode(action)).toEqual(slot);
});

it('a new function chosen from the vocabulary fills the id that its row names', () => {
  const row = (value: number) => funcV2Chars.find((each) => each.value === value)!;
  expect(encode(row(0x1000))).toEqual([0x90, 0, 0, 0]);
  expect(encode(row(0x2000))).toEqual([0x80, 0, 0x20, 0]);
});

it('a slot with a modifier and a key is read as the modifier alone', () => {
  expect(decodeKeyAction(raw(2, 1, 4, 0))).toMatchObject(extendChars.find((row) => row.name === 'L-Ctrl')!);
  expect(decodeKeyAction(raw(2, 3, 4, 0))).toMatchObject(basicChars[0]!);
});

it('the extra Japanese keys exist on Japanese keyboards only', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const slot = raw(2, 0, 137, 0);
  expect(decodeKeyAction(slot, { keyboardLang: 'jaTextBr' })).toBe(jaExtendChars[0]);
  expect(decodeKeyAction(slot, { keyboardLang: 'frText' })).toMatchObject({ page: 'UNKNOWN' });
  expect(warn).toHaveBeenCalledOnce();
});

it.each([
  ['a page without a form', [4, 1, 0, 0]],
  ['a keystroke beyond the last', [8, 64, 0, 0]],
  ['a mouse action of another kind', [1, 2, 0, 0]],
  ['a page of later firmware', [127, 1, 2, 3]],
  ['a key beside its modifier', [2, 1, 4, 0]],
  ['a pair of another mode', [12, 1, 7, 9]],
  ['an end action with more in it', [14, 1, 2, 3]],
])('%s, which the program only partly knows, is written back as it was', (_, slot) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The record keeps it as text.
  const stored = JSON.parse(JSON.stringify(decodeKeyAction(raw(...slot)))) as UserKey;
  expect(encode(stored)).toEqual(slot);
});

it('an action without a form leaves its slot empty', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(encode({ name: 'Power', page: 'SYSTEM_KEY', value: 1 })).toEqual([0, 0, 0, 0]);
  expect(warn).toHaveBeenLastCalledWith(expect.stringMatching(/^test/));
});

it('a key usage beyond a byte is refused instead of becoming another key', () => {
  expect(() => encode({ name: 'X', page: 'KEYBOARD', value: 260 })).toThrow(RangeError);
});
