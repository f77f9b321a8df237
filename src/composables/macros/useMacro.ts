import { watch } from 'vue';
import { useProtocol } from '@/composables/useProtocol';
import { MAX_DELAY_TIME, MIN_DELAY_TIME } from './macroSteps';
import { useMacroBinding } from './useMacroBinding';
import { useMacroBudget } from './useMacroBudget';
import { useMacroList } from './useMacroList';
import { useMacroRecorder } from './useMacroRecorder';
import { useMacroSteps } from './useMacroSteps';

/** The macros of the current device: recording, editing, saving and binding them. */
export function useMacro() {
  const { macroList } = useProtocol();
  const budget = useMacroBudget();
  const list = useMacroList(budget);
  const steps = useMacroSteps(list.selectedMacro, list.selectedActionIndex);
  const recorder = useMacroRecorder(steps, budget);
  const binding = useMacroBinding(list.savedMacroList);

  // Another profile or a fresh read of the device brings other macros.
  watch(
    macroList,
    () => {
      recorder.stopRecording();
      list.cancelRename();
      list.selectedActionIndex.value = undefined;
      list.applyMacroNamesToBindings();
    },
    { immediate: true },
  );

  return { ...budget, ...list, ...steps, ...recorder, ...binding, MIN_DELAY_TIME, MAX_DELAY_TIME };
}

export type MacroView = ReturnType<typeof useMacro>;
