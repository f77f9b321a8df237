import { computed, ref, shallowRef, useTemplateRef, watch } from 'vue';
import { useKeyGroups, type KeyGroup } from '@/composables/keys/useKeyGroups';
import type { KeyPosition } from '@/composables/keys/keyBindings';
import { useProtocol } from '@/composables/useProtocol';
import type { KeyRows } from '@/config/deviceConfig';
import type { LightingMode } from '@/config/protocols/default/lightingModes';
import type { KeyColor, LedEffect } from '@/config/protocols/records';
import { sendReport } from '@/config/protocols/sendReport';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { useProtocolStore } from '@/store/protocolStore';
import { tryOnScopeDispose } from '@vueuse/core';
import { useLatestWrite } from './latestWrite';
import { toCssColor, useLightSync } from './useLightSync';

type LightingTab = 'color' | 'gif';

interface KeyGrid {
  selectAll: () => void;
  clearSelection: () => void;
  isAllSelected: () => boolean;
  selectKeys: (positions: KeyPosition[]) => void;
}

interface EffectPane {
  getCurrentColor: () => KeyColor;
  sendLEDCustomDebounced: () => void;
}

/** Older firmware's names for the mode in which every key has a colour of its own. */
const OLD_CUSTOM_MODES = [20, 21];
const STATIC_MODE = 1;
const ANIMATION_MODE = 255;
/** What a keyboard left in its animation shows instead once the effects take over. */
const AFTER_ANIMATION = 11;
/** The device shows a new effect before it is asked for its colours again. */
const EFFECT_PAUSE = 500;
const KEY_COUNT = 128;
const BLACK: KeyColor = { red: 0, green: 0, blue: 0 };

