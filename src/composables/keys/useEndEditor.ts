/*
 * Keeps two usages and turns them into one END action for the common editor.
 */
import { ref } from 'vue';
import { useAdvancedEditor, type EditorEvents, type EditorProps } from './useAdvancedEditor';
import { useCharacterSlots } from './useCharacterSlots';

/** Press/release: one key on the way down, another on the way up. */
export function useEndEditor(props: EditorProps, emit: EditorEvents) {
  const slots = ref([0, 0]);
  // The second slot is current first, because `load` fills the first with the key's own usage:
  // keyCode 4 gives [4, 0].
  const endList = useCharacterSlots(slots, { labels: ['end_icon1', 'end_icon2'], start: 1 });

  const editor = useAdvancedEditor(props, emit, {
    load([key]) {
      const { page, param1 = 0, param2 = 0 } = key?.userKey ?? {};
      slots.value = page === 'END' ? [param1, param2] : [key?.keyCode ?? 0, 0];
    },
    state: () => slots.value,
    action() {
      const [param1, param2] = slots.value;
      // Both are needed; 0 counts as empty.
      return param1 && param2 ? { name: 'END', page: 'END', param1, param2 } : undefined;
    },
  });

  return { editor, endList };
}
