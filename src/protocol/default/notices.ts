import { ANSWER_MARK } from '../frames';
import type { ListenerHandle } from '@/records/deviceRecord';
import { CMD } from './commands';

/** Calls back for every input report that begins with `start`, until the listener is removed. */
export function watchReports(
  device: HIDDevice,
  kind: string,
  start: readonly number[],
  callback: (report: Uint8Array) => unknown,
  minLength = start.length,
): ListenerHandle {
  const listen = ({ data }: HIDInputReportEvent) => {
    const report = new Uint8Array(data.buffer, data.byteOffset, data.byteLength);
    if (report.length < minLength || start.some((byte, place) => report[place] !== byte)) return;
    try {
      callback(report);
    } catch (error) {
      console.error(`The listener for "${kind}" failed`, error);
    }
  };
  try {
    device.addEventListener('inputreport', listen);
  } catch (error) {
    console.error(`The device can't be watched for "${kind}"`, error);
    return { success: false };
  }
  return { success: true, removeListener: () => device.removeEventListener('inputreport', listen) };
}

const noticeListener =
  (kind: string, start: readonly number[]) =>
  (device: HIDDevice, _config: unknown, callback: () => unknown) =>
    watchReports(device, kind, start, () => callback());

/** Watches for the receiver losing its keyboard. */
export const start24GDisconnectListener = noticeListener('link loss', [
  ANSWER_MARK,
  CMD.GET_24G_DISCONNECT_NOTIFY,
  4,
]);

/** Watches for a reset made on the keyboard itself. */
export const startResetListener = noticeListener('reset', [ANSWER_MARK, CMD.GET_24G_DISCONNECT_NOTIFY, 5]);

/** Watches for a wireless keyboard falling asleep. */
export const start24GSleepListener = noticeListener('sleep', [ANSWER_MARK, CMD.GET_24G_DISCONNECT_NOTIFY, 6]);

const watchWake = noticeListener('wake', [0xa6, 0xff, 1]);
/** Watches for a wireless keyboard waking up. */
export const start24GWakeListener = async (...args: Parameters<typeof watchWake>) => watchWake(...args);

/** Watches for reports of one state of the device, which the callback receives whole. */
export function startDeviceStateListener(
  device: HIDDevice,
  _config: unknown,
  type: number,
  callback: (report: Uint8Array) => unknown,
): ListenerHandle {
  if (typeof type !== 'number' || !(type >= 0)) {
    console.error(`"${type}" is no device state`);
    return { success: false };
  }
  return watchReports(device, 'device state', [ANSWER_MARK, CMD.GET_DEVICE_NOTIFY, type], callback, 4);
}
