import { reactive, watch } from 'vue';
import { hasCorruptedFirmware } from '@/devices/completeRead';
import { isInUse } from '@/devices/inUse';
import { sendReportFromDevice } from '@/protocol/sendReport';
import { devices, type DeviceEntry } from '@/store/deviceTable';

/** The ids of the keyboards that wait for firmware, as after a cut-off update; they tell it only when asked. */
export function useCorruptedDevices() {
  const corrupted = reactive(new Set<string>());

  async function ask(deviceId: string, { device, keyboardConfig }: DeviceEntry) {
    if (keyboardConfig?.connectType !== 'USB' || !device.opened || isInUse(device)) return;
    const deviceInfo = await sendReportFromDevice('getDeviceInfo', device, 'default', false);
    if (!deviceInfo) return;
    if (hasCorruptedFirmware({ deviceInfo })) corrupted.add(deviceId);
    else corrupted.delete(deviceId);
  }

  watch(
    () => [...devices.values()].map(({ device }) => device),
    () => devices.forEach((entry, deviceId) => void ask(deviceId, entry)),
    { immediate: true },
  );
  return corrupted;
}
