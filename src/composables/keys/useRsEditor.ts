/*
 * Edits two keys that share one binding, which names both key codes in list order, and one trigger
 * depth. The depth is written only where the keyboard's routes don't include a trigger page.
 */
import { ref } from 'vue';
import { currentDevice } from '@/store/deviceTable';
import { actuationLimits, changeTravel, travelOf } from './travelRecords';
import { useAdvancedEditor, type EditorEvents, type EditorProps } from './useAdvancedEditor';

/** Rapid snap: of two keys, the one pressed further counts. */
export function useRsEditor(props: EditorProps, emit: EditorEvents) {
  const limits = actuationLimits();
  const triggerTripValue = ref(limits.initial);
  const isShowTrip = !currentDevice.value?.keyboardConfig?.routesName.includes('trigger');

  const editor = useAdvancedEditor(props, emit, {
    keyCount: 2,
    // The last key's depth stands for both; a missing depth or 0 becomes the initial one.
    load: (keys) => (triggerTripValue.value = travelOf(keys.at(-1))?.triggerKeyStroke || limits.initial),
    state: () => triggerTripValue.value,
    action: ([first, second]) => ({
      name: 'RS',
      page: 'RS',
      param1: 0,
      param2: first?.keyCode,
      param3: second?.keyCode,
    }),
    // With the depth hidden, the travel records stay untouched and the result is true.
    writeTables: async (keys, device) =>
      !isShowTrip || changeTravel(device, keys, { triggerKeyStroke: triggerTripValue.value }),
  });

  return { editor, limits, triggerTripValue, isShowTrip };
}
