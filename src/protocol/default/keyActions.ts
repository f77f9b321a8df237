import { plainCopy } from '@/utils/plainCopy';
import type { KeyboardConfig } from '@/config/deviceConfig';
import {
  DKS_SLOTS,
  KEY_SLOTS,
  type KeyChar,
  type KeyRows,
  type PageName,
  type RawKeyAction,
  type UserKey,
  type WheelKey,
} from '@/records/deviceRecord';
import {
  basicChars,
  extendChars,
  funcChars,
  funcV2Chars,
  hasJapaneseKeys,
  jaExtendChars,
  specialChars,
} from './characters';

/** Bytes of a slot. */
export const SLOT_SIZE = 4;

/** First byte of a slot. A set high bit means `FUNC_V2`, whatever the low bits hold. */
const PAGE_TYPE = {
  DEFAULT: 0,
  MOUSE: 1,
  KEYBOARD: 2,
  CONSUMER_KEY: 3,
  SYSTEM_KEY: 4,
  EXTRA_FUNCTION: 5,
  MACRO: 6,
  CB: 7,
  DKS: 8,
  MT: 9,
  TGL: 10,
  SOCD: 11,
  RS: 12,
  FUNC: 13,
  END: 14,
  MPT: 15,
} as const satisfies Partial<Record<PageName, number>>;
const FUNC_V2_BIT = 0x80;
/** Smaller ids of a `FUNC_V2` action are key usages, the others functions. */
const FIRST_FUNCTION_ID = 0x1000;

/** Bytes as a person reads them in the console. */
const hex = (...bytes: number[]) => bytes.map((byte) => byte.toString(16).padStart(2, '0')).join(' ');

/** The four bytes of an action, or nothing when the device has no form for it. */
function slotOf(action: UserKey): number[] | undefined {
  if (action.bytes) return action.bytes;
  const { page, value = 0, param1 = 0, param2 = 0, param3 = 0, keyType } = action;
  switch (page) {
    case 'MOUSE':
      return [PAGE_TYPE.MOUSE, param1 || 1, value, 0];
    case 'KEYBOARD':
      if (value > 0xff) throw new RangeError(`The key "${action.name}" has no usage that the device knows`);
      return [PAGE_TYPE.KEYBOARD, 0, value, 0];
    case 'CONSUMER_KEY':
      return [PAGE_TYPE.CONSUMER_KEY, value, value >> 8, 0];
    case 'DKS':
    case 'TGL':
      return [PAGE_TYPE[page], value, 0, 0];
    case 'FUNC':
      return [PAGE_TYPE.FUNC, value >> 16, value >> 8, value];
    case 'END':
      return [PAGE_TYPE.END, param1, param2, 0];
    case 'MACRO':
    case 'CB':
    case 'MT':
    case 'SOCD':
    case 'RS':
    case 'MPT':
      return [PAGE_TYPE[page], param1, param2, param3];
    case 'FUNC_V2': {
      const first = keyType === undefined ? param1 : keyType === 2 ? value : 0;
      const second = keyType === undefined ? param2 : keyType === 1 ? value : 0;
      return [FUNC_V2_BIT | (first >> 8), first, second >> 8, second];
    }
    case 'UNKNOWN':
      return [value, param1, param2, param3];
    default:
      return undefined;
  }
}

/** Writes an action into a zero-filled key table; `label` names the table in warnings. */
export function encodeKeyAction(table: Uint8Array, offset: number, action: UserKey, label: string) {
  if (action.page === 'DEFAULT') return;
  const slot = slotOf(action);
  if (slot) table.set(slot, offset);
  else console.warn(`${label}: the device can't store an action of the page "${action.page}"`);
}

export const byValue = (rows: readonly KeyChar[], value: number) => rows.find((row) => row.value === value);

/** Both function ids that a `FUNC_V2` slot holds. */
export const functionIdsOf = ({ pageType, param1, param2, param3 }: RawKeyAction) =>
  [((pageType & 0x7f) << 8) | param1, (param2 << 8) | param3] as const;

export const isFuncV2 = ({ pageType }: RawKeyAction) => pageType >= FUNC_V2_BIT;

/** The function id of a `FUNC` slot, or nothing for other slots. */
export const functionIdOf = ({ pageType, param1, param2, param3 }: RawKeyAction) =>
  pageType === PAGE_TYPE.FUNC ? (param1 << 16) | (param2 << 8) | param3 : undefined;

/** What a slot holds: an action that is written back as the same four bytes, whether the program knows it or not. */
export function wholeAction(
  { pageType, param1, param2, param3 }: RawKeyAction,
  known: UserKey | undefined,
  toSlot: (action: UserKey) => number[] | undefined,
): UserKey {
  const bytes = [pageType, param1, param2, param3];
  if (!known) {
    console.warn(`Unknown action ${hex(...bytes)}`);
    return {
      name: hex(...bytes),
      text: 'key_unknown',
      page: 'UNKNOWN',
      value: pageType,
      param1,
      param2,
      param3,
    };
  }
  const written = Uint8Array.from(toSlot(known) ?? []);
  return bytes.every((byte, at) => byte === written[at]) ? known : { ...known, bytes };
}

