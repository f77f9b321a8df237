/*
 * Holds the state behind the page of a dot-matrix screen. Changes from the user are gathered in
 * one pending write, and everything shown is the device's record with that pending write laid over
 * it, so the page reacts before the device answers. The mode shown decides which preview runs:
 * random sound frames on a timer, a letter in the chosen colours, or the pattern that the page
 * passed in.
 */
import { useIntervalFn } from '@vueuse/core';
import { computed, ref, shallowRef, watch, watchEffect } from 'vue';
import type { PickedColor } from '@/composables/lighting/useColorPicker';
import { usePendingChange } from '@/composables/usePendingChange';
import type { LedData } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { setClock } from '@/devices/clock';
import { t } from '@/i18n';
import { holdDevice } from '@/store/heldDevice';
import { rgbToHex } from '@/utils/colors';
import { ledScreenOf } from './ledAnimation';
import type { LedAnimationEditor } from './useLedAnimationEditor';
import { letterFrame, SOUND_PERIOD, soundFrame } from './screenPreview';

const modes = [
  { name: 'charMode', text: 'gif_tft_text1', value: 1 },
  { name: 'patternMode', text: 'gif_tft_text2', value: 2 },
  { name: 'voiceMode', text: 'gif_tft_text3', value: 3 },
] as const;
type ModeName = (typeof modes)[number]['name'];

/**
 * The value is what is sent, not the position: soundFrame draws 1 as rings, 3 as rows and 2 as
 * columns.
 */
const voiceModeList = [
  { text: 'gif_tft_text4', value: 1 },
  { text: 'gif_tft_text5', value: 3 },
  { text: 'gif_tft_text6', value: 2 },
] as const;

/** What the page shows of a screen that tells nothing of its look. */
const unknownLook = {
  textRGB: { r: 255, g: 0, b: 0 },
  bgRGB: { r: 0, g: 0, b: 0 },
  mode: 1,
  dotMatrixMode: 2,
};
const PREVIEW_SPEED = 50;

