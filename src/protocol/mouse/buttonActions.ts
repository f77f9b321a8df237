/*
 * Translates between the actions shown on mouse buttons and the four bytes that a button takes in
 * the mouse's table. Going out, the page of an action selects how its value and params are laid
 * out; coming back, the first byte selects a lookup in the character tables or a newly built
 * action. Both directions must agree, since the decoder also hands the encoder to the helper that
 * completes what it has read.
 */
import { plainCopy } from '@/utils/plainCopy';
import type { MouseConfig } from '@/config/deviceConfig';
import type { KeyChar, MouseButton, RawKeyAction, UserKey } from '@/records/deviceRecord';
import { byValue, wholeAction } from '../default/keyActions';
import {
  basicChars,
  buildComboChar,
  consumerChars,
  extendChars,
  mouseChars,
  mouseCursorChars,
  MouseType,
} from './characters';

/** First byte of a button's slot; `SYSTEM_KEY` (4) and `EXTRA_FUNCTION` (5) have no form on a mouse. */
const PAGE_TYPE = { DEFAULT: 0, MOUSE: 1, KEYBOARD: 2, CONSUMER_KEY: 3, MACRO: 6, CB: 7 } as const;

/**
 * The eight modifier keys have the usages 224 to 231; a slot can also hold them as bits of its
 * mask.
 */
const isModifierUsage = (usage?: number) => usage !== undefined && usage >= 224 && usage <= 231;

/** The four bytes of an action, or nothing when a mouse has no form for it. */
function slotOf(action: UserKey): number[] | undefined {
  // Bytes that an action carries win over its page and params, so they go back unchanged.
  if (action.bytes) return action.bytes;
  const { name, page, value = 0, param1, param2 = 0, param3 = 0 } = action;
  switch (page) {
    case 'MOUSE':
      return [PAGE_TYPE.MOUSE, param1 ?? MouseType.BUTTON, value, param3];
    case 'KEYBOARD':
      // The table would keep only the low byte: 0x104 would be stored as 4, which is another key.
      if (value > 0xff) throw new RangeError(`The key "${name}" has no usage that the device knows`);
      // The row of a modifier key carries its own mask bit in `param1`. The usage already says it,
      // so R-Win becomes [2, 0, 231, 0].
      return [PAGE_TYPE.KEYBOARD, isModifierUsage(value) ? 0 : (param1 ?? 0), value, 0];
    case 'CONSUMER_KEY':
      // Low byte first; storing into a byte table cuts 0x223 down to 0x23, and the shift gives 2.
      return [PAGE_TYPE.CONSUMER_KEY, value, value >> 8, 0];
    case 'MACRO':
    case 'CB':
      return [PAGE_TYPE[page], param1 ?? 0, param2, param3];
    case 'UNKNOWN':
      // Here `value` is the page type itself, the first byte of the slot.
      return [value, param1 ?? 0, param2, param3];
    default:
      return undefined;
  }
}

/** Writes an action into a zero-filled button table; `label` names the table in warnings. */
export function encodeMouseAction(table: Uint8Array, offset: number, action: UserKey, label: string) {
  // The zeros already there mean an empty slot, so this needs neither bytes nor a warning.
  if (action.page === 'DEFAULT') return;
  const slot = slotOf(action);
  if (slot) table.set(slot, offset);
  else console.warn(`${label}: a mouse can't store an action of the page "${action.page}"`);
}

/**
 * A button gets its own object, so that editing its action can't change the shared table.
 */
const copyOf = (row: KeyChar | undefined): UserKey | undefined => row && { ...row };

function decodeMouse(kind: number, value: number, amount: number): UserKey | undefined {
  switch (kind) {
    case MouseType.BUTTON:
    case MouseType.WHEEL:
      // Buttons and the wheel share one table, so the kind has to match as well as the value.
      return copyOf(mouseChars.find((row) => row.param1 === kind && row.value === value));
    case MouseType.FIRE:
      return {
        name: `连击x${value}`,
        value,
        param1: kind,
        param3: amount,
        text: 'mouse_text_fire',
        page: 'MOUSE',
      };
    case MouseType.CURSOR: {
      // The rows only name the axis; the amount comes from the slot.
      const row = byValue(mouseCursorChars, value);
      return row && { ...row, param3: amount };
    }
    default:
      return undefined;
  }
}

function decodeKeyboard(mask: number, usage: number): UserKey | undefined {
  const key = isModifierUsage(usage) ? 0 : usage;
  // Clearing the lowest bit leaves something only if there are more: 0x12 & 0x11 is 0x10, but 0x10
  // & 0x0f is 0.
  const hasSeveralModifiers = (mask & (mask - 1)) !== 0;
  if (mask && (key || hasSeveralModifiers)) return buildComboChar(mask, key);
  // One modifier without a key is shown as that key's own row, not as a combination.
  if (mask) return copyOf(extendChars.find((row) => row.param1 === mask));
  return usage ? copyOf(byValue(basicChars, usage) ?? byValue(extendChars, usage)) : undefined;
}

function decodeSlot({ pageType, param1, param2, param3 }: RawKeyAction): UserKey | undefined {
  switch (pageType) {
    case PAGE_TYPE.MOUSE:
      return decodeMouse(param1, param2, param3);
    case PAGE_TYPE.KEYBOARD:
      return decodeKeyboard(param1, param2);
    case PAGE_TYPE.CONSUMER_KEY:
      return copyOf(byValue(consumerChars, param1 | (param2 << 8)));
    case PAGE_TYPE.MACRO:
      // Macros count from 0 in the slot and from 1 in the name: 2 gives M3.
      return { name: `M${param1 + 1}`, value: param1, page: 'MACRO', param1, param2, param3 };
    case PAGE_TYPE.CB:
      return { name: 'CB', page: 'CB', param1, param2, param3 };
    default:
      return undefined;
  }
}

/** Reads a button's slot; only an empty one gives nothing. */
export const decodeButtonAction = (raw: RawKeyAction): UserKey | undefined =>
  raw.pageType === PAGE_TYPE.DEFAULT ? undefined : wholeAction(raw, decodeSlot(raw), slotOf);

/** A copy of the model's buttons in which each carries the action of its slot. */
export function decodeButtonList(
  slots: readonly RawKeyAction[],
  config: Pick<MouseConfig, 'buttonList'>,
): MouseButton[] {
  // The configuration belongs to the model, so only a copy may take over the actions.
  const buttons = plainCopy(config.buttonList ?? []);
  buttons.forEach((button, index) => {
    const slot = slots[index];
    // With fewer slots than buttons, the remaining buttons keep the action of the model.
    if (!slot) return;
    const action = decodeButtonAction(slot);
    if (action) button.userKey = action;
    else delete button.userKey;
  });
  return buttons;
}
