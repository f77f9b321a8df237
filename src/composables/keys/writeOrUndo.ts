import { isInUse } from '@/devices/inUse';
import type { Command } from '@/protocol/operations';
import { sendStep } from '@/protocol/sendReport';
import { keepUnwritten } from '@/protocol/unwritten';
import { devices } from '@/store/deviceTable';

export const hidOf = (deviceId: string) => devices.get(deviceId)?.device;

/**
 * Writes back what a device held before a change that broke off, each part only once the one before it is back. What a
 * lost device can't take follows when it is opened again; one that came back meanwhile is another object.
 */
export async function putBack(deviceId: string, device: HIDDevice | undefined, before: Command[]) {
  let isTaken = true;
  for (const [name, ...args] of before) {
    isTaken &&= hidOf(deviceId) === device && (await sendStep(name, deviceId, ...args));
    if (!isTaken && !isInUse(device)) keepUnwritten(deviceId, name, args);
  }
}

/** Writes parts that belong together. Where one fails, the device gets back what it held before. */
export async function writeOrUndo(deviceId: string, commands: Command[], before: Command[]) {
  const device = hidOf(deviceId);
  for (const [name, ...args] of commands) {
    if (await sendStep(name, deviceId, ...args)) continue;
    await putBack(deviceId, device, before);
    return false;
  }
  return true;
}
