/*
 * Holds the state behind the controls for the light box and the side light, which differ in their
 * mode list, record field, command and edit flag. What is shown is the pending change if there is
 * one, otherwise the device record laid over defaults. Each setter merges its field into that
 * shown state and hands the whole to the writer, which sends it to the device.
 */
import { computed } from 'vue';
import { usePendingChange } from '@/composables/usePendingChange';
import { useProtocol } from '@/composables/useProtocol';
import type { AreaLight } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { limitsOf } from './effectSettings';
import type { PickedColor } from './useColorPicker';
import type { LightingPage } from './useLighting';

/**
 * The mode for which the edit controls are hidden.
 */
const OFF = 5;
/** What a light starts from that has not been read. */
const INITIAL: AreaLight = {
  mode: 1,
  red: 255,
  green: 255,
  blue: 255,
  colorMode: 0,
  brightness: 5,
  speed: 3,
};

/** Chooses and adjusts the effect of a light beside the key lights: the light box or the side light. */
function useAreaLight(page: LightingPage, area: 'lightBox' | 'sideLight') {
  const { deviceId, deviceStorage, keyboardConfig } = page;
  const config = keyboardConfig.lightingConfig;
  const modes = useProtocol()[`${area}List`];

  const writer = usePendingChange<AreaLight>(
    (state) => sendReport(area === 'lightBox' ? 'setLightBox' : 'setSideLight', deviceId, { ...state }),
    page.useLightWriter,
  );
  // A stored mode of 0 counts as none and becomes 1, while a 0 in another field, such as red, is
  // kept.
  const light = computed(() => {
    const shown = writer.pending.value ?? { ...INITIAL, ...deviceStorage.value[`${area}Data`] };
    return { ...shown, mode: shown.mode || INITIAL.mode };
  });
  // Builds on the shown state, pending change included, so a colour picked right after a mode
  // doesn't undo the mode.
  const change = (changes: Partial<AreaLight>) => writer.change({ ...light.value, ...changes });
  const setting = (field: keyof AreaLight) =>
    computed({ get: () => light.value[field], set: (value) => change({ [field]: value }) });

  const mode = setting('mode');
  // Undefined when the list has no entry for the mode; the colour mode is then not offered.
  const currentLighting = computed(() => modes.value.find(({ value }) => value === mode.value));

  return {
    modes,
    mode,
    currentLighting,
    isEditShown: computed(
      () =>
        (area === 'lightBox' ? config?.isShowLightBoxEdit : config?.isShowSideLightEdit) &&
        mode.value !== OFF,
    ),
    isColorModeShown: computed(() => currentLighting.value?.isShowColor === true),
    limits: limitsOf(config),
    colorMode: setting('colorMode'),
    brightness: setting('brightness'),
    speed: setting('speed'),
    currentColor: computed(() => ({ r: light.value.red, g: light.value.green, b: light.value.blue })),
    // Picking a colour also sets colour mode 0, in the same change, so both travel together.
    handleColorChange: ({ red, green, blue }: Pick<PickedColor, 'red' | 'green' | 'blue'>) =>
      change({ colorMode: 0, red, green, blue }),
  };
}

export const useLightBox = (page: LightingPage) => useAreaLight(page, 'lightBox');
export const useSideLight = (page: LightingPage) => useAreaLight(page, 'sideLight');
export type AreaLightModel = ReturnType<typeof useAreaLight>;
