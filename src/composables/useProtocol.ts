import { computed, ref, watch } from 'vue';
import type { KeyboardConfig } from '@/config/deviceConfig';
import * as keyboard from '@/protocol/default/characters';
import * as lighting from '@/protocol/default/lightingModes';
import type { LightingMode } from '@/protocol/default/lightingModes';
import * as mouse from '@/protocol/mouse/characters';
import type { KeyChar, KeyColor, LedEffect, MacroData, UserKey } from '@/records/deviceRecord';
import type { TextKey } from '@/locales/textKey';
import { shownDevice } from '@/store/heldDevice';
import { recordRenewals, useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';

export interface MacroStep {
  name: string;
  text: TextKey | '';
  actionType: number;
  value: number;
  isPress: boolean;
  delay: number;
}

export interface MacroItem {
  id: number;
  name: string;
  actions: MacroStep[];
}

const record = computed(() => shownDevice.value.record.value);
const config = computed(() => shownDevice.value.keyboardConfig);
const isMouse = computed(() => shownDevice.value.mouseConfig !== undefined);
const factoryFnLayer = computed(() => useProtocolStore().tempDataOf(shownDevice.value.deviceId));

// --- What the current device's keys can do -----------------------------------------------------------------------
const basicChars = () =>
  keyboard.hasJapaneseKeys(config.value?.keyboardLang)
    ? [...keyboard.basicChars, ...keyboard.jaExtendChars]
    : keyboard.basicChars;
const charsOf = (ofKeyboard: () => KeyChar[], ofMouse: KeyChar[] = []) =>
  computed(() => (isMouse.value ? ofMouse : ofKeyboard()));

// --- The lighting modes that its model allows ----------------------------------------------------------------------
const inOrder = (modes: LightingMode[]) => modes.toSorted((a, b) => (a.sort ?? 0) - (b.sort ?? 0));
const pick = (modes: LightingMode[], values: number[] = []) =>
  modes.filter(({ value }) => values.includes(value));

function lightingModesOf({
  hiddenDefaultEffect,
  customEffect,
  isSingleColor,
}: KeyboardConfig['lightingConfig'] = {}) {
  const modes = [
    ...lighting.defalutLightingModeList.filter(({ value }) => !hiddenDefaultEffect?.includes(value)),
    ...pick(lighting.appendLightingModeList, customEffect),
  ];
  return inOrder(isSingleColor ? modes.map((mode) => ({ ...mode, isShowColor: false })) : modes);
}

/** What all views share about the current device. */
export const protocolState = {
  // The rows are the record's own: an edit here is stored at once.
  keyList: computed(() => record.value.keyList),
  fnKeyList: computed(() => record.value.fnKeyList ?? []),
  wheelKeys: computed(() => record.value.wheelKeys ?? []),
  defaultFnKeyMatrix: computed(() => factoryFnLayer.value.defaultFnKeyMatrix),
  defaultFnFuncIds: computed(() => factoryFnLayer.value.defaultFnFuncIds),

  allKeyCharsList: computed(() => (isMouse.value ? mouse.allKeyChars : keyboard.allKeyChars)),
  basicList: charsOf(basicChars, mouse.basicChars),
  extendList: charsOf(() => keyboard.extendChars, mouse.extendChars),
  specialList: charsOf(() => keyboard.specialChars, mouse.specialChars),
  funcList: charsOf(() => keyboard.funcChars),
  funcV2List: charsOf(() => keyboard.funcV2Chars),

  lightingList: computed(() => lightingModesOf(config.value?.lightingConfig)),
  lightBoxList: computed(() => {
    const { isShowLightBox, lightBoxList } = config.value?.lightingConfig ?? {};
    return isShowLightBox ? inOrder(pick(lighting.lightBoxModeList, lightBoxList)) : [];
  }),
  sideLightList: computed(() => {
    const { isShowSideLight, sideLightList } = config.value?.lightingConfig ?? {};
    return isShowSideLight ? inOrder(pick(lighting.sideLightModeList, sideLightList)) : [];
  }),
  CUSTOM_LIGHTING_MODE: ref(lighting.CUSTOM_LIGHTING_MODE),

  // What the user is changing; the record follows when the device has taken it.
  ledEffect: ref<LedEffect>(),
  customLedData: ref<KeyColor[]>([]),
  macroList: ref<MacroItem[]>([]),
};

const KEYBOARD_ACTION = 3;

/** What the program calls a key usage: as printed on models with legends of their own. */
export function nameOfUsage(usage: number): string {
  const { keyList, allKeyCharsList } = protocolState;
  const keys = config.value?.keyboardLang ? keyList.value.flat() : allKeyCharsList.value;
  return keys.find(({ keyCode }) => keyCode === usage)?.name ?? '';
}

const textOfMouseValue = (value: number) =>
  protocolState.specialList.value.find((row) => row.page === 'MOUSE' && row.value === value)?.text ?? '';

const toMacroList = (macros: MacroData[]): MacroItem[] =>
  macros.map(({ macroId, name, actions }) => ({
    id: macroId,
    name: name || `M${macroId + 1}`,
    actions: actions.map(({ actionType, keyCode, isPress, delay }) => ({
      name: actionType === KEYBOARD_ACTION ? nameOfUsage(keyCode) : '',
      text: actionType === 1 || actionType === 2 ? textOfMouseValue(keyCode) : '',
      actionType,
      value: keyCode,
      isPress,
      delay,
    })),
  }));

/** Gives keys or buttons that play a macro its present name. */
export function nameMacroKeys(keys: { userKey?: UserKey }[]) {
  for (const { userKey } of keys) {
    if (userKey?.page !== 'MACRO') continue;
    const macro = protocolState.macroList.value.find(({ id }) => id === userKey.value);
    if (macro) userKey.name = macro.name;
  }
}

watch(
  [shownDevice, recordRenewals],
  () => {
    const { ledEffect, customLedData = [], macroDataList = [], keyList, fnKeyList = [] } = record.value;
    protocolState.ledEffect.value = plainCopy(ledEffect);
    protocolState.customLedData.value = plainCopy(customLedData);
    protocolState.macroList.value = toMacroList(macroDataList);
    nameMacroKeys([...keyList, ...fnKeyList].flat());
  },
  { flush: 'sync', immediate: true },
);

const { allKeyCharsList: allKeyChars, ...shared } = protocolState;
const isShowChars = computed(() =>
  [shared.basicList, shared.extendList, shared.specialList].some(({ value }) => value.length > 0),
);

export const useProtocol = () => ({ ...shared, allKeyChars, isShowChars });
