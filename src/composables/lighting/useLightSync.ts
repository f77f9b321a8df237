import { shallowRef, watch, type Ref } from 'vue';
import { tryOnScopeDispose } from '@vueuse/core';
import { deviceKeys } from '@/composables/keys/deviceKeys';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { reportSizeOf } from '@/protocol/engine';
import type { KeyColor } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { devices } from '@/store/deviceTable';
import { recordOf } from '@/store/protocolStore';
import { waitMs } from '@/utils/timing';
import { colorsBySlot, type KeyColors } from './keyColors';

/** Between the end of one read and the start of the next. */
const REST = 10;

/** Reads the colours that the keys show while they are wanted, as fast as the device answers. */
export function useLightSync(deviceId: string, config: KeyboardConfig, isWanted: Ref<boolean>) {
  /** Nothing until the first answer; afterwards the last one. */
  const liveColors = shallowRef<KeyColors>();
  const record = recordOf(deviceId);

  async function readWireless(signal: AbortSignal): Promise<KeyColor[]> {
    const slots = deviceKeys.keyList.value.flat().map(({ value }) => value);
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

  async function readOnce(signal: AbortSignal) {
    const colors =
      config.connectType === 'USB'
        ? await sendReport('getAllLightsRGB', deviceId, signal)
        : await readWireless(signal);
    if (!signal.aborted && colors?.length) liveColors.value = colorsBySlot(colors);
  }

  async function read(signal: AbortSignal) {
    await waitMs(REST);
    while (!signal.aborted) {
      await readOnce(signal);
      await waitMs(REST);
    }
  }

  let reading: AbortController | undefined;
  const stop = () => reading?.abort();
  // At once, so that a write doesn't wait behind the read in progress.
  watch(
    isWanted,
    (wanted) => {
      stop();
      if (wanted) void read((reading = new AbortController()).signal);
    },
    { immediate: true, flush: 'sync' },
  );
  tryOnScopeDispose(stop);

  return liveColors;
}
