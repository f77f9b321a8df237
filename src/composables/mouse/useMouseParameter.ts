/*
 * Presents the mouse's general settings as one reactive object whose properties read from the
 * `gameModeInfo` block and write to it when assigned. The model's configuration decides which rows
 * and polling rates are offered. Until the block has been read, each property shows its initial
 * value.
 */
import { computed, reactive } from 'vue';
import type { Choice } from '@/composables/lighting/effectSettings';
import type { MouseConfig } from '@/config/deviceConfig';
import type { MouseGameModeInfo } from '@/records/deviceRecord';
import { holdDevice } from '@/store/heldDevice';
import { useMouseBlock } from './useMouseBlock';

/** In Hz; the mouse stores the place in this list. */
const reportRates = [125, 250, 500, 1000, 2000, 4000, 8000];

type Parameters = NonNullable<MouseConfig['parameterConfig']>;

/**
 * Fastest first, on a sorted copy so that the configuration keeps its order. The value is the
 * place in `reportRates`: 8000 gives 6 and the text 8K.
 */
const reportRateOptionsOf = ({ reportRateList = [] }: Parameters): Choice[] =>
  reportRateList
    .toSorted((a, b) => b - a)
    .map((rate) => ({
      value: reportRates.indexOf(rate),
      text: rate >= 1000 ? `${rate / 1000}K` : `${rate}Hz`,
    }));

const liftOffOptions = [1, 2].map((value) => ({ value, text: `${value}mm` }));
/**
 * The numbers count tens of seconds: 1m is 6, 30m is 180. None of the labels is a plain integer,
 * so the object keeps them in the written order.
 */
const sleepTimeOptions = Object.entries({
  '10S': 1,
  '20S': 2,
  '30S': 3,
  '50S': 5,
  '1m': 6,
  '2m': 12,
  '5m': 30,
  '30m': 180,
}).map(([text, value]) => ({ value, text }));
const keyDelayOptions = [0, 1, 2, 4, 8, 15, 20].map((value) => ({ value, text: `${value}ms` }));

/**
 * `field` names a property of `values`, not of the stored block; `flag` is the entry of the
 * configuration that shows the row.
 */
const switches = [
  { field: 'isMotionSync', flag: 'isShowMotionSync', text: 'mouse_param_motion_sync' },
  { field: 'isLineCorrection', flag: 'isShowLineCorrection', text: 'mouse_param_line_correction' },
  { field: 'isRippleCorrection', flag: 'isShowRippleCorrection', text: 'mouse_param_ripple_correction' },
  { field: 'isEsportsMode', flag: 'isShowEsportsMode', text: 'mouse_param_esports_mode' },
  { field: 'isDistanceBoost', flag: 'isShowDistanceBoost', text: 'mouse_param_distance_boost' },
  { field: 'isWheelReverse', flag: 'isShowWheelDirection', text: 'mouse_param_wheel_direction' },
] as const;

const choices = [
  { field: 'lod', flag: 'isShowLod', text: 'mouse_param_lod', options: liftOffOptions },
  { field: 'sleepTime', flag: 'isShowSleepTime', text: 'mouse_param_sleep_time', options: sleepTimeOptions },
  { field: 'keyDelay', flag: 'isShowKeyDelay', text: 'mouse_param_key_delay', options: keyDelayOptions },
] as const;

/**
 * Polling rate, sensor and button settings of the current mouse. `switches` and `choices` name the fields of
 * `values` that the model offers; `text` is the catalogue key of the title, with `_desc` of the description.
 */
export function useMouseParameter() {
  // A model without this configuration gets no rows and no rates, but `values` still works.
  const parameterConfig: Parameters = holdDevice().mouseConfig?.parameterConfig ?? {};
  const { block, change } = useMouseBlock('gameModeInfo');

  function field<Name extends keyof MouseGameModeInfo>(name: Name, initial: MouseGameModeInfo[Name]) {
    return computed({
      get: () => block.value?.[name] ?? initial,
      set: (value) => {
        // Compared with the block including pending changes, so repeating a value that is on its
        // way doesn't write again.
        if (value !== block.value?.[name]) change({ [name]: value });
      },
    });
  }
  // These two are stored as numbers: anything but 0 reads as on, and switching on writes 1.
  function flag(name: 'distanceBoost' | 'wheelDirection') {
    const number = field(name, 0);
    return computed({
      get: () => number.value !== 0,
      set: (isOn) => void (number.value = Number(isOn)),
    });
  }

  // `reactive` unwraps the computed values, so a plain assignment such as `values.lod = 2` runs
  // the setter and writes.
  const values = reactive({
    reportRate: field('reportRate', reportRates.indexOf(1000)),
    isMotionSync: field('isMotionSync', false),
    isLineCorrection: field('isLineCorrection', false),
    isRippleCorrection: field('isRippleCorrection', false),
    isEsportsMode: field('isEsportsMode', false),
    isDistanceBoost: flag('distanceBoost'),
    isWheelReverse: flag('wheelDirection'),
    lod: field('lod', 1),
    sleepTime: field('sleepTime', 6),
    keyDelay: field('keyDelay', 0),
  });

  return {
    parameterConfig,
    reportRateOptions: reportRateOptionsOf(parameterConfig),
    values,
    switches: switches.filter((row) => parameterConfig[row.flag]),
    choices: choices.filter((row) => parameterConfig[row.flag]),
  };
}
