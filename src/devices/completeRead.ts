import { toRaw } from 'vue';
import { useProtocol, type SharedDeviceData } from '@/composables/useProtocol';
import type { DeviceInfo } from '@/config/protocols/records';
import { sendReport } from '@/config/protocols/sendReport';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';

/** The HID objects of the devices that were read; a device that is plugged in again has a new one. */
const readDevices = new WeakSet<HIDDevice>();

/** Whether the views may open: on an unread device they would write back what some earlier run had stored. */
export const isCurrentDeviceRead = () =>
  currentDevice.value !== undefined && readDevices.has(toRaw(currentDevice.value.device));

/** Shows what a complete read of a device returned, unless another device became current meanwhile. */
export async function showCompleteRead(deviceId: string, data: SharedDeviceData) {
  if (currentDeviceId.value !== deviceId) return;
  const { initProtocol, setProtocolDataFromDeviceInit } = useProtocol();
  const entry = currentDevice.value;
  if (entry) readDevices.add(toRaw(entry.device));
  if (entry?.deviceType === 'mouse') await initProtocol(entry.mouseConfig?.protocol ?? 'mouse', data);
  else setProtocolDataFromDeviceInit(data);
}

export const readCompletely = (deviceId: string) => sendReport('deviceInit', deviceId);

const CORRUPTED = 1;

/** Whether the device says that its firmware has to be installed anew before it can be used. */
export const hasCorruptedFirmware = ({ deviceInfo }: { deviceInfo: Partial<DeviceInfo> }) =>
  deviceInfo.firmwareStatus === CORRUPTED;
