/*
 * Holds one shared lighting state for the whole app: the lists of modes offered for the shown
 * device, and editable refs for its effect and custom colours. The lists are computed from the
 * model's lighting config, while the refs are filled again from the device record whenever the
 * device changes or its record is renewed.
 */
import { createGlobalState } from '@vueuse/core';
import { computed, ref, watch } from 'vue';
import type { KeyboardConfig } from '@/config/deviceConfig';
import * as lighting from '@/protocol/default/lightingModes';
import type { LightingMode } from '@/protocol/default/lightingModes';
import type { KeyColor, LedEffect } from '@/records/deviceRecord';
import { shownDevice } from '@/store/heldDevice';
import { recordRenewals } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';

/**
 * Sorts a copy, so the imported lists keep their order. A mode without a sort number counts as 0,
 * and equal numbers keep their relative order.
 */
const inOrder = (modes: LightingMode[]) => modes.toSorted((a, b) => (a.sort ?? 0) - (b.sort ?? 0));
/**
 * Without values the result is empty; otherwise the order of modes counts, not that of values.
 */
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
  // Each mode is copied before its colour setting is turned off, because the mode objects are
  // shared with the protocol's lists.
  return inOrder(isSingleColor ? modes.map((mode) => ({ ...mode, isShowColor: false })) : modes);
}

/** The lighting modes that the current device's model allows, and the light that the user is changing. */
export const useDeviceLights = createGlobalState(() => {
  const config = computed(() => shownDevice.value.keyboardConfig?.lightingConfig ?? {});
  // The record follows when the device has taken them.
  const ledEffect = ref<LedEffect>();
  const customLedData = ref<KeyColor[]>([]);

  // Runs synchronously, so no reader sees the previous device's light after a switch. Each run
  // replaces both refs, including edits that the record does not hold yet.
  watch(
    [() => shownDevice.value.deviceId, recordRenewals],
    () => {
      const record = shownDevice.value.record.value;
      ledEffect.value = plainCopy(record.ledEffect);
      customLedData.value = plainCopy(record.customLedData ?? []);
    },
    { flush: 'sync', immediate: true },
  );

  return {
    lightingList: computed(() => lightingModesOf(config.value)),
    lightBoxList: computed(() => {
      // The flag decides alone: without it the list is empty, even if the model names modes.
      const { isShowLightBox, lightBoxList } = config.value;
      return isShowLightBox ? inOrder(pick(lighting.lightBoxModeList, lightBoxList)) : [];
    }),
    sideLightList: computed(() => {
      const { isShowSideLight, sideLightList } = config.value;
      return isShowSideLight ? inOrder(pick(lighting.sideLightModeList, sideLightList)) : [];
    }),
    CUSTOM_LIGHTING_MODE: ref(lighting.CUSTOM_LIGHTING_MODE),
    ledEffect,
    customLedData,
  };
});