function decodeFuncV2(raw: RawKeyAction): UserKey {
  const [first, second] = functionIdsOf(raw);
  const rowOf = (id: number) =>
    id > 0 && id < FIRST_FUNCTION_ID
      ? (byValue(basicChars, id) ?? byValue(extendChars, id))
      : byValue(funcV2Chars, id);
  const rows = [rowOf(second), rowOf(first)];
  return {
    name: rows.find((row) => row)?.name ?? '',
    text: rows.find((row) => row?.text)?.text,
    value: second,
    page: 'FUNC_V2',
    param1: first,
    param2: second,
  };
}

function decodeKeyboardKey(modifiers: number, usage: number, keyboardLang?: string): UserKey | undefined {
  const modifier = modifiers ? extendChars.find((row) => row.param1 === modifiers) : undefined;
  if (modifier) return modifier;
  if (usage === 0) return undefined;
  return (
    byValue(basicChars, usage) ??
    byValue(extendChars, usage) ??
    (hasJapaneseKeys(keyboardLang) ? byValue(jaExtendChars, usage) : undefined)
  );
}

/** The action that a slot stands for, as far as the program knows it. Named keys and functions are their vocabulary row. */
function knownAction(
  raw: RawKeyAction,
  { keyboardLang }: Pick<KeyboardConfig, 'keyboardLang'>,
): UserKey | undefined {
  const { pageType, param1, param2, param3 } = raw;
  if (isFuncV2(raw)) return decodeFuncV2(raw);
  switch (pageType) {
    case PAGE_TYPE.MOUSE:
      return specialChars.find(
        (row) => row.page === 'MOUSE' && row.param1 === param1 && row.value === param2,
      );
    case PAGE_TYPE.KEYBOARD:
      return decodeKeyboardKey(param1, param2, keyboardLang);
    case PAGE_TYPE.CONSUMER_KEY: {
      const usage = param1 | (param2 << 8);
      return specialChars.find((row) => row.page === 'CONSUMER_KEY' && row.value === usage);
    }
    case PAGE_TYPE.MACRO:
      return { name: `M${param1 + 1}`, value: param1, page: 'MACRO', param1, param2, param3 };
    case PAGE_TYPE.DKS:
      return param1 < DKS_SLOTS ? { name: `DKS${param1}`, value: param1, page: 'DKS' } : undefined;
    case PAGE_TYPE.TGL:
      return { name: 'TGL', value: param1, page: 'TGL' };
    case PAGE_TYPE.SOCD:
      return { name: 'SOCD', text: 'senior_btn2', page: 'SOCD', param1, param2, param3 };
    case PAGE_TYPE.RS:
      return { name: 'RS', page: 'RS', param1: 0, param2, param3 };
    case PAGE_TYPE.FUNC: {
      const id = functionIdOf(raw)!;
      const row = byValue(funcChars, id);
      return { name: row?.name ?? 'FUNC', text: row?.text, value: id, page: 'FUNC' };
    }
    case PAGE_TYPE.END:
      return { name: 'END', page: 'END', param1, param2 };
    case PAGE_TYPE.CB:
      return { name: 'CB', page: 'CB', param1, param2, param3 };
    case PAGE_TYPE.MT:
      return { name: 'MT', page: 'MT', param1, param2, param3 };
    case PAGE_TYPE.MPT:
      return { name: 'MPT', page: 'MPT', param1, param2, param3 };
    default:
      return undefined;
  }
}

/** Reads a slot; only an empty one gives nothing. */
export const decodeKeyAction = (
  raw: RawKeyAction,
  config: Pick<KeyboardConfig, 'keyboardLang'> = {},
): UserKey | undefined =>
  raw.pageType === PAGE_TYPE.DEFAULT ? undefined : wholeAction(raw, knownAction(raw, config), slotOf);

/** Gives a key the action of its slot, or none. */
export function applySlot(
  key: { userKey?: UserKey },
  raw: RawKeyAction | undefined,
  config: Pick<KeyboardConfig, 'keyboardLang'>,
) {
  const action = raw && decodeKeyAction(raw, config);
  if (action) key.userKey = action;
  else delete key.userKey;
}

/** A copy of the model's layout rows in which every key carries the action of its slot. */
export function decodeKeyLayer(slots: readonly RawKeyAction[], config: KeyboardConfig): KeyRows {
  const rows = plainCopy(config.keyList);
  for (const key of rows.flat()) applySlot(key, slots[key.value], config);
  return rows;
}

/** A copy of the model's knob keys with their actions, which sit in the normal layer. */
export function decodeWheelKeys(slots: readonly RawKeyAction[], config: KeyboardConfig): WheelKey[] {
  const keys = plainCopy(config.wheelKeys ?? []);
  for (const key of keys) applySlot(key, slots[key.value], config);
  return keys;
}

/** Splits a key table into its slots. */
export const slotsOf = (table: Uint8Array): RawKeyAction[] =>
  Array.from({ length: table.length / SLOT_SIZE }, (_, slot) => {
    const [pageType = 0, param1 = 0, param2 = 0, param3 = 0] = table.subarray(slot * SLOT_SIZE);
    return { pageType, param1, param2, param3 };
  });

/** Lays keys out as a key table; of two keys on one slot the later one counts. */
export function encodeKeyTable(
  keys: Iterable<{ value: number; userKey?: UserKey } | null | undefined>,
  label: string,
): Uint8Array {
  const table = new Uint8Array(KEY_SLOTS * SLOT_SIZE);
  for (const key of keys) {
    if (key?.userKey && key.value >= 0 && key.value < KEY_SLOTS) {
      encodeKeyAction(table, key.value * SLOT_SIZE, key.userKey, label);
    }
  }
  return table;
}
