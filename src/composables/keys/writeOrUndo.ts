import { isInUse } from '@/devices/inUse';
import type { Command } from '@/protocol/operations';
import { sendStep } from '@/protocol/sendReport';
import { keepUnwritten } from '@/protocol/unwritten';
import { devices } from '@/store/deviceTable';

export const hidOf = (deviceId: string) => devices.get(deviceId)?.device;

/**
 * Writes back, in this order, what a device held before a change that broke off. One that stays in use and refuses a
 * part still holds it. A lost one gets the rest when it is opened again; if it came back meanwhile, it is another object.
 */
export async function putBack(deviceId: string, device: HIDDevice | undefined, before: Command[]) {
  let isLost = false;
  for (const [name, ...args] of before) {
    isLost ||= hidOf(deviceId) !== device;
    if (!isLost && (await sendStep(name, deviceId, ...args))) continue;
    isLost ||= !isInUse(device);
    if (isLost) keepUnwritten(deviceId, name, args);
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
