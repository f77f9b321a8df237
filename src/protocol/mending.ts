import { isLeavingPage } from '@/store/changeQueue';
import { devices } from '@/store/deviceTable';
import { usePersistedRef } from '@/store/persisted';
import { waitMs } from '@/utils/timing';

/**
 * What an opening has to write, since something broke off, before views may show the device. A device that can't take
 * that must open all the same: what it refuses again and again is left out, and once three openings in a row have
 * lost it over such writes, it opens without them.
 */
const PAUSES = [300, 1000];
const MAX_LOSSES = 3;

/** The parts at which the last openings lost the device, one for each, kept over new starts. */
const lossesOf = (deviceId: string) => usePersistedRef<string[]>(`${deviceId}-lost-at`, []);

interface Opening {
  /** What the openings before it were lost at. */
  losses: string[];
  leftOut: Set<string>;
  /** What cost an opening its device comes last, so that everything else is mended in any case. */
  last: string[];
  /** What is forgotten once the views show the device. */
  atEnd: (() => void)[];
}
const openings = new Map<string, Opening>();

/**
 * Prepares an opening of a device, which mends it on its way. Each of its tries runs in what this gives: however often the
 * device goes meanwhile, that is one loss.
 */
export function prepareOpening(deviceId: string) {
  const losses = lossesOf(deviceId).value;
  return async <T>(open: () => Promise<T>): Promise<T> => {
    const last = lossesOf(deviceId).value;
    const opening: Opening = { losses, leftOut: new Set(), last, atEnd: [] };
    openings.set(deviceId, opening);
    try {
      return await open();
    } finally {
      if (openings.get(deviceId) === opening) openings.delete(deviceId);
    }
  };
}

/** The views may open: the next opening that fails is the first one again. */
export function endMending(deviceId: string) {
  for (const end of openings.get(deviceId)?.atEnd ?? []) end();
  lossesOf(deviceId).value = [];
}
export const atEndOfMending = (deviceId: string, end: () => void) => openings.get(deviceId)?.atEnd.push(end);

/** What this opening has left out so far. */
export const leftOutOf = (deviceId: string) => [...(openings.get(deviceId)?.leftOut ?? [])];

export const comesLast = (deviceId: string, part: string) =>
  openings.get(deviceId)?.last.includes(part) === true;

/** All others are mended: nothing is put off any more. */
export function beginLast(deviceId: string) {
  const opening = openings.get(deviceId);
  if (opening) opening.last = [];
}

export const lastAtEnd = <T>(deviceId: string, items: T[], partOf: (item: T) => string) =>
  items.toSorted((a, b) => Number(comesLast(deviceId, partOf(a))) - Number(comesLast(deviceId, partOf(b))));

let stillAnswers = async (_deviceId: string, _device: HIDDevice) => true;
/** Sets how a device is asked whether it is still there: whoever sends to it stands above what is mended. */
export const setAnswerCheck = (check: typeof stillAnswers) => void (stillAnswers = check);

/** Mends one part; false where the device has to do without. Throws when the device is lost over it. */
export async function mend(
  deviceId: string,
  part: string,
  write: () => Promise<boolean | void>,
): Promise<boolean> {
  const opening = openings.get(deviceId);
  const device = devices.get(deviceId)?.device;
  if (!device) throw new Error('The device is away');
  if (lossesOf(deviceId).value.length >= MAX_LOSSES) opening?.leftOut.add(part);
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
    const isThere = device.opened && devices.get(deviceId)?.device === device;
    if (isThere && (await stillAnswers(deviceId, device))) {
      if (pause) await waitMs(pause);
      continue;
    }
    // One that the user closed is still there.
    const isClosed = !device.opened && (await navigator.hid.getDevices()).includes(device);
    if (opening && !isClosed) lossesOf(deviceId).value = [...opening.losses, part];
    throw new Error(`The device was lost at "${part}"`);
  }
  console.error(`The device goes on refusing "${part}", which is left out`);
  opening?.leftOut.add(part);
  return false;
}
