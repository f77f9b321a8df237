import { tryOnScopeDispose } from '@vueuse/core';
import { computed, ref, shallowReactive, shallowRef, type Ref } from 'vue';
import { useKeySelection } from '@/composables/keys/useKeySelection';
import { useLatestWrite, type LatestWriteOptions } from '@/composables/useLatestWrite';
import { useProtocol } from '@/composables/useProtocol';
import type { KeyColor, KeyRows, LedEffect } from '@/records/deviceRecord';
import type { LightingMode } from '@/protocol/default/lightingModes';
import { sendReport } from '@/protocol/sendReport';
import { devices } from '@/store/deviceTable';
import { holdDevice } from '@/store/heldDevice';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { mayLeave } from '@/shell/unsavedWork';
import { plainCopy } from '@/utils/plainCopy';
import { BLACK, darkRows, toCssColor, type KeyColors } from './keyColors';
import { ANIMATION_MODE, lightingTabs as allTabs } from './lightingTabs';
import type { GifLightingEditor } from './animations/useGifLightingEditor';
import { endCompanionEffect } from './music/useCompanionEffect';
import { useLightSync } from './useLightSync';

/** Older firmware's names for the mode in which every key has a colour of its own. */
const OLD_CUSTOM_MODES = [20, 21];
const STATIC_MODE = 1;
/** What a keyboard found in its animation shows once the effects take over. */
const AFTER_ANIMATION = 11;
/** The device shows a new effect before it is asked for its colours again. */
const EFFECT_PAUSE = 500;

