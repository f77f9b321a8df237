/*
 * Gives the lighting pane its settings and colours, and carries the user's changes to the keyboard
 * along two paths. Settings and colours of an effect are patched into the `ledEffect` shared with
 * the page, whose handler sends them. In custom mode a picked colour goes instead into
 * `customLedData`, for the selected keys, and through a writer of this pane's own. That writer is
 * registered with the page, so the keyboard isn't asked for its colours while it is busy.
 */
import { computed, ref, watch } from 'vue';
import { useProtocol } from '@/composables/useProtocol';
import { KEY_SLOTS, type KeyColor, type LedEffect } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { t } from '@/i18n';
import { plainCopy } from '@/utils/plainCopy';
import { throttleFn } from '@/utils/timing';
import { BLACK } from './keyColors';
import { directionChoices, limitsOf, type Choice } from './effectSettings';
import type { PickedColor } from './useColorPicker';
import type { LightingPage } from './useLighting';

const TOLD_AGAIN = 3000;

/** Chooses and adjusts the effect of the key lights, and paints single keys. */
export function useLightingPane(page: LightingPage) {
  const { deviceId, deviceStorage, keyboardConfig, ledEffect, isCustomMode, selection } = page;
  const { keyList, lightingList, customLedData, CUSTOM_LIGHTING_MODE } = useProtocol();
  const limits = limitsOf(keyboardConfig.lightingConfig);

  // Modes 20 and 21 count as custom too, so on the colour tab they come out here as
  // `CUSTOM_LIGHTING_MODE`. Because of `||`, mode 0, lights off, gives 1 just as a missing effect
  // does.
  const currentLightingValue = computed(() =>
    isCustomMode.value ? CUSTOM_LIGHTING_MODE.value : ledEffect.value?.mode || 1,
  );
  const currentLighting = computed(() =>
    lightingList.value.find(({ value }) => value === currentLightingValue.value),
  );

  // --- Settings of the effect ----------------------------------------------------------------------------------
  const setting = (field: keyof LedEffect, initial: number) =>
    computed({
      // `??` lets a stored 0 through, so a brightness of 0 doesn't turn into the initial 5.
      get: () => ledEffect.value?.[field] ?? initial,
      // Nothing is kept here: the page puts the patch into `ledEffect`, and the getter reads it
      // from there. Without an effect the page drops the patch.
      set: (value) => page.handleUpdateLedEffectPatch({ [field]: value }),
    });
  const colorMode = setting('colorMode', 1);
  const brightness = setting('brightness', 5);
  const speed = setting('speed', 3);
  const direction = setting('direction', 0);
  const effectModeType = setting('effectModeType', 0);

  const isColorModeShown = computed(() => {
    const { value: mode } = currentLighting;
    return (
      mode?.isShowColor === true &&
      mode.value !== CUSTOM_LIGHTING_MODE.value &&
      !mode.isShowSecondaryRGB &&
      !mode.isHideColorMode
    );
  });
  const effectTypeChoices = computed<Choice[]>(() =>
    (currentLighting.value?.effectModeTypeOptions ?? []).map(({ value, text }) => ({ value, text: t(text) })),
  );

  // --- Colours -------------------------------------------------------------------------------------------------
  const rgbType = ref(0);
  /** The picker edits the effect's second colour, where it has one. */
  const isSecondary = computed(
    () => rgbType.value === 1 && currentLighting.value?.isShowSecondaryRGB === true,
  );

  /** Follows a colour of the effect; for single keys, the picker's choice stays until the effect's own changes. */
  function colorOfEffect(red: keyof LedEffect, green: keyof LedEffect, blue: keyof LedEffect) {
    const read = (): KeyColor => ({
      red: ledEffect.value?.[red] ?? 0,
      green: ledEffect.value?.[green] ?? 0,
      blue: ledEffect.value?.[blue] ?? 0,
    });
    const color = ref(read());
    // Compares the three numbers, not the effect object, which is replaced with every patch.
    // Otherwise a change of brightness in custom mode would throw away the colour picked for
    // single keys, which `ledEffect` doesn't hold. When a refused effect is taken back, the
    // numbers change and the picker follows.
    watch([() => read().red, () => read().green, () => read().blue], () => (color.value = read()));
    return color;
  }
  const rgbColor = colorOfEffect('red', 'green', 'blue');
  const secondaryRgbColor = colorOfEffect('secondaryRed', 'secondaryGreen', 'secondaryBlue');

  const pickedColor = computed(() => (isSecondary.value ? secondaryRgbColor : rgbColor).value);
  const currentColor = computed(() => {
    const { red, green, blue } = pickedColor.value;
    return { r: red, g: green, b: blue };
  });

  /** Once, however far a colour is dragged. */
  const askForKeys = throttleFn(() => $message.warning(t('key_string_message')), TOLD_AGAIN);

  function handleColorChange({ red, green, blue }: PickedColor) {
    if (isSecondary.value) {
      secondaryRgbColor.value = { red, green, blue };
      page.handleUpdateLedEffectPatch({
        colorMode: 0,
        secondaryRed: red,
        secondaryGreen: green,
        secondaryBlue: blue,
      });
      return;
    }
    // Has to come before the painting, which reads the colour through `pickedColor`.
    rgbColor.value = { red, green, blue };
    if (isCustomMode.value && selection.selectedKeys.value.length === 0) askForKeys();
    else if (isCustomMode.value) paintSelectedKeys();
    else page.handleUpdateLedEffectPatch({ colorMode: 0, red, green, blue });
  }

  // --- Colours of single keys ------------------------------------------------------------------------------------
  const colorWriter = page.useLightWriter(
    async (colors: KeyColor[]) => {
      const isTaken = await sendReport('setCustomLEDData', deviceId, plainCopy(colors));
      const { customLedData: stored } = deviceStorage.value;
      // After a refusal the recorded colours return, but only while `colors` is still what the
      // page shows; a newer painting has replaced the array and must not be undone.
      if (!isTaken && stored && customLedData.value === colors) customLedData.value = plainCopy(stored);
    },
    { pause: 100 },
  );

  function paintKeys(colorOf: (slot: number) => KeyColor) {
    // Builds a whole new array each time, with an entry for each slot. Copying each colour keeps
    // slots from sharing one object, and `ledId` comes last so that a copied entry can't bring
    // another slot's number.
    customLedData.value = Array.from({ length: KEY_SLOTS }, (_, slot) => ({ ...colorOf(slot), ledId: slot }));
    colorWriter.soon(customLedData.value);
  }

  /** A chosen key takes the current colour at once. */
  function paintSelectedKeys() {
    const { value: positions } = selection.selectedKeys;
    // The watcher below also runs when the selection is cleared, and in modes where keys have no
    // colours of their own.
    if (!isCustomMode.value || positions.length === 0) return;
    const painted = new Set(positions.map(({ row, col }) => keyList.value[row]![col]!.value));
    // With slots 4 and 7 selected, those two take the picked colour, while slot 5 keeps its own or
    // becomes black if it had none.
    paintKeys((slot) => (painted.has(slot) ? pickedColor.value : (customLedData.value[slot] ?? BLACK)));
  }
  watch(selection.selectedKeys, paintSelectedKeys);

  const handleReset = () => paintKeys(() => BLACK);

  return {
    lightingList,
    isCustomMode,
    selection,
    currentLightingValue,
    currentLighting,
    limits,
    colorMode,
    isColorModeShown,
    brightness,
    speed,
    direction,
    directionChoices: computed(() => directionChoices(currentLighting.value, direction.value)),
    effectModeType,
    effectTypeChoices,
    rgbType,
    currentColor,
    handleColorChange,
    handleReset,
  };
}
