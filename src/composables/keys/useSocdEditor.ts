/*
 * Edits two keys that share a mode, a trigger depth and fast trigger settings. Loading reads all
 * of these from the first key; writing puts the mode and both key codes into the binding, and the
 * same travel values into the records of both keys.
 */
import { ref } from 'vue';
import { currentDevice } from '@/store/deviceTable';
import { socdModes } from './advancedBindings';
import { actuationLimits, changeTravel, fastTriggerFields, readFastTrigger, travelOf } from './travelRecords';
import { useAdvancedEditor, type EditorEvents, type EditorProps } from './useAdvancedEditor';

const LAST_INPUT = 3;

/** SOCD: decides which of two opposite keys counts while both are down. */
export function useSocdEditor(props: EditorProps, emit: EditorEvents) {
  const limits = actuationLimits();
  const triggerTripValue = ref(limits.initial);
  const fastTrigger = ref(readFastTrigger());
  const axisType = ref<number>();
  const selectedMode = ref(LAST_INPUT);
  // An unknown keyboard hides the travel settings, and then writeTables skips the travel records.
  const isShowTravel = currentDevice.value?.keyboardConfig?.routesName.includes('performance') ?? false;

  const editor = useAdvancedEditor(props, emit, {
    keyCount: 2,
    load([first]) {
      // For a key without this binding the mode is false, which matches no entry, so the next line
      // falls back to LAST_INPUT, as it does for an unlisted param1.
      const mode = first?.userKey?.page === 'SOCD' && first.userKey.param1;
      selectedMode.value = socdModes.find(({ value }) => value === mode)?.value ?? LAST_INPUT;
      const travel = travelOf(first);
      triggerTripValue.value = travel?.triggerKeyStroke || limits.initial;
      fastTrigger.value = readFastTrigger(travel);
      // Only handed to the caller; it is neither part of the state nor written.
      axisType.value = travel?.axisType;
    },
    state: () => [selectedMode.value, triggerTripValue.value, fastTrigger.value],
    action: ([first, second]) => ({
      name: 'SOCD',
      text: 'senior_btn2',
      page: 'SOCD',
      param1: selectedMode.value,
      param2: first?.keyCode,
      param3: second?.keyCode,
    }),
    writeTables: async (keys, device) =>
      !isShowTravel ||
      changeTravel(device, keys, {
        triggerKeyStroke: triggerTripValue.value,
        ...fastTriggerFields(fastTrigger.value),
      }),
  });

  return { editor, limits, triggerTripValue, fastTrigger, axisType, selectedMode, socdModes, isShowTravel };
}
