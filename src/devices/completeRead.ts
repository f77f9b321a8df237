import type { DeviceInfo } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';
import { recordRenewals } from '@/store/protocolStore';
import { isInUse, takeIntoUse } from './inUse';

/** Whether the views may open: on an unread device they would write back what some earlier run had stored. */
export const isCurrentDeviceRead = () => isInUse(currentDevice.value?.device);

/** Has the views show what a complete read of a device brought into its record. */
export function showCompleteRead(deviceId: string) {
  if (currentDeviceId.value !== deviceId) return;
  if (currentDevice.value) takeIntoUse(currentDevice.value.device);
  recordRenewals.value++;
}

export const readCompletely = (deviceId: string) => sendReport('deviceInit', deviceId);

const CORRUPTED = 1;

/** Whether the device says that its firmware has to be installed anew before it can be used. */
export const hasCorruptedFirmware = ({ deviceInfo }: { deviceInfo: Partial<DeviceInfo> }) =>
  deviceInfo.firmwareStatus === CORRUPTED;
