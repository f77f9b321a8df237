import { isLeavingPage } from '@/store/changeQueue';
import { devices } from '@/store/deviceTable';
import { usePersistedRef } from '@/store/persisted';
import { waitMs } from '@/utils/timing';
import { protocolOf, sendReportFromDevice } from './sendReport';

/**
 * What an opening has to write, since something broke off, before views may show the device. A device that can't take
 * that must open all the same: what it refuses again and again is left out, and once two openings in a row have lost
 * it over such writes, the third one does without them.
 */
const PAUSES = [300, 1000];
const MAX_LOSSES = 2;

/** The parts at which the last openings lost the device, kept over new starts. */
const lossesOf = (deviceId: string) => usePersistedRef<string[]>(`${deviceId}-lost-at`, []);

interface Opening {
  leftOut: Set<string>;
  /** The part that cost the last opening its device comes last, so that the others are mended in any case. */
  last?: string;
  /** What is forgotten once the views show the device. */
  atEnd: (() => void)[];
}
const openings = new Map<string, Opening>();

/** Runs the opening of a device, which mends it on its way. */
export async function whileOpening<T>(deviceId: string, open: () => Promise<T>): Promise<T> {
  const [last, ...further] = lossesOf(deviceId).value;
  const opening: Opening = { leftOut: new Set(), last: further.length ? undefined : last, atEnd: [] };
  openings.set(deviceId, opening);
  try {
    return await open();
  } finally {
    if (openings.get(deviceId) === opening) openings.delete(deviceId);
  }
}

/** The views may open: the next opening that fails is the first one again. */
export function endMending(deviceId: string) {
  for (const end of openings.get(deviceId)?.atEnd ?? []) end();
  lossesOf(deviceId).value = [];
}
export const atEndOfMending = (deviceId: string, end: () => void) => openings.get(deviceId)?.atEnd.push(end);

/** What this opening has left out so far. */
export const leftOutOf = (deviceId: string) => [...(openings.get(deviceId)?.leftOut ?? [])];

export const comesLast = (deviceId: string, part: string) => openings.get(deviceId)?.last === part;

/** All others are mended: nothing is put off any more. */
export const beginLast = (deviceId: string) => void delete openings.get(deviceId)?.last;

export const lastAtEnd = <T>(deviceId: string, items: T[], partOf: (item: T) => string) =>
  items.toSorted((a, b) => Number(comesLast(deviceId, partOf(a))) - Number(comesLast(deviceId, partOf(b))));

async function stillAnswers(deviceId: string, device: HIDDevice) {
  const entry = devices.get(deviceId);
  if (!device.opened || entry?.device !== device) return false;
  return (await sendReportFromDevice('getDeviceInfo', device, protocolOf(entry), false)) !== null;
}

/** Mends one part; false where the device has to do without. Throws when the device is lost over it. */
export async function mend(
  deviceId: string,
  part: string,
  write: () => Promise<boolean | void>,
): Promise<boolean> {
  const opening = openings.get(deviceId);
  const losses = lossesOf(deviceId).value;
  const device = devices.get(deviceId)?.device;
  if (!device) throw new Error('The device is away');
  if (losses.length >= MAX_LOSSES) opening?.leftOut.add(part);
  if (opening?.leftOut.has(part)) return false;
  // It may refuse something for a moment only, but nobody waits for that again and again.
  const pauses = opening?.leftOut.size ? [] : PAUSES;
  for (const pause of [...pauses, undefined]) {
    let isMended = false;
    try {
      isMended = (await write()) !== false;
    } catch (error) {
      console.error(`Mending "${part}" failed`, error);
    }
    if (isLeavingPage()) throw new Error('The next page goes on with it');
    if (isMended) return true;
    if (await stillAnswers(deviceId, device)) {
      if (pause) await waitMs(pause);
      continue;
    }
    // One that the user closed is still there.
    const isClosed = !device.opened && (await navigator.hid.getDevices()).includes(device);
    if (opening && !isClosed) losses.push(part);
    throw new Error(`The device was lost at "${part}"`);
  }
  console.error(`The device goes on refusing "${part}", which is left out`);
  opening?.leftOut.add(part);
  return false;
}
