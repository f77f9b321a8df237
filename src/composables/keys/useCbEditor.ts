/*
 * Keeps three usages, two modifiers and a regular key, and turns them into one CB action for the
 * common editor.
 */
import { ref } from 'vue';
import { t } from '@/i18n';
import { useAdvancedEditor, type EditorEvents, type EditorProps } from './useAdvancedEditor';
import { useCharacterSlots } from './useCharacterSlots';

const REGULAR = 2;
const isModifier = (usage: number) => usage >= 224 && usage <= 231;

/** Combination: one press sends up to two modifiers and a regular key. */
export function useCbEditor(props: EditorProps, emit: EditorEvents) {
  const slots = ref([0, 0, 0]);

  const cbInfo = useCharacterSlots(slots, {
    labels: ['cb_text2', 'cb_text3', 'cb_text4'],
    // Usage 224 fits slot 0 (true === true) but not slot 2 (true === false).
    accepts: (slot, usage) => isModifier(usage) === (slot !== REGULAR),
    take(slot, usage) {
      // The slot's own usage is left out, so picking it again gives no warning.
      if (slots.value.some((taken, other) => other !== slot && taken === usage)) {
        $message.warning(t('cb_duplicate_hotkey'));
      } else slots.value[slot] = usage;
    },
  });

  const editor = useAdvancedEditor(props, emit, {
    load([key]) {
      const { page, param1 = 0, param2 = 0, param3 = 0 } = key?.userKey ?? {};
      slots.value = page === 'CB' ? [param1, param2, param3] : [0, 0, 0];
    },
    state: () => slots.value,
    action() {
      const [param1, param2, param3] = slots.value;
      // One modifier is enough: [0, 225, 4] can be saved, [224, 0, 0] can't.
      return (param1 || param2) && param3 ? { name: 'CB', page: 'CB', param1, param2, param3 } : undefined;
    },
  });

  return { editor, cbInfo };
}
