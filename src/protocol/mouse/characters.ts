/*
 * Derives the mouse's key tables from those of the keyboard when the module loads, and builds key
 * combinations from them. Key rows are reduced to what a mouse action needs, while mouse and
 * consumer rows stay the keyboard's own objects. The combination tables are filtered from the
 * finished key tables, so they have to be declared after them.
 */
import {
  basicChars as keyboardBasicChars,
  extendChars as keyboardExtendChars,
  specialChars as keyboardSpecialChars,
} from '../default/characters';
import type { KeyChar, UserKey } from '@/records/deviceRecord';

export { allKeyChars } from '../default/characters';

/** The kind of a mouse action, which its `param1` carries. */
export const MouseType = { BUTTON: 1, WHEEL: 3, FIRE: 5, CURSOR: 6 } as const;

/**
 * Leaves `param1` out altogether where a row has none, instead of adding it as undefined.
 */
const withoutLegends = ({ name, value, param1, page }: KeyChar): KeyChar =>
  param1 === undefined ? { name, value, page } : { name, value, param1, page };

const FN_USAGE = 175;
const KEYPAD_CLEAR_USAGE = 111;
/**
 * Its mask bit is 128, the highest of the byte, and 231 is the last modifier usage.
 */
const RIGHT_WIN: KeyChar = { name: 'R-Win', value: 231, param1: 128, page: 'KEYBOARD' };

export const basicChars = keyboardBasicChars.filter(({ value }) => value !== FN_USAGE).map(withoutLegends);

/** Named keys; unlike keyboards, mice also know the right Windows key. */
export const extendChars = keyboardExtendChars
  .filter(({ value }) => value !== KEYPAD_CLEAR_USAGE)
  .map(withoutLegends)
  .flatMap((row) => (row.name === 'L-Win' ? [row, RIGHT_WIN] : [row]));

export const mouseChars = keyboardSpecialChars.filter(({ page }) => page === 'MOUSE');
export const specialChars = mouseChars;
export const consumerChars = keyboardSpecialChars.filter(({ page }) => page === 'CONSUMER_KEY');

/**
 * These rows have no `param3`: it holds the amount of movement, which decoding adds from the slot.
 */
export const mouseCursorChars: KeyChar[] = [
  { name: 'X方向移动', page: 'MOUSE', value: 1, param1: MouseType.CURSOR, text: 'mouse_text_cursor_x' },
  { name: 'Y方向移动', page: 'MOUSE', value: 2, param1: MouseType.CURSOR, text: 'mouse_text_cursor_y' },
];

/** One click every 2 ms: what a new fire button starts from. */
export const mouseFireChar: KeyChar = {
  name: 'mouse_text_fire',
  page: 'MOUSE',
  value: 1,
  param1: MouseType.FIRE,
  param3: 2,
  text: 'mouse_text_fire',
};

const modifierChars = extendChars.filter(({ param1 }) => param1);
export const comboModifierChars = modifierChars.filter(({ name }) => name.startsWith('L-'));
/**
 * Rows with a modifier bit are left out, since a combination holds those in its mask.
 */
export const comboKeyChars = [...basicChars, ...extendChars].filter(({ param1 }) => !param1);

/** The key action that holds the modifiers of `mask` while it presses `key`. */
export function buildComboChar(mask: number, key = 0): UserKey & { value: number } {
  // Names follow the order of the table, not of the bits: 0x12 gives R-Ctrl before L-Shift.
  const held = modifierChars.filter(({ param1 = 0 }) => mask & param1);
  // Key 0 stands for modifiers alone. A key without a row adds nothing to the name but is still
  // stored as the value.
  const pressed = comboKeyChars.filter(({ value }) => value === key);
  return {
    name: [...held, ...pressed].map(({ name }) => name).join(' + '),
    value: key,
    param1: mask,
    page: 'KEYBOARD',
  };
}
