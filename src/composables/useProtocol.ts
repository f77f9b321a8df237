import { computed } from 'vue';
import type { KeyboardConfig } from '@/config/deviceConfig';
import * as keyboardCharacters from '@/config/protocols/default/characters';
import * as lightingModes from '@/config/protocols/default/lightingModes';
import type { LightingMode } from '@/config/protocols/default/lightingModes';
import * as mouseCharacters from '@/config/protocols/mouse/characters';
import type { DeviceInitData, MacroData, UserKey } from '@/config/protocols/records';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';
import { protocolState as state, type MacroItem } from '@/store/protocolState';
import { useProtocolStore } from '@/store/protocolStore';

/** The parts of a complete read that the shared state takes over; a profile has them too. */
export type SharedDeviceData = Partial<Pick<DeviceInitData, 'ledEffect' | 'customLedData' | 'macroDataList'>>;

const isMouse = (protocol?: string) => protocol === 'mouse' || currentDevice.value?.deviceType === 'mouse';
const keyboardConfig = () => currentDevice.value?.keyboardConfig;

/** Points the shared lists at the current device's record and at what its model offers. */
function showCurrentDevice(protocol?: string) {
  state.lastInitializedDeviceId.value = currentDeviceId.value;
  if (isMouse(protocol)) return showMouseCharacters();
  const { deviceStorage, tempData } = useProtocolStore();
  state.keyList.value = deviceStorage.keyList;
  state.fnKeyList.value = deviceStorage.fnKeyList ?? [];
  state.wheelKeys.value = deviceStorage.wheelKeys ?? [];
  state.defaultFnKeyMatrix.value = tempData.defaultFnKeyMatrix;
  state.defaultFnFuncIds.value = tempData.defaultFnFuncIds;
  showKeyboardCharacters();
  showLightingModes(keyboardConfig()?.lightingConfig);
}

function showMouseCharacters() {
  state.allKeyCharsList.value = mouseCharacters.allKeyChars;
  state.basicList.value = mouseCharacters.basicChars;
  state.extendList.value = mouseCharacters.extendChars;
  state.specialList.value = mouseCharacters.specialChars;
  state.funcList.value = [];
  state.funcV2List.value = [];
}

function showKeyboardCharacters() {
  const { allKeyChars, basicChars, extendChars, specialChars, funcChars, funcV2Chars, jaExtendChars } =
    keyboardCharacters;
  const isJapanese = ['jaText', 'jaTextBr'].includes(keyboardConfig()?.keyboardLang ?? '');
  state.allKeyCharsList.value = allKeyChars;
  state.basicList.value = isJapanese ? [...basicChars, ...jaExtendChars] : basicChars;
  state.extendList.value = extendChars;
  state.specialList.value = specialChars;
  state.funcList.value = funcChars;
  state.funcV2List.value = funcV2Chars;
}

const inOrder = (modes: LightingMode[]) => modes.toSorted((a, b) => (a.sort ?? 0) - (b.sort ?? 0));
const pick = (modes: LightingMode[], values: number[] = []) =>
  modes.filter(({ value }) => values.includes(value));

function showLightingModes(config: KeyboardConfig['lightingConfig'] = {}) {
  const modes = [
    ...lightingModes.defalutLightingModeList.filter(
      ({ value }) => !config.hiddenDefaultEffect?.includes(value),
    ),
    ...pick(lightingModes.appendLightingModeList, config.customEffect),
  ];
  state.lightingList.value = inOrder(
    config.isSingleColor ? modes.map((mode) => ({ ...mode, isShowColor: false })) : modes,
  );
  state.CUSTOM_LIGHTING_MODE.value = lightingModes.CUSTOM_LIGHTING_MODE;
  state.lightBoxList.value = config.isShowLightBox
    ? inOrder(pick(lightingModes.lightBoxModeList, config.lightBoxList))
    : [];
  state.sideLightList.value = config.isShowSideLight
    ? inOrder(pick(lightingModes.sideLightModeList, config.sideLightList))
    : [];
}

const KEYBOARD_ACTION = 3;

/** What the program calls a key usage: as printed on models with legends of their own. */
export function nameOfUsage(usage: number): string {
  const keys = keyboardConfig()?.keyboardLang ? state.keyList.value.flat() : state.allKeyCharsList.value;
  return keys.find(({ keyCode }) => keyCode === usage)?.name ?? '';
}

const textOfMouseValue = (value: number) =>
  state.specialList.value.find((row) => row.page === 'MOUSE' && row.value === value)?.text ?? '';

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
    const macro = state.macroList.value.find(({ id }) => id === userKey.value);
    if (macro) userKey.name = macro.name;
  }
}

function takeData({ ledEffect, customLedData, macroDataList }: SharedDeviceData, protocol?: string) {
  const isKeyboard = !isMouse(protocol);
  if (isKeyboard && ledEffect) state.ledEffect.value = ledEffect;
  if (isKeyboard && customLedData) state.customLedData.value = customLedData;
  if (!macroDataList) return;
  state.macroList.value = toMacroList(macroDataList);
  if (isKeyboard) [state.keyList, state.fnKeyList].forEach((rows) => nameMacroKeys(rows.value.flat()));
}

/** Fills the shared state for the current device from `data`. */
async function initProtocol(protocol: string | undefined, data: SharedDeviceData) {
  showCurrentDevice(protocol);
  takeData(data, protocol);
}

/** Fills the shared state after a complete read of the current device. */
function setProtocolDataFromDeviceInit(data: SharedDeviceData) {
  showCurrentDevice();
  takeData(data);
}

const { allKeyCharsList: allKeyChars, ...shared } = state;
const isShowChars = computed(() =>
  [state.basicList, state.extendList, state.specialList].some(({ value }) => value.length > 0),
);

/** What every view shares about the current device; the first call after a device change loads it. */
export function useProtocol() {
  if (currentDeviceId.value && currentDeviceId.value !== state.lastInitializedDeviceId.value) {
    showCurrentDevice();
  }
  return { ...shared, allKeyChars, isShowChars, initProtocol, setProtocolDataFromDeviceInit };
}