/** The page of a dot-matrix screen: its modes, colours and brightness. */
export function useDotMatrix() {
  const { deviceId, record: deviceStorage, ...device } = holdDevice();
  const keyboardConfig = device.keyboardConfig!;
  const { ledConfig } = keyboardConfig;
  const screen = ledScreenOf(keyboardConfig);

  // --- What the screen is told -----------------------------------------------------------------------------------
  /** All that waits goes in one write, so that none undoes another. */
  const writer = usePendingChange(async (changes: Partial<LedData>) => {
    const isTaken = await sendReport('setDotMatrixMode', deviceId, changes);
    // Colours and voice styles are confirmed with a message; a change of only the brightness or
    // the mode stays silent.
    if (isTaken && (changes.textRGB || changes.mode)) $message.success(t('macro_success'));
    return isTaken;
  });
  // What already waits is merged in, with the newer value winning: a brightness of 1 chosen after
  // a green text goes out as both.
  const change = (changes: Partial<LedData>, when?: 'now') =>
    writer.change({ ...writer.pending.value, ...changes }, when);

  // With no record or with mode 0, the default look stands in, but a known brightness is kept.
  // Pending changes go last, so they win over both.
  const shown = computed(() => {
    const { ledData } = deviceStorage.value;
    const look = ledData?.dotMatrixMode ? ledData : { ...unknownLook, brightness: ledData?.brightness ?? 0 };
    return { ...look, ...writer.pending.value };
  });

  // --- Modes -----------------------------------------------------------------------------------------------------
  const modeList = modes.filter(
    ({ name }) =>
      name === 'patternMode' || ledConfig?.[name === 'charMode' ? 'isShowCharMode' : 'isShowVoiceMode'],
  );
  /** A screen whose mode the program doesn't know keeps it until something is chosen for it. */
  const isModeForeign = deviceStorage.value.ledData?.dotMatrixMode === 0;
  // The mode that the user is only looking at, set while the device is in a mode the program
  // doesn't know.
  const visitedMode = ref<ModeName>();
  const deviceMode = computed<ModeName>(
    () => modes.find(({ value }) => value === shown.value.dotMatrixMode)?.name ?? 'patternMode',
  );
  // Once the device's mode as shown changes, the visit ends and the page follows the device again.
  // Picking a colour during a visit to charMode does this, as it sets dotMatrixMode to 1.
  watch(deviceMode, () => (visitedMode.value = undefined));
  const currentModeName = computed(() => visitedMode.value ?? deviceMode.value);

  function handleChangeMode({ name, value }: (typeof modes)[number]) {
    // In an unknown mode this only turns the page and sends nothing. Otherwise the mode is sent
    // without delay, unless it is the current one.
    if (isModeForeign) visitedMode.value = name;
    else if (name !== currentModeName.value) change({ dotMatrixMode: value }, 'now');
  }

  const charTextColorHex = computed(() => rgbToHex(shown.value.textRGB));
  const charBgColorHex = computed(() => rgbToHex(shown.value.bgRGB));
  // Both colours go along with mode 1, since those shown may be defaults that the device never
  // had. The picked one comes last and replaces its old value: green text on black sends green,
  // black and 1.
  const changeColors = (made: Partial<LedData>) => {
    const { textRGB, bgRGB } = shown.value;
    change({ textRGB, bgRGB, dotMatrixMode: 1, ...made });
  };
  const handleCharTextColorChange = ({ rgb }: Pick<PickedColor, 'rgb'>) => changeColors({ textRGB: rgb });
  const handleCharBgColorChange = ({ rgb }: Pick<PickedColor, 'rgb'>) => changeColors({ bgRGB: rgb });

  const currentVoiceModeValue = computed(() => shown.value.mode);
  // Choosing a style also switches the screen to voice mode.
  const handleChangeVoiceMode = (mode: number) => change({ mode, dotMatrixMode: 3 });

  const brightness = computed(() => shown.value.brightness);
  const handleBrightnessChange = (level: number) => change({ brightness: level });

  // --- Preview ---------------------------------------------------------------------------------------------------
  const previewColors = shallowRef<string[]>([]);
  const previewSpeed = ref(PREVIEW_SPEED);
  // Kept apart from previewColors, so that the pattern is still there when the user returns from
  // another mode.
  const pattern = shallowRef<{ colors: string[]; speed: number }>({ colors: [], speed: PREVIEW_SPEED });
  const setPreviewColors = (colors: string[], speed = PREVIEW_SPEED) => (pattern.value = { colors, speed });

  // It waits for resume, which draws the first frame at once instead of after SOUND_PERIOD.
  const sound = useIntervalFn(
    () => (previewColors.value = soundFrame(screen, currentVoiceModeValue.value)),
    SOUND_PERIOD,
    { immediate: false, immediateCallback: true },
  );
  // The timer is paused before a still preview is set, or its next tick would draw over it. The
  // effect runs again when something it read changes, so a new text colour redraws the letter only
  // in charMode.
  watchEffect(() => {
    if (currentModeName.value === 'voiceMode') return sound.resume();
    sound.pause();
    if (currentModeName.value === 'charMode')
      previewColors.value = letterFrame(screen, shown.value.textRGB, shown.value.bgRGB);
    else ({ colors: previewColors.value, speed: previewSpeed.value } = pattern.value);
  });

  return {
    deviceId,
    deviceStorage,
    keyboardConfig,
    screen,
    modeList,
    currentModeName,
    handleChangeMode,
    charTextColorHex,
    charBgColorHex,
    handleCharTextColorChange,
    handleCharBgColorChange,
    voiceModeList,
    currentVoiceModeValue,
    handleChangeVoiceMode,
    brightness,
    maxBrightness: ledConfig?.maxBrightness ?? 4,
    handleBrightnessChange,
    canSetClock: ledConfig?.isShowTimeCalibration,
    handleTimeCalibration: () => setClock('setLedDateTime', deviceId),
    previewColors,
    previewSpeed,
    setPreviewColors,
    /** The animation being edited; the page may show it wherever it likes. */
    animationEditor: shallowRef<LedAnimationEditor>(),
  };
}

export type DotMatrixPage = ReturnType<typeof useDotMatrix>;
