import { createGlobalState } from '@vueuse/core';
import { computed, ref, shallowRef, watch } from 'vue';
import { deviceKeys, nameOfUsage } from '@/composables/keys/deviceKeys';
import type { TextKey } from '@/locales/textKey';
import { KEY_ACTION, mouseActions } from '@/protocol/macroMemory';
import { macrosOnDevice } from '@/protocol/wholeMacros';
import type { MacroAction, MacroData, UserKey } from '@/records/deviceRecord';
import { shownDevice } from '@/store/heldDevice';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { recordRenewals } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { MIN_DELAY_TIME } from './macroSteps';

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

export const toMacroData = (macros: MacroItem[]): MacroData[] =>
  macros.map(({ id, name, actions }) => ({
    macroId: id,
    name,
    actions: actions.map(({ actionType, delay, isPress, value }) => ({
      actionType,
      delay,
      isPress,
      keyCode: value,
    })),
  }));

/** Only the last step may be followed at once by whatever comes next. */
export const delayOf = ({ delay }: { delay: number }, index: number, steps: unknown[]) =>
  index < steps.length - 1 ? Math.max(MIN_DELAY_TIME, delay) : delay;

/** The steps that would be played, to tell whether macros differ. Names are kept as soon as they change. */
const stepsText = (macros: MacroData[]) =>
  JSON.stringify(
    macros
      .filter(({ actions }) => actions.length > 0)
      .map(({ macroId, actions }) => [
        macroId,
        actions.map((step, index) => [
          step.actionType,
          step.keyCode,
          step.isPress,
          delayOf(step, index, actions),
        ]),
      ]),
  );

const withId = (macros: MacroData[], id: number) => macros.filter(({ macroId }) => macroId === id);

/** The current device's macros as the user changes them; the record follows when the device has taken them. */
export const useDeviceMacros = createGlobalState(() => {
  const macroList = ref<MacroItem[]>([]);
  /** What the device took or told last: the record may keep macros that it refused. */
  const deviceMacros = shallowRef<MacroData[]>([]);
  const hasUnsavedMacros = computed(
    () => stepsText(toMacroData(macroList.value)) !== stepsText(deviceMacros.value),
  );
  /** Macros of which the device has steps; for any other it would play the next one. */
  const savedMacroList = computed(() =>
    macroList.value.filter(({ id }) =>
      withId(deviceMacros.value, id).some(({ actions }) => actions.length > 0),
    ),
  );

  /** Puts the macros that are being changed among those of another profile, where they take the place of none. */
  function keepChanged(fresh: MacroData[]) {
    const changed = macroList.value.filter((macro) => {
      const known = withId(deviceMacros.value, macro.id);
      return known.length === 0 || stepsText(toMacroData([macro])) !== stepsText(known);
    });
    const list = toMacroList(fresh);
    for (const macro of changed) {
      const place = list.findIndex(({ id }) => id === macro.id);
      if (place < 0) list.push(macro);
      else if (stepsText(withId(fresh, macro.id)) === stepsText(withId(deviceMacros.value, macro.id)))
        list[place] = macro;
      else {
        const taken = [...list, ...changed].map(({ id }) => id);
        macro.id = taken.findIndex((_, id) => !taken.includes(id));
        list.push(macro);
      }
    }
    return list;
  }

  let isUnasked = false;
  profileSwitchBus.on((event) => (isUnasked = event.type === 'start' && event.isUnasked === true));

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
      macroList.value = isUnasked ? keepChanged(macroDataList) : toMacroList(macroDataList);
      deviceMacros.value = plainCopy(macrosOnDevice(shownDevice.value.deviceId) ?? macroDataList);
      nameMacroKeys([...keyList, ...fnKeyList].flat());
    },
    { flush: 'sync', immediate: true },
  );

  return { macroList, deviceMacros, hasUnsavedMacros, savedMacroList, nameMacroKeys };
});