/** What the tabs of the lighting page share. The view names its refs `keyboard` and `lightingPane`. */
export function useLighting() {
  const deviceId = currentDeviceId.value;
  const keyboardConfig = currentDevice.value!.keyboardConfig!;
  const deviceStorage = useProtocolStore().recordOf(deviceId);
  const { keyList, lightingList, ledEffect, customLedData, CUSTOM_LIGHTING_MODE } = useProtocol();
  const { toggleKeyGroup } = useKeyGroups();

  const keyboard = useTemplateRef<KeyGrid>('keyboard');
  const lightingPane = useTemplateRef<EffectPane>('lightingPane');

  const unlitKeys = new Set(
    keyboardConfig.keyList.flat().flatMap(({ value, disabledLight }) => (disabledLight ? value : [])),
  );

  // --- Tabs ------------------------------------------------------------------------------------------------
  const lightingTabs: { name: LightingTab; label: string }[] = [
    { name: 'color', label: 'color_name' },
    ...(keyboardConfig.lightingConfig?.isShowGifEffect ? [{ name: 'gif', label: 'gif_text2' } as const] : []),
  ];
  const activeLightingTab = ref<LightingTab>('color');
  const isLightSyncTab = () => activeLightingTab.value === 'color';

  // --- Writing the effect ----------------------------------------------------------------------------------
  const { litKeyList, isReading, startLightSync, stopLightSync } = useLightSync(
    deviceId,
    keyboardConfig,
    unlitKeys,
  );
  const handlePauseLightSync = stopLightSync;
  let isSwitching = false;

  function handleResumeLightSync() {
    if (isLightSyncTab() && !isSwitching) void startLightSync();
  }

  const effectWriter = useLatestWrite(
    (effect: LedEffect) => {
      stopLightSync();
      return sendReport('setLEDEffect', deviceId, { ...effect });
    },
    { pause: EFFECT_PAUSE, onIdle: handleResumeLightSync },
  );

  function changeEffect(changes: Partial<LedEffect>, when: 'now' | 'soon') {
    if (!ledEffect.value) return;
    ledEffect.value = { ...ledEffect.value, ...changes };
    effectWriter[when](ledEffect.value);
  }

  // --- Effects ---------------------------------------------------------------------------------------------
  const modeOf = (value: number | undefined) => lightingList.value.find((mode) => mode.value === value);
  const isCustomMode = computed(
    () =>
      activeLightingTab.value === 'color' &&
      [...OLD_CUSTOM_MODES, CUSTOM_LIGHTING_MODE.value].includes(ledEffect.value?.mode ?? 0),
  );
  const isOpenLight = computed(() => isCustomMode.value || modeOf(ledEffect.value?.mode) !== undefined);

  const handleLightingModeChange = ({ value, directionValue = 0 }: LightingMode) =>
    changeEffect({ mode: value, direction: directionValue }, 'now');

  function handleUpdateLedEffectPatch(changes: Partial<LedEffect>) {
    stopLightSync();
    changeEffect(changes, 'soon');
  }

  function handleUpdateOpenLight(isOn: boolean) {
    handleCancelSelect();
    const [firstMode] = lightingList.value;
    if (!isOn) changeEffect({ mode: 0 }, 'now');
    else if (!isOpenLight.value && firstMode) handleLightingModeChange(firstMode);
  }

  const playAnimation = () => changeEffect({ mode: ANIMATION_MODE }, 'now');

  /** A profile that came meanwhile may have brought another effect. */
  function handleAnimationApplied() {
    if (ledEffect.value?.mode !== ANIMATION_MODE) playAnimation();
  }

  /** Gives a keyboard that was left in its animation an effect again. */
  function leaveAnimation() {
    const next = modeOf(AFTER_ANIMATION) ?? lightingList.value[0];
    if (ledEffect.value?.mode === ANIMATION_MODE && !isOpenLight.value && next)
      handleLightingModeChange(next);
  }

  // --- Single keys -----------------------------------------------------------------------------------------
  const selectedKeys = ref<KeyPosition[]>([]);
  const isCheckedAll = ref(false);
  const isRecord = ref(false);
  const slotOf = ({ row, col }: KeyPosition) => keyList.value[row]?.[col]?.value ?? -1;

  const checkAll = () =>
    (isCheckedAll.value = isCustomMode.value && (keyboard.value?.isAllSelected() ?? false));
  watch(isCustomMode, checkAll, { flush: 'post' });

  function handleUpdateSelectedKeysColor(color: KeyColor) {
    if (selectedKeys.value.length === 0) return;
    const painted = new Set(selectedKeys.value.map(slotOf));
    customLedData.value = Array.from({ length: KEY_COUNT }, (_, slot) => ({
      ...(painted.has(slot) ? color : (customLedData.value[slot] ?? BLACK)),
      ledId: slot,
    }));
    lightingPane.value?.sendLEDCustomDebounced();
  }

  /** In the custom effect a chosen key takes the current colour at once. */
  function handleLightingKeyboardSelect(positions: KeyPosition[]) {
    selectedKeys.value = positions.filter((position) => !unlitKeys.has(slotOf(position)));
    checkAll();
    if (isCustomMode.value && lightingPane.value)
      handleUpdateSelectedKeysColor(lightingPane.value.getCurrentColor());
  }

  function handleCancelSelect() {
    selectedKeys.value = [];
    isCheckedAll.value = false;
    keyboard.value?.clearSelection();
  }

  function handleUpdateCheckedAll(isChecked: boolean) {
    if (!isCustomMode.value) return;
    if (isChecked) keyboard.value?.selectAll();
    else keyboard.value?.clearSelection();
  }

  function handleToggleKeyGroup(group: KeyGroup, isChecked: boolean) {
    if (isCustomMode.value) keyboard.value?.selectKeys(toggleKeyGroup(group, isChecked, selectedKeys.value));
  }

  // --- What the keyboard on the screen shows -----------------------------------------------------------------
  /** Colours that a tab shows on the keys. */
  const tabKeyList = shallowRef<KeyRows>([]);
  const handleUpdateKeyList = (rows: KeyRows) => (tabKeyList.value = rows);

  /** The colour of each key where the effect alone tells it, so that a change shows before the device answers. */
  function knownColors(): ((slot: number) => KeyColor) | undefined {
    const { value: effect } = ledEffect;
    if (isCustomMode.value) return (slot) => customLedData.value[slot] ?? BLACK;
    if (!effect || isReading.value || activeLightingTab.value !== 'color') return undefined;
    if (effect.mode === STATIC_MODE && effect.colorMode === 0) return () => effect;
    return effect.mode === 0 && litKeyList.value.length > 0 ? () => BLACK : undefined;
  }

  const displayKeyList = computed<KeyRows>(() => {
    // Who paints single keys has to read them, so custom mode keeps the legends that lit keys lose.
    const shown = isCustomMode.value ? [] : [tabKeyList.value, litKeyList.value];
    const rows = shown.find(({ length }) => length > 0) ?? keyList.value;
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

  // --- Ways through the page ---------------------------------------------------------------------------------
  function handleTabChange(tab: LightingTab) {
    activeLightingTab.value = tab;
    handleCancelSelect();
    stopLightSync();
    litKeyList.value = tabKeyList.value = [];
    if (tab === 'gif') playAnimation();
    else {
      leaveAnimation();
      handleResumeLightSync();
    }
  }

  const isInAnimation = ledEffect.value?.mode === ANIMATION_MODE;
  if (isInAnimation && lightingTabs.some(({ name }) => name === 'gif')) handleTabChange('gif');
  else handleTabChange('color');

  tryOnScopeDispose(
    profileSwitchBus.on((event) => {
      isSwitching = event.type === 'start';
      if (event.type === 'start') {
        handleCancelSelect();
        stopLightSync();
      } else if (event.success && activeLightingTab.value === 'color') {
        // Other tabs leave the profile's own effect as it is.
        leaveAnimation();
        handleResumeLightSync();
      }
    }),
  );

  return {
    keyboardConfig,
    deviceStorage,
    lightingTabs,
    activeLightingTab,
    handleTabChange,
    ledEffect,
    isOpenLight,
    isCustomMode,
    displayKeyList,
    selectedKeys,
    isCheckedAll,
    isRecord,
    handleLightingModeChange,
    handleUpdateLedEffectPatch,
    handleUpdateOpenLight,
    handleLightingKeyboardSelect,
    handleUpdateSelectedKeysColor,
    handleCancelSelect,
    handleUpdateCheckedAll,
    handleToggleKeyGroup,
    handleUpdateKeyList,
    handleAnimationApplied,
    handlePauseLightSync,
    handleResumeLightSync,
  };
}
