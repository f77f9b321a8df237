import { devices } from '@/store/deviceTable';
import { isInUse } from './inUse';

/**
 * Runs work on a device that may fail with false, and tells the user so, unless the device was lost meanwhile: that is
 * told already. Its steps are written with `sendStep`, which tells nothing.
 */
export async function orTell(deviceId: string, work: () => Promise<boolean>, tell: () => void) {
  const device = devices.get(deviceId)?.device;
  const isDone = await work();
  if (!isDone && isInUse(device)) tell();
  return isDone;
}
