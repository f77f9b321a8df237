/*
 * Joins the selection, the travel table, the modes, the calibration and the dead zones into one
 * state for the controls. What is shown derives from the key selected last, while a change is
 * written to all selected keys through the travel table. Changing switches or modes flushes that
 * table first, because both go on to steps that rely on it having been sent. A whole mode and
 * single keys exclude each other: keys are locked outside the custom mode and while a mode is
 * changing.
 */
import { computed, shallowRef, watch } from 'vue';
import {
  actuationLimits,
  fastTriggerFields,
  isDepthKey,
  readFastTrigger,
  withLastSet,
  type FastTriggerSettings,
} from '@/composables/keys/travelRecords';
import { keysAt } from '@/composables/keys/keyBindings';
import { useKeySelection } from '@/composables/keys/useKeySelection';
import { useKeyTable } from '@/composables/keys/useKeyTable';
import { usePendingChange } from '@/composables/usePendingChange';
import { useProtocol } from '@/composables/useProtocol';
import type { AxisType, TravelMode } from '@/config/deviceConfig';
import type { TravelRecord } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { t } from '@/i18n';
import { holdDevice } from '@/store/heldDevice';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { confirm } from '@/shell/confirm';
import { switchTypesOf } from './switchTypes';
import { useCalibration } from './useCalibration';
import { useDeadZone } from './useDeadZone';
import { useTravelModes } from './useTravelModes';

