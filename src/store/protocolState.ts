/*
 * Holds the state of the current device as one set of refs made at import, so every importer
 * shares the same values. The plain refs are deep: an edit inside a row or a macro step notifies
 * its watchers. The shallow ones notify only when a whole new list is assigned, so an element
 * pushed into them goes unnoticed.
 */
import { shallowRef, ref, type Ref } from 'vue';
import type { KeyRows, WheelKey } from '@/config/deviceConfig';
import type { LightingMode } from '@/config/protocols/default/lightingModes';
import type { KeyChar, KeyColor, LedEffect, PhysicalKey, RawKeyAction } from '@/config/protocols/records';
import type { TextKey } from '@/locales/textKey';

export interface MacroStep {
  name: string;
  /**
   * Either a key of the locale texts or empty; handle the empty case before translating.
   */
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

/**
 * What all views share about the current device. The layout rows are the persisted record's own rows:
 * an edit here is stored at once.
 */
export const protocolState = {
  keyList: ref([]) as Ref<KeyRows>,
  fnKeyList: ref([]) as Ref<KeyRows>,
  wheelKeys: ref([]) as Ref<WheelKey[]>,
  basicList: shallowRef<KeyChar[]>([]),
  extendList: shallowRef<KeyChar[]>([]),
  specialList: shallowRef<KeyChar[]>([]),
  funcList: shallowRef<KeyChar[]>([]),
  funcV2List: shallowRef<KeyChar[]>([]),
  allKeyCharsList: shallowRef<PhysicalKey[]>([]),
  defaultFnKeyMatrix: shallowRef<RawKeyAction[]>([]),
  defaultFnFuncIds: shallowRef<number[]>([]),
  lightingList: shallowRef<LightingMode[]>([]),
  lightBoxList: shallowRef<LightingMode[]>([]),
  sideLightList: shallowRef<LightingMode[]>([]),
  CUSTOM_LIGHTING_MODE: ref(128),
  ledEffect: ref<LedEffect>(),
  customLedData: ref<KeyColor[]>([]),
  macroList: ref<MacroItem[]>([]),
  lastInitializedDeviceId: ref(''),
};
