import { computed } from 'vue';
import * as keyboard from '@/protocol/default/characters';
import * as mouse from '@/protocol/mouse/characters';
import type { KeyChar } from '@/records/deviceRecord';
import { shownDevice } from '@/store/heldDevice';
import { useProtocolStore } from '@/store/protocolStore';

const record = computed(() => shownDevice.value.record.value);
const keyboardLang = computed(() => shownDevice.value.keyboardConfig?.keyboardLang);
const isMouse = computed(() => shownDevice.value.mouseConfig !== undefined);
const factoryFnLayer = computed(() => useProtocolStore().tempDataOf(shownDevice.value.deviceId));

const basicChars = () =>
  keyboard.hasJapaneseKeys(keyboardLang.value)
    ? [...keyboard.basicChars, ...keyboard.jaExtendChars]
    : keyboard.basicChars;
const charsOf = (ofKeyboard: () => KeyChar[], ofMouse: KeyChar[] = []) =>
  computed(() => (isMouse.value ? ofMouse : ofKeyboard()));

/** The current device's keys, and what they can do. */
export const deviceKeys = {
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
};

/** What the program calls a key usage: as printed on models with legends of their own. */
export function nameOfUsage(usage: number): string {
  const keys = keyboardLang.value ? deviceKeys.keyList.value.flat() : deviceKeys.allKeyCharsList.value;
  return keys.find(({ keyCode }) => keyCode === usage)?.name ?? '';
}
