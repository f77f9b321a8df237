import type { KeyboardConfig, TravelMode } from '@/config/deviceConfig';
import type { TravelRecord } from '@/records/deviceRecord';

/** The user's own settings of each key, which holds no values itself. */
export const CUSTOM_MODE = 'custom';

const DEFAULT_TRIP = 1.2;
const DEFAULT_SENSITIVITY = 0.1;

const wasdAndCtrl = (triggerTripValue: number, sensitivity: number) =>
  [
    { name: 'W', value: 34 },
    { name: 'A', value: 49 },
    { name: 'S', value: 50 },
    { name: 'D', value: 51 },
    { name: 'Ctrl', value: 80 },
  ].map((key) => ({
    ...key,
    triggerTripValue,
    downSensitivityValue: sensitivity,
    upSensitivityValue: sensitivity,
  }));

const spacebar = (triggerTripValue: number) => ({ name: 'Spacebar', value: 83, triggerTripValue });

const withoutRapidTrigger = { downSensitivityValue: 0, upSensitivityValue: 0 };

export const defaultPerformanceModes: TravelMode[] = [
  { name: CUSTOM_MODE, text: 'model_text1' },
  { name: 'work', text: 'model_text2', triggerTripValue: 2, ...withoutRapidTrigger, keys: [spacebar(2)] },
  {
    name: 'novice',
    text: 'model_text3',
    triggerTripValue: 1.5,
    ...withoutRapidTrigger,
    keys: [spacebar(2), ...wasdAndCtrl(1, 0.56)],
  },
  {
    name: 'game',
    text: 'model_text4',
    triggerTripValue: 1.5,
    ...withoutRapidTrigger,
    keys: [spacebar(3), ...wasdAndCtrl(0.5, 0.16)],
  },
];

export function modeListOf(config: KeyboardConfig['performanceConfig']): TravelMode[] {
  const modes = config?.modeList ?? [];
  return modes === 'default' ? defaultPerformanceModes : modes;
}

type ModeValues = Pick<TravelMode, 'triggerTripValue' | 'downSensitivityValue' | 'upSensitivityValue'>;

const travelFields = (values: ModeValues) => ({
  triggerKeyStroke: values.triggerTripValue ?? DEFAULT_TRIP,
  pressRT: values.downSensitivityValue ?? DEFAULT_SENSITIVITY,
  releaseRT: values.upSensitivityValue ?? DEFAULT_SENSITIVITY,
});

/** The travel table of a whole mode. Three-depth keys keep their depths, which stand in the same fields. */
export function tableOfMode(table: TravelRecord[], mode: TravelMode, depthKeys: Set<number>): TravelRecord[] {
  return table.map((record, slot) => {
    const own = mode.keys?.find(({ value }) => value === slot);
    return depthKeys.has(slot) ? record : { ...record, ...travelFields(own ?? mode) };
  });
}

/**
 * The user's own table again, but what was changed meanwhile stays: the switches in the sockets, and the depths of
 * three-depth keys.
 */
export const tableOfUser = (own: TravelRecord[], table: TravelRecord[], depthKeys: Set<number>) =>
  own.map((record, slot) => {
    const now = table[slot] ?? record;
    return depthKeys.has(slot) ? now : { ...record, axisType: now.axisType };
  });
