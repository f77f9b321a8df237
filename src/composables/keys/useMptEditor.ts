/*
 * Keeps the state for editing one key: three character slots and three depths. The callbacks given
 * to useAdvancedEditor fill this state from the key, expose it, and split it again: the slots
 * become the binding, the depths go into the key's travel record.
 */
import { computed, ref } from 'vue';
import { holdDevice } from '@/store/heldDevice';
import { initialDepths, moveDepth, type Depths } from './depths';
import { actuationLimits, changeTravel, travelOf } from './travelRecords';
import { useAdvancedEditor, type EditorEvents, type EditorProps } from './useAdvancedEditor';
import { useCharacterSlots } from './useCharacterSlots';

/** Three depths of one key, each pressing a key of its own. */
export function useMptEditor(props: EditorProps, emit: EditorEvents) {
  const { record, keyboardConfig } = holdDevice();
  const { rtPrecision = 0 } = record.value.deviceInfo;
  // Any reported precision above 0 gives steps of 0.01; 0 or none gives 0.1.
  const tripStep = rtPrecision > 0 ? 0.01 : 0.1;
  const { defaultAxisValue } = keyboardConfig?.performanceConfig ?? {};

  const slots = ref([0, 0, 0]);
  const mptTrips = ref<Depths>(initialDepths);

  const editor = useAdvancedEditor(props, emit, {
    load([key]) {
      const isBound = key?.userKey?.page === 'MPT';
      // The params of another kind of binding are not read; such a key starts with empty slots.
      const { param1 = 0, param2 = 0, param3 = 0 } = (isBound && key.userKey) || {};
      const travel = isBound ? travelOf(key) : undefined;
      slots.value = [param1, param2, param3];
      // The order matters: writeTables takes the tuple apart by the same positions.
      mptTrips.value = travel ? [travel.triggerKeyStroke, travel.pressRT, travel.releaseRT] : initialDepths;
    },
    state: () => [slots.value, mptTrips.value],
    action() {
      const [param1, param2, param3] = slots.value;
      // One filled slot is enough: [0, 5, 0] gives a binding with param2 5, and [0, 0, 0] gives
      // none.
      return slots.value.some(Boolean) ? { name: 'MPT', page: 'MPT', param1, param2, param3 } : undefined;
    },
    writeTables(keys, device) {
      const [triggerKeyStroke, pressRT, releaseRT] = mptTrips.value;
      return changeTravel(device, keys, { triggerKeyStroke, pressRT, releaseRT });
    },
  });

  // The first edited key sets the limit; without an axis type of its own, the keyboard's default
  // counts.
  const maxTrip = computed(
    () => actuationLimits(travelOf(editor.keys.value[0])?.axisType || defaultAxisValue).max,
  );

  const mptList = useCharacterSlots(slots, {
    labels: ['mpt_depth', 'mpt_depth', 'mpt_depth'],
    followsDrops: true,
    movesOn: true,
  });

  const updateTrip = (depth: number, value: number) =>
    (mptTrips.value = moveDepth(mptTrips.value, depth, value, tripStep, maxTrip.value));

  return {
    editor,
    mptList,
    mptTrips,
    maxTrip,
    tripStep,
    updateTrip,
    clear: (slot: number) => (slots.value[slot] = 0),
  };
}

export type MptForm = ReturnType<typeof useMptEditor>;
