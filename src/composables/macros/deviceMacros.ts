import { createGlobalState } from '@vueuse/core';
import { ref, watch } from 'vue';
import { deviceKeys, nameOfUsage } from '@/composables/keys/deviceKeys';
import type { TextKey } from '@/locales/textKey';
import { KEY_ACTION, mouseActions } from '@/protocol/macroMemory';
import type { MacroAction, MacroData, UserKey } from '@/records/deviceRecord';
import { shownDevice } from '@/store/heldDevice';
import { recordRenewals } from '@/store/protocolStore';

export interface MacroStep extends Omit<MacroAction, 'keyCode'> {
  name: string;
  text: TextKey | '';
  value: number;
}

export interface MacroItem {
  id: number;
  name: string;
  actions: MacroStep[];
}

const textOfMouseValue = (value: number) =>
  deviceKeys.specialList.value.find((row) => row.page === 'MOUSE' && row.value === value)?.text ?? '';

const toMacroList = (macros: MacroData[]): MacroItem[] =>
  macros.map(({ macroId, name, actions }) => ({
    id: macroId,
    name: name || `M${macroId + 1}`,
    actions: actions.map(({ actionType, keyCode, isPress, delay }) => ({
      name: actionType === KEY_ACTION ? nameOfUsage(keyCode) : '',
      text: mouseActions.includes(actionType) ? textOfMouseValue(keyCode) : '',
      actionType,
      value: keyCode,
      isPress,
      delay,
    })),
  }));

/** The current device's macros as the user changes them; the record follows when the device has taken them. */
export const useDeviceMacros = createGlobalState(() => {
  const macroList = ref<MacroItem[]>([]);

  /** Gives keys or buttons that play a macro its present name. */
  function nameMacroKeys(keys: { userKey?: UserKey }[]) {
    for (const { userKey } of keys) {
      if (userKey?.page !== 'MACRO') continue;
      const macro = macroList.value.find(({ id }) => id === userKey.value);
      if (macro) userKey.name = macro.name;
    }
  }

  watch(
    [() => shownDevice.value.deviceId, recordRenewals],
    () => {
      const { macroDataList = [], keyList, fnKeyList = [] } = shownDevice.value.record.value;
      macroList.value = toMacroList(macroDataList);
      nameMacroKeys([...keyList, ...fnKeyList].flat());
    },
    { flush: 'sync', immediate: true },
  );

  return { macroList, nameMacroKeys };
});
