/*
 * Joins keys, lights and macros into one object, built on the first call and handed to later
 * callers, so that an edit in one view shows in the others.
 */
import { createGlobalState } from '@vueuse/core';
import { computed } from 'vue';
import { deviceKeys } from './keys/deviceKeys';
import { useDeviceLights } from './lighting/deviceLights';
import { useDeviceMacros } from './macros/deviceMacros';

/** What all views share about the current device. */
export const useProtocol = createGlobalState(() => {
  // Picked out for `isShowChars`, which is true as soon as one of the three has entries.
  const { basicList, extendList, specialList } = deviceKeys;
  return {
    ...deviceKeys,
    ...useDeviceLights(),
    macroList: useDeviceMacros().macroList,
    isShowChars: computed(() => [basicList, extendList, specialList].some(({ value }) => value.length > 0)),
  };
});
