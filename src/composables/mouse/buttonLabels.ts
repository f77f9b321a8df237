/*
 * Turns a button's stored action into text: a short label, and detail lines for rapid fire and
 * macros. Both functions read the meaning of the numeric parameters from the action's page, and
 * share the macro's name lookup.
 */
import { useDeviceMacros } from '@/composables/macros/deviceMacros';
import type { MouseButton, UserKey } from '@/records/deviceRecord';
import { MouseType } from '@/protocol/mouse/characters';
import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';
import type { TextKey } from '@/locales/textKey';

const REPEAT = 1;
/**
 * Modes that aren't listed, 0 among them, fall back to `macro_mask_select1` in the detail.
 */
const macroModes: Record<number, TextKey> = { [REPEAT]: 'macro_mask_select3', 2: 'macro_mask_select2' };

/**
 * The current name in the macro list wins over the one stored with the button, so a rename shows
 * up. With neither, a `param1` of 7 gives M8.
 */
const macroName = ({ value, name, param1 = 0 }: UserKey) =>
  useDeviceMacros().macroList.value.find(({ id }) => id === value)?.name || name || `M${param1 + 1}`;

/** What a button does, in a few words. */
export function getButtonLabel({ userKey, text, name }: MouseButton): string {
  if (userKey?.page === 'MACRO') return macroName(userKey);
  if (userKey?.text) return t(userKey.text);
  return userKey?.name || (text ? t(text) : name);
}

/** More about an action that has settings of its own; a line each. */
export function getButtonDetail({ userKey }: MouseButton): string[] {
  if (userKey?.page === 'MOUSE' && userKey.param1 === MouseType.FIRE) {
    const { value: clicks, param3: interval = 0 } = userKey;
    // A count of 0 means that the button fires for as long as it is held.
    const count = clicks ? joinTexts(clicks, t('mouse_fire_unit_count')) : t('mouse_fire_hold');
    return [
      t('mouse_text_fire'),
      `${t('mouse_fire_interval')}: ${joinTexts(interval, 'ms')}`,
      `${t('mouse_fire_count')}: ${count}`,
    ];
  }
  if (userKey?.page === 'MACRO') {
    const { param2: mode = 0, param3: repeats = 1 } = userKey;
    const lines = [macroName(userKey), t(macroModes[mode] ?? 'macro_mask_select1')];
    return mode === REPEAT ? [...lines, `${t('macro_repeat')}: ${repeats}`] : lines;
  }
  return [];
}
