import { tryOnScopeDispose } from '@vueuse/core';
import { ref, shallowRef } from 'vue';
import type { KeyboardConfig, KeyRows } from '@/config/deviceConfig';
import { reportSizeOf } from '@/config/protocols/engine';
import type { KeyColor } from '@/config/protocols/records';
import { sendReport } from '@/config/protocols/sendReport';
import { devices } from '@/store/deviceTable';
import { protocolState } from '@/store/protocolState';
import { useProtocolStore } from '@/store/protocolStore';
import { waitMs } from '@/utils/timing';
import { litKey } from './litKey';

/** Between the end of one read and the start of the next. */
const REST = 10;

export const toCssColor = ({ red, green, blue }: KeyColor) => `rgb(${red}, ${green}, ${blue})`;

/** The layout with nothing on its keys but their colours. */
function toLitRows(colors: KeyColor[], unlitKeys: Set<number>): KeyRows {
  const cssColors = new Map(colors.map((color) => [color.ledId, toCssColor(color)]));
  return protocolState.keyList.value.map((row) =>
    row.map((key) =>
      litKey(key, unlitKeys.has(key.value) ? undefined : (cssColors.get(key.value) ?? '#000')),
    ),
  );
}

/** Reads the colours that the keys show, again and again, as fast as the device answers. */
export function useLightSync(deviceId: string, config: KeyboardConfig, unlitKeys: Set<number>) {
  /** The keys in their colours; empty until the first answer. */
  const litKeyList = shallowRef<KeyRows>([]);
  const isReading = ref(false);
  let controller: AbortController | undefined;
  let isClosed = false;

  const record = useProtocolStore().recordOf(deviceId);

  async function readWireless(signal: AbortSignal): Promise<KeyColor[]> {
    const slots = protocolState.keyList.value.flat().map(({ value }) => value);
    const device = devices.get(deviceId)?.device;
    const { deviceInfo } = record.value;
    const isNamed = device && reportSizeOf(device, 64) === 64 && deviceInfo.lightingVersion === 1;
    const answer = isNamed
      ? await sendReport('getAllLightsRGB24G64Byte', deviceId, slots, signal)
      : await sendReport('getAllLightsRGB24G', deviceId, slots.length, signal);
    if (!answer || signal.aborted) return [];
    deviceInfo.batteryLevel = answer.battery;
    return isNamed
      ? answer.allLightsRgb
      : answer.allLightsRgb.map((color, index) => ({ ...color, ledId: slots[index] }));
  }

  async function readAllLightsOnce(signal: AbortSignal) {
    const colors =
      config.connectType === 'USB'
        ? await sendReport('getAllLightsRGB', deviceId, signal)
        : await readWireless(signal);
    if (!signal.aborted && colors?.length) litKeyList.value = toLitRows(colors, unlitKeys);
  }

  function stopLightSync() {
    controller?.abort();
    controller = undefined;
    isReading.value = false;
  }

  async function startLightSync() {
    if (isClosed || !config.lightingConfig?.isEnableLightSync) return;
    stopLightSync();
    const { signal } = (controller = new AbortController());
    isReading.value = true;
    await waitMs(REST);
    while (!signal.aborted) {
      await readAllLightsOnce(signal);
      await waitMs(REST);
    }
  }

  tryOnScopeDispose(() => {
    isClosed = true;
    stopLightSync();
  });

  return { litKeyList, isReading, startLightSync, stopLightSync };
}
