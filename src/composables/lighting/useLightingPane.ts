import { computed, ref, watch } from 'vue';
import type { KeyGroup } from '@/composables/keys/useKeyGroups';
import type { KeyPosition } from '@/composables/keys/keyBindings';
import { useProtocol } from '@/composables/useProtocol';
import type { LightingMode } from '@/config/protocols/default/lightingModes';
import type { KeyColor, LedEffect } from '@/config/protocols/records';
import { sendReport } from '@/config/protocols/sendReport';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';
import { plainCopy } from '@/utils/plainCopy';
import { useLatestWrite } from './latestWrite';
import type { PickedColor } from './useColorPicker';

export interface LightingPaneProps {
  isCheckedAll?: boolean;
  ledEffect?: LedEffect;
  isOpenLight?: boolean;
  isCustomMode?: boolean;
  selectedKeys: KeyPosition[];
  isRecord?: boolean;
}

export interface LightingPaneEvents {
  (event: 'changeLightingMode', mode: LightingMode): void;
  (event: 'cancelSelect' | 'pauseLightSync' | 'resumeLightSync'): void;
  (event: 'updateCheckedAll' | 'updateRecord' | 'updateOpenLight', isChecked: boolean): void;
  (event: 'updateSelectedKeysColor', color: KeyColor): void;
  (event: 'updateLedEffectPatch', changes: Partial<LedEffect>): void;
  (event: 'toggleKeyGroup', group: KeyGroup, isChecked: boolean): void;
}

/** Chooses and adjusts the effect of the key lights. The page keeps the effect; the colours of single keys go out here. */
export function useLightingPane(props: LightingPaneProps, emit: LightingPaneEvents) {
  const deviceId = currentDeviceId.value;
  const { lightingList, customLedData, CUSTOM_LIGHTING_MODE } = useProtocol();

  const config = currentDevice.value?.keyboardConfig?.lightingConfig;
  const limits = {
    minBrightness: config?.minBrightness || 1,
    maxBrightness: config?.maxBrightness || 5,
    minSpeed: config?.minSpeed || 1,
    maxSpeed: config?.maxSpeed || 5,
  };

  const currentLightingValue = computed(() =>
    props.isCustomMode ? CUSTOM_LIGHTING_MODE.value : props.ledEffect?.mode || 1,
  );
  const currentLighting = computed(() =>
    lightingList.value.find(({ value }) => value === currentLightingValue.value),
  );

  function handleChangeLightingMode(mode: LightingMode) {
    emit('changeLightingMode', mode);
    emit('cancelSelect');
  }

  function handleLightSwitch(isOn: boolean) {
    emit('updateOpenLight', isOn);
    const [firstMode] = lightingList.value;
    if (isOn && !currentLighting.value && firstMode) emit('changeLightingMode', firstMode);
  }

  // --- Settings of the effect: read from it, changed through the page ----------------------------------------
  const setting = (field: keyof LedEffect, initial: number) =>
    computed({
      get: () => props.ledEffect?.[field] ?? initial,
      set: (value) => emit('updateLedEffectPatch', { [field]: value }),
    });
  const colorMode = setting('colorMode', 1);
  const brightness = setting('brightness', 5);
  const speed = setting('speed', 3);
  const direction = setting('direction', 0);
  const effectModeType = setting('effectModeType', 0);

  // --- Colours -------------------------------------------------------------------------------------------------
  /** 1 while the picker edits the effect's second colour. */
  const rgbType = ref(0);

  /** Follows a colour of the effect; for single keys, the picker's choice stays until the effect's own changes. */
  function colorOfEffect(red: keyof LedEffect, green: keyof LedEffect, blue: keyof LedEffect) {
    const read = (): KeyColor => ({
      red: props.ledEffect?.[red] ?? 0,
      green: props.ledEffect?.[green] ?? 0,
      blue: props.ledEffect?.[blue] ?? 0,
    });
    const color = ref(read());
    watch([() => read().red, () => read().green, () => read().blue], () => (color.value = read()));
    return color;
  }
  const rgbColor = colorOfEffect('red', 'green', 'blue');
  const secondaryRgbColor = colorOfEffect('secondaryRed', 'secondaryGreen', 'secondaryBlue');

  const getCurrentColor = (): KeyColor => ({
    ...(rgbType.value === 1 ? secondaryRgbColor : rgbColor).value,
  });
  const currentColor = computed(() => {
    const { red, green, blue } = getCurrentColor();
    return { r: red, g: green, b: blue };
  });

  function handleColorChange({ red, green, blue }: PickedColor) {
    if (rgbType.value === 1) {
      secondaryRgbColor.value = { red, green, blue };
      emit('updateLedEffectPatch', {
        colorMode: 0,
        secondaryRed: red,
        secondaryGreen: green,
        secondaryBlue: blue,
      });
      return;
    }
    rgbColor.value = { red, green, blue };
    if (props.isCustomMode) emit('updateSelectedKeysColor', { red, green, blue });
    else emit('updateLedEffectPatch', { colorMode: 0, red, green, blue });
  }

  // --- Colours of single keys ------------------------------------------------------------------------------------
  const colorWriter = useLatestWrite(
    (colors: KeyColor[]) => sendReport('setCustomLEDData', deviceId, plainCopy(colors)),
    { pause: 100, onIdle: () => emit('resumeLightSync') },
  );

  function sendLEDCustomDebounced() {
    emit('pauseLightSync');
    colorWriter.soon(customLedData.value);
  }

  function handleReset(isReset: boolean) {
    emit('cancelSelect');
    if (!isReset) return;
    customLedData.value = customLedData.value.map((key) => ({ ...key, red: 0, green: 0, blue: 0 }));
    sendLEDCustomDebounced();
  }

  return {
    lightingList,
    CUSTOM_LIGHTING_MODE,
    currentLightingValue,
    currentLighting,
    limits,
    colorMode,
    brightness,
    speed,
    direction,
    effectModeType,
    rgbType,
    currentColor,
    getCurrentColor,
    handleChangeLightingMode,
    handleLightSwitch,
    handleColorChange,
    handleReset,
    sendLEDCustomDebounced,
  };
}