/** The model of the lighting page, which its tabs share: one device, its effect, and what the keys on the screen show. */
export function useLighting() {
  const { deviceId, record: deviceStorage, ...held } = holdDevice();
  const keyboardConfig = held.keyboardConfig!;
  const { keyList, lightingList, ledEffect, customLedData, CUSTOM_LIGHTING_MODE } = useProtocol();
  const { isSwitching } = profileSwitchBus;

  const unlitKeys = new Set(
    keyboardConfig.keyList.flat().flatMap(({ value, disabledLight }) => (disabledLight ? value : [])),
  );

  const lightingTabs = allTabs.filter(({ isOffered }) => isOffered(keyboardConfig));
  const activeLightingTab = ref('color');
  const currentTab = computed(() => lightingTabs.find(({ name }) => name === activeLightingTab.value));

  // Another page, or a program that ended early, may have left the companion drawing on the keys.
  if (lightingTabs.some(({ name }) => name === 'music')) endCompanionEffect();

  // --- Writing ---------------------------------------------------------------------------------------------
  const writers = shallowReactive<{ isBusy: Readonly<Ref<boolean>> }[]>([]);

  /** A `useLatestWrite` during whose work the keyboard isn't asked for its colours. */
  function useLightWriter<T>(write: (state: T) => Promise<unknown>, options?: LatestWriteOptions) {
    const writer = useLatestWrite(write, options);
    writers.push(writer);
    return writer;
  }

  const effectWriter = useLightWriter(
    async (effect: LedEffect) => {
      const isTaken = await sendReport('setLEDEffect', deviceId, { ...effect });
      // Unless it changed again, the page shows what the keyboard still has.
      if (!isTaken && ledEffect.value === effect) ledEffect.value = plainCopy(deviceStorage.value.ledEffect);
    },
    { pause: EFFECT_PAUSE },
  );

  function changeEffect(changes: Partial<LedEffect>, when: 'now' | 'soon') {
    if (!ledEffect.value) return;
    const { mode } = ledEffect.value;
    if (changes.mode !== undefined && isListed(mode)) deviceStorage.value.lastEffectMode = mode;
    ledEffect.value = { ...ledEffect.value, ...changes };
    effectWriter[when](ledEffect.value);
  }

  // --- Effects ---------------------------------------------------------------------------------------------
  const modeOf = (value: number | undefined) => lightingList.value.find((mode) => mode.value === value);
  const isCustom = (mode = 0) => [...OLD_CUSTOM_MODES, CUSTOM_LIGHTING_MODE.value].includes(mode);
  const isListed = (mode?: number) => isCustom(mode) || modeOf(mode) !== undefined;
  const isCustomMode = computed(() => activeLightingTab.value === 'color' && isCustom(ledEffect.value?.mode));
  const isOpenLight = computed(() => isCustomMode.value || modeOf(ledEffect.value?.mode) !== undefined);

  const handleLightingModeChange = ({ value, directionValue = 0 }: LightingMode) => {
    selection.clearSelection();
    changeEffect({ mode: value, direction: directionValue }, 'now');
  };

  const handleUpdateLedEffectPatch = (changes: Partial<LedEffect>) => changeEffect(changes, 'soon');

  /** Direction and colours are still those of the last effect; without one, `fallback` starts. */
  function resumeEffect(fallback: LightingMode | undefined) {
    const { lastEffectMode } = deviceStorage.value;
    if (isListed(lastEffectMode)) changeEffect({ mode: lastEffectMode! }, 'now');
    else if (fallback) handleLightingModeChange(fallback);
  }

  function handleUpdateOpenLight(isOn: boolean) {
    if (!isOn) {
      selection.clearSelection();
      changeEffect({ mode: 0 }, 'now');
    } else if (!isOpenLight.value) resumeEffect(lightingList.value[0]);
  }

  /** Plays the animation that the keyboard was sent; a profile may have brought another effect meanwhile. */
  function playAnimation() {
    if (ledEffect.value?.mode !== ANIMATION_MODE) changeEffect({ mode: ANIMATION_MODE }, 'now');
  }

  /** Gives a keyboard that was left in its animation an effect again. */
  function leaveAnimation() {
    if (ledEffect.value?.mode === ANIMATION_MODE && !isOpenLight.value)
      resumeEffect(modeOf(AFTER_ANIMATION) ?? lightingList.value[0]);
  }

  // --- What the keyboard on the screen shows -----------------------------------------------------------------
  // Whoever paints single keys sees the colours that were chosen, not those that the keyboard reports.
  const isReading = computed(
    () =>
      keyboardConfig.lightingConfig?.isEnableLightSync === true &&
      currentTab.value?.isLive === true &&
      !isCustomMode.value &&
      !isSwitching.value &&
      devices.get(deviceId)?.isConnected === true &&
      !writers.some(({ isBusy }) => isBusy.value),
  );
  const liveColors = useLightSync(deviceId, keyboardConfig, isReading);
  /** Colours that the open tab shows on the keys. */
  const keyColors = shallowRef<KeyColors>();

  /** The colour of each key where the effect alone tells it, so that a change shows before the device answers. */
  function knownColors(): ((slot: number) => KeyColor) | undefined {
    const { value: effect } = ledEffect;
    if (isCustomMode.value) return (slot) => customLedData.value[slot] ?? BLACK;
    if (!effect || isReading.value || activeLightingTab.value !== 'color') return undefined;
    if (effect.mode === STATIC_MODE && effect.colorMode === 0) return () => effect;
    return effect.mode === 0 && liveColors.value ? () => BLACK : undefined;
  }

  const shownColors = computed(
    () => keyColors.value ?? (currentTab.value?.isLive ? liveColors.value : undefined),
  );
  /** The colours that shine on the keys below; they change with every frame. */
  const lights = computed(() => (knownColors() ? undefined : shownColors.value));
  // Who paints single keys has to read them, so custom mode keeps the legends that lit keys lose.
  const isBare = computed(() => shownColors.value !== undefined && !isCustomMode.value);

  const displayKeyList = computed<KeyRows>(() => {
    const rows = isBare.value ? darkRows(keyList.value, unlitKeys) : keyList.value;
    const colorOf = knownColors();
    if (!colorOf) return rows;
    return rows.map((row) =>
      row.map((key) =>
        unlitKeys.has(key.value)
          ? { ...key, disabled: isCustomMode.value }
          : { ...key, bgColor: toCssColor(colorOf(key.value)) },
      ),
    );
  });

  const selection = useKeySelection(() => displayKeyList.value);
  /** The animation being edited; any key grid of the page can be its canvas. */
  const animationEditor = shallowRef<GifLightingEditor>();

  // --- Ways through the page ---------------------------------------------------------------------------------
  function openTab(name: string) {
    activeLightingTab.value = name;
    selection.clearSelection();
    keyColors.value = undefined;
    const { effectMode } = currentTab.value!;
    if (effectMode !== undefined) changeEffect({ mode: effectMode }, 'now');
    else if (name === 'color') leaveAnimation();
  }

  async function handleTabChange(name: string) {
    if (await mayLeave()) openTab(name);
  }

  /** A keyboard that plays an animation is shown with its tab, where the model has one. */
  function showEffect() {
    const playing = lightingTabs.find(({ effectMode }) => effectMode === ledEffect.value?.mode);
    openTab(playing?.name ?? 'color');
  }
  showEffect();

  tryOnScopeDispose(
    profileSwitchBus.on((event) => {
      if (event.type === 'start') return selection.clearSelection();
      // Other tabs leave the profile's own effect as it is.
      if (event.success && activeLightingTab.value === 'color') showEffect();
    }),
  );

  return {
    deviceId,
    keyboardConfig,
    deviceStorage,
    isSwitching,
    lightingTabs,
    activeLightingTab,
    handleTabChange,
    useLightWriter,
    ledEffect,
    isOpenLight,
    isCustomMode,
    handleLightingModeChange,
    handleUpdateLedEffectPatch,
    handleUpdateOpenLight,
    playAnimation,
    keyColors,
    displayKeyList,
    lights,
    selection,
    animationEditor,
  };
}

export type LightingPage = ReturnType<typeof useLighting>;
