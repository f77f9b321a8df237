import type { AdvancedType } from '@/config/deviceConfig';
import type { LayoutKey, UserKey } from '@/records/deviceRecord';
import type { TextKey } from '@/locales/textKey';
import type { HeldDevice } from '@/store/heldDevice';
import { applyChange, clearBindings, isPair, keysOf, writeLayer } from './keyBindings';

/** A behaviour that keys can be bound to; its texts are catalogue keys. */
export interface AdvancedKeyType {
  name: AdvancedType;
  title: TextKey;
  description: TextKey;
  help: TextKey;
  icon: string;
}

const type = (name: AdvancedType, number: 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8, icon: string): AdvancedKeyType => ({
  name,
  title: `senior_btn${number}`,
  description: `senior_btn_text${number}`,
  // Key combinations have no longer text than their description.
  help: number === 6 ? `senior_btn_text${number}` : `mask_tips${number}`,
  icon,
});

export const advancedTypes: AdvancedKeyType[] = [
  type('RS', 1, 'i-carbon:compare'),
  type('SOCD', 2, 'i-carbon:arrows-horizontal'),
  type('DKS', 3, 'i-carbon:chart-stepper'),
  type('MT', 4, 'i-carbon:touch-interaction'),
  type('TGL', 5, 'i-carbon:repeat'),
  type('CB', 6, 'i-carbon:link'),
  type('END', 7, 'i-carbon:arrows-vertical'),
  type('MPT', 8, 'i-carbon:layers'),
];

/** What happens when both keys of a pair are down. */
export const socdModes = [
  { value: 3, name: 'socd_select1', description: 'socd_select_text1' },
  { value: 1, name: 'socd_select2', description: 'socd_select_text2' },
  { value: 2, name: 'socd_select3', description: 'socd_select_text3' },
  { value: 4, name: 'socd_select4', description: 'socd_select_text4' },
] as const;

export const typeOf = (action?: UserKey) => advancedTypes.find(({ name }) => name === action?.page);

/** The bound keys of the normal layer; a pair is one entry, under its first key. */
export function listBindings(): LayoutKey[] {
  const seen = new Set<string>();
  return keysOf('normal').filter(({ userKey }) => {
    if (!typeOf(userKey)) return false;
    if (!userKey || !isPair(userKey)) return true;
    const pair = [userKey.page, userKey.param1, userKey.param2, userKey.param3].join();
    return !seen.has(pair) && seen.add(pair);
  });
}

/** Gives keys back to their default, with the partners of pairs. */
export const unbind = (device: HeldDevice, matrixValues: number[]) =>
  applyChange(
    device,
    async () => {
      await clearBindings(
        device,
        'normal',
        keysOf('normal', device).filter(({ value }) => matrixValues.includes(value)),
      );
      return writeLayer(device, 'normal');
    },
    true,
  );
