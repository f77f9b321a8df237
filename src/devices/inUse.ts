import { toRaw } from 'vue';
import { deviceIdOf } from '@/store/deviceTable';
import { shell } from './shell';
import { updatedDeviceId } from './state';

/** The HID objects whose views may be open: read completely, and not lost since. */
const inUse = new WeakSet<HIDDevice>();

export const isInUse = (device: HIDDevice | undefined) => device !== undefined && inUse.has(toRaw(device));
let openings = 0;
export function takeIntoUse(device: HIDDevice) {
  inUse.add(toRaw(device));
  openings++;
  isLossTold = false;
}

let isLossTold = false;
/** Whether the user stayed on the page of a lost device, to save something: what needs the device fails from now on. */
export const isWithoutDevice = () => isLossTold;
function tellLoss(isTold: boolean) {
  isLossTold = true;
  shell.deviceLost(isTold);
}

/** A device that restarts comes back as another object: its user is still there. */
export function passOnUse(from: HIDDevice | undefined, to: HIDDevice) {
  if (from && inUse.delete(toRaw(from))) inUse.add(toRaw(to));
}

/** The browser leaves a pulled device open, and what is sent to it then neither goes out nor fails. */
export function closePulled(device: HIDDevice) {
  device.close().catch((error: unknown) => console.error(`"${device.productName}" can't be closed`, error));
}

/** An unplug and a lost radio link come with other events, which settle first. */
export const LOSS_DELAY = 1500;

/**
 * Tells the user that a device is lost: once, however many signs of it there are, and only where it was in use.
 * It has to be read again before its views open.
 */
export function reportLoss(device: HIDDevice, delay = 0) {
  if (!inUse.delete(toRaw(device))) return;
  const isTold = deviceIdOf(device) === updatedDeviceId.value;
  if (!delay) return tellLoss(isTold);
  // Who has opened a device again by then isn't sent away from it. That another one became current by itself is no
  // reason to stay: the views still show the lost one.
  const before = openings;
  setTimeout(() => openings > before || tellLoss(isTold), delay);
}
