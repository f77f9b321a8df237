/*
 * Edits a binding that repeats one key: a single slot is loaded from the key, and becomes the
 * binding's value.
 */
import { ref } from 'vue';
import { useAdvancedEditor, type EditorEvents, type EditorProps } from './useAdvancedEditor';
import { useCharacterSlots } from './useCharacterSlots';

/** Toggle: a tap switches the repeating of a key on and off. */
export function useTglEditor(props: EditorProps, emit: EditorEvents) {
  const slots = ref([0]);
  const tglInfo = useCharacterSlots(slots, { labels: ['macro_tables_1'] });

  const editor = useAdvancedEditor(props, emit, {
    load([key]) {
      const action = key?.userKey;
      // A key without this binding offers its own key code as the start.
      slots.value = [(action?.page === 'TGL' ? action.value : key?.keyCode) ?? 0];
    },
    state: () => slots.value,
    // An empty slot, 0, gives no binding.
    action: () => (slots.value[0] ? { name: 'TGL', page: 'TGL', value: slots.value[0] } : undefined),
  });

  return { editor, tglInfo };
}
