import { computed } from 'vue';
import { t } from '@/i18n';
import { holdDevice } from '@/store/heldDevice';
import { protocolState } from '@/composables/useProtocol';

/** Every macro takes this much of the memory for itself, and as much again for each step. */
export const ENTRY_SIZE = 4;

/** How much the device's macro memory holds, and whether more would fit. */
export function useMacroBudget() {
  const { macroList } = protocolState;
  const { record, mouseConfig } = holdDevice();
  const maxMacroCount = mouseConfig ? 32 : 100;

  const macroSpaceSize = computed(() => record.value.deviceInfo.macroSpaceSize);
  const usedMacroSpace = computed(() =>
    macroList.value.reduce((size, { actions }) => size + ENTRY_SIZE * (1 + actions.length), 0),
  );

  function warnFull() {
    $message.destroyAll();
    $message.warning(t('macro_memory'));
  }

  /** Whether so many more bytes fit; tells the user when they don't. */
  function checkMacroBudget(extraBytes = 0): boolean {
    const fits = usedMacroSpace.value + extraBytes <= (macroSpaceSize.value ?? Infinity);
    if (!fits) warnFull();
    return fits;
  }

  /**
   * The id for one more macro of that size, or nothing, which the user is told, when it doesn't fit.
   * What a key still plays is taken too, also when that macro has lost its steps: the key would play the new one.
   */
  function findFreeMacroId(extraBytes: number, played: (number | undefined)[] = []): number | undefined {
    const taken = new Set([...macroList.value.map(({ id }) => id), ...played]);
    const free = Array.from({ length: maxMacroCount }, (_, id) => id).find((id) => !taken.has(id));
    if (free === undefined) warnFull();
    else if (checkMacroBudget(extraBytes)) return free;
    return undefined;
  }

  return { macroSpaceSize, usedMacroSpace, checkMacroBudget, findFreeMacroId };
}

export type MacroBudget = ReturnType<typeof useMacroBudget>;
