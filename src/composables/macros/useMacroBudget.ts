import { computed } from 'vue';
import { t } from '@/i18n';
import { macroSizeOf, macroSlots } from '@/protocol/macroMemory';
import { holdDevice } from '@/store/heldDevice';
import { useDeviceMacros } from './deviceMacros';

/** How much the device's macro memory holds, and whether more would fit. */
export function useMacroBudget() {
  const { macroList } = useDeviceMacros();
  const { record, mouseConfig } = holdDevice();
  const maxMacroCount = macroSlots[mouseConfig ? 'mouse' : 'keyboard'];

  const macroSpaceSize = computed(() => record.value.deviceInfo.macroSpaceSize);
  const usedMacroSpace = computed(() => macroSizeOf(macroList.value));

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