/** Travel, rapid trigger and switch type of the selected keys, and what holds for the whole keyboard. */
export function usePerformance() {
  const device = holdDevice();
  const { deviceId, record, keyboardConfig } = device;
  const config = keyboardConfig?.performanceConfig;
  const isWired = keyboardConfig?.connectType === 'USB';
  const { keyList } = useProtocol();

  const modes = useTravelModes(device);
  const { isCustomMode, isChangingMode } = modes;
  const calibration = useCalibration(device);
  // Worked out once at setup from what the record holds then; it doesn't follow later changes of
  // the record.
  const switchTypes = switchTypesOf(config, record.value.deviceInfo.axisInfo);

  const travel = useKeyTable<TravelRecord>(
    () => record.value.magneticAxisRT,
    async (table) => {
      if (!(await sendReport('setMagneticAxisRT', deviceId, table))) return false;
      // Remembered only once the report has succeeded, so a failed write doesn't become the user's
      // own table.
      modes.rememberOwnTable(table);
      return true;
    },
  );
  // A profile saved before there was a table leaves the record without one.
  watch(
    () => record.value.magneticAxisRT === undefined,
    (isMissing) => isMissing && void sendReport('getMagneticAxisRT', deviceId),
    { immediate: true },
  );

  // --- The selected keys -----------------------------------------------------------------------------------------
  const selection = useKeySelection(() => keyList.value);
  const selectedKeys = computed(() => keysAt(keyList.value, selection.selectedKeys.value));

  /** The controls show the key that was selected last; three-depth keys have no sensitivities to show. */
  const shownTravel = computed<TravelRecord | undefined>(() => {
    // An ordinary key is preferred even if a three-depth key was selected after it; only a
    // selection of nothing but three-depth keys falls back to the last of these.
    const key = selectedKeys.value.findLast((each) => !isDepthKey(each)) ?? selectedKeys.value.at(-1);
    const own = key && travel.records.value[key.value];
    if (!own) return undefined;
    // In a three-depth key these two fields hold depths, which would otherwise be read as rapid
    // trigger sensitivities.
    const depths = isDepthKey(key) ? { pressRT: 0, releaseRT: 0 } : {};
    return { ...own, ...depths, axisType: own.axisType || (switchTypes.initial ?? 0) };
  });

  /** Of the last key, where only three-depth keys are selected: these have neither travel nor sensitivities to set. */
  const depths = computed(() => {
    const key = selectedKeys.value.at(-1);
    // The check for a key comes first because every() is true for an empty selection.
    const own = key && selectedKeys.value.every(isDepthKey) && travel.records.value[key.value];
    return own ? [own.triggerKeyStroke, own.pressRT, own.releaseRT] : undefined;
  });

  const axisType = computed(() => shownTravel.value?.axisType ?? switchTypes.initial);
  const tripLimits = computed(() => actuationLimits(axisType.value));
  // A stored travel of 0 counts as not set, and so does having no key selected: both show the
  // initial value of the switch type.
  const triggerTripValue = computed(() => shownTravel.value?.triggerKeyStroke || tripLimits.value.initial);

  /** What was last set for the selected keys: the keyboard forgets the sensitivities of a rapid trigger that is off. */
  const lastSet = shallowRef<FastTriggerSettings>();
  // Has to run synchronously: a later flush could wipe settings made right after the selection
  // changed, and until then the old key's settings would show for the new one.
  watch([selection.selectedKeys, axisType, profileSwitchBus.isSwitching], () => (lastSet.value = undefined), {
    flush: 'sync',
  });
  const fastTrigger = computed(() => withLastSet(readFastTrigger(shownTravel.value), lastSet.value));

  const isLocked = computed(
    () => selectedKeys.value.length === 0 || !isCustomMode.value || isChangingMode.value,
  );

  /** All selected keys get what the controls show. */
  function saveTravel(triggerKeyStroke: number, settings: FastTriggerSettings) {
    const { isWholeFast, isRivuzadMode, pressRT, releaseRT } = fastTriggerFields(settings);
    // Three-depth keys take the two flags only, since the travel and sensitivity fields would
    // overwrite their depths.
    travel.changeKeys(selectedKeys.value, (key) => ({
      isWholeFast,
      isRivuzadMode,
      ...(isDepthKey(key) ? {} : { triggerKeyStroke, pressRT, releaseRT }),
    }));
  }

  const handleSaveRTSettings = (trip: number) => saveTravel(trip, fastTrigger.value);

  function handleFastTriggerChange(settings: FastTriggerSettings) {
    lastSet.value = settings;
    saveTravel(triggerTripValue.value, settings);
  }

  // --- Switch types ----------------------------------------------------------------------------------------------
  async function switchAxis(type: AxisType, keys: typeof selectedKeys.value) {
    const { max } = actuationLimits(type.value);
    travel.changeKeys(keys, (key) => {
      const { triggerKeyStroke = 0 } = travel.records.value[key.value] ?? {};
      // Travel is lowered only where the new switch can't reach it: with a max of 3.4, a key at
      // 3.6 goes to 3.4 and one at 2 stays. A three-depth key keeps its first depth whatever the
      // max is.
      return isDepthKey(key) || triggerKeyStroke <= max
        ? { axisType: type.value }
        : { axisType: type.value, triggerKeyStroke: max };
    });
    // Calibration is offered only after the new types have been written; a failed write ends here.
    if (!(await travel.flush())) return;
    // New switches have to be learned: there is nothing but to go on.
    const isAccepted = await confirm(t('axail_tips'), {
      type: 'success',
      positiveText: t('open'),
      negativeText: undefined,
      closable: false,
      closeOnEsc: false,
    });
    if (isAccepted) await calibration.handleResetKeys();
  }

  async function handleChangeAxis(type: AxisType) {
    // Held from before the question, so the answer applies to the keys that were selected when it
    // was asked.
    const keys = selectedKeys.value;
    // A key whose type is 0 or missing counts as having the initial one, so choosing that type for
    // it asks nothing. An empty selection asks nothing either.
    const hasOther = keys.some(
      ({ value }) => (travel.records.value[value]?.axisType || switchTypes.initial) !== type.value,
    );
    if (hasOther && (await confirm(t('switch_axle')))) await switchAxis(type, keys);
  }

  // --- The whole keyboard ----------------------------------------------------------------------------------------
  const modeChoice = usePendingChange<TravelMode>(async (mode) => {
    // Key changes that still wait go out before the mode, or they could arrive after it and
    // overwrite its values.
    await travel.flush();
    return modes.changeMode(mode);
  });
  // The chosen mode shows at once, before the keyboard has taken it, and choosing it again
  // meanwhile does nothing.
  const currentModeName = computed(() => modeChoice.pending.value?.name ?? modes.currentModeName.value);

  async function handleChangeMode(mode: TravelMode) {
    if (mode.name === currentModeName.value) return;
    selection.clearSelection();
    modeChoice.change(mode, 'now');
    await modeChoice.flush();
  }

  return {
    keyList,
    selection,
    selectedKeys,
    travelTable: travel.records,
    isLocked,
    depths,
    tripLimits,
    triggerTripValue,
    handleSaveRTSettings,
    axisType,
    switchTypes: config?.isSwitchAxis && isWired ? switchTypes.list : [],
    handleChangeAxis,
    fastTrigger,
    isShowRivuzadMode: config?.isShowRivuzadMode ?? false,
    handleFastTriggerChange,
    modeList: modes.modeList,
    currentModeName,
    isCustomMode,
    handleChangeMode,
    deadZone: config?.isShowDeadZone ? useDeadZone(device) : undefined,
    calibration,
    isShowCalibrationStart: isWired || (config?.isShow24GCalibration ?? false),
  };
}

export type PerformancePage = ReturnType<typeof usePerformance>;
