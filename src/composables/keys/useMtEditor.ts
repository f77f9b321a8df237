import { ref } from 'vue';
import { useAdvancedEditor, type EditorEvents, type EditorProps } from './useAdvancedEditor';
import { useCharacterSlots } from './useCharacterSlots';

const DEFAULT_HOLD_TIME = 400;
/** The keyboard counts the hold time in steps of so many milliseconds. */
const HOLD_TIME_STEP = 10;

/** Mod-tap: one key when held, another when tapped. */
export function useMtEditor(props: EditorProps, emit: EditorEvents) {
  const slots = ref([0, 0]);
  const holdTime = ref(DEFAULT_HOLD_TIME);

  const mtList = useCharacterSlots(slots, {
    labels: ['mt_icon1', 'mt_icon2'],
    start: 1,
    take(slot, usage) {
      slots.value[slot] = usage;
      // The time belongs to the key that is held.
      if (slot === 0) holdTime.value = DEFAULT_HOLD_TIME;
    },
  });

  const editor = useAdvancedEditor(props, emit, {
    load([key]) {
      const { page, param1 = 0, param2 = 0, param3 = 0 } = key?.userKey ?? {};
      const isBound = page === 'MT';
      slots.value = isBound ? [param1, param2] : [key?.keyCode ?? 0, 0];
      holdTime.value = (isBound && param3 * HOLD_TIME_STEP) || DEFAULT_HOLD_TIME;
    },
    state: () => [slots.value, holdTime.value],
    action() {
      const [param1, param2] = slots.value;
      if (!param1 || !param2) return undefined;
      return { name: 'MT', page: 'MT', param1, param2, param3: holdTime.value / HOLD_TIME_STEP };
    },
  });

  return { editor, mtList, holdTime };
}
