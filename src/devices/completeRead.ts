import { useProtocol } from '@/composables/useProtocol';
import type { DeviceInitData } from '@/config/protocols/records';
import { sendReport } from '@/config/protocols/sendReport';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';

/** Shows what a complete read of a device returned, unless another device became current meanwhile. */
export async function showCompleteRead(deviceId: string, data: DeviceInitData) {
  if (currentDeviceId.value !== deviceId) return;
  const { initProtocol, setProtocolDataFromDeviceInit } = useProtocol();
  const entry = currentDevice.value;
  if (entry?.deviceType === 'mouse') await initProtocol(entry.mouseConfig?.protocol ?? 'mouse', data);
  else setProtocolDataFromDeviceInit(data);
}

export const readCompletely = (deviceId: string) => sendReport<DeviceInitData>('deviceInit', deviceId);

const CORRUPTED = 1;

/** Whether the device says that its firmware has to be installed anew before it can be used. */
export const hasCorruptedFirmware = ({ deviceInfo }: DeviceInitData) =>
  deviceInfo.firmwareStatus === CORRUPTED;
