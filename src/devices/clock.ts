import type { KeyboardConfig } from '@/config/deviceConfig';
import type { DeviceInfo } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';

const NO_SCREEN = 255;

/** Sets one screen of a device to the computer's time. */
export const setClock = (operation: 'setLedDateTime' | 'setTftDateTime', deviceId: string) => {
  const now = new Date();
  // Swedes write "2025-03-09 14:05:30".
  return sendReport(operation, deviceId, now.toLocaleString('sv-SE'), now.getDay());
};

/** Sets the clocks of the device's screens to the computer's time. */
export async function syncDeviceClock(
  deviceId: string,
  { ledConfig, tftConfig }: KeyboardConfig,
  info: Partial<DeviceInfo>,
) {
  if (ledConfig?.isShowTimeCalibration) await setClock('setLedDateTime', deviceId);
  if (tftConfig && !tftConfig.hideScreenTimeCalibration && info.tftDirection !== NO_SCREEN) {
    await setClock('setTftDateTime', deviceId);
  }
}
