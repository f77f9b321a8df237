/**
 * Simulated devices behind WebHID's own surface, for tests and for a page without a keyboard.
 *
 *     const { hid, keyboard } = plugIn(kavri8k());      // also installs it as navigator.hid
 *     const device = keyboard.vendor;                   // the HIDDevice that the program talks to
 *     await device.open();
 *     ...
 *     keyboard.slot(33);                                // [2, 0, 20, 0]: what the key does now
 *     keyboard.memory.ledEffect;                        // any memory area, readable and writable
 *     keyboard.received(0x23);                          // the reports of one command, as sent
 *     await keyboard.press(49, 150);                    // the A key 1.5 mm down and up again
 *     keyboard.animation('dotMatrix', 5 * 63);          // what was uploaded; `firmware` has `screen` (the live
 *                                                       // frame), `wallpapers`, `clocks`, `shownColour`
 *
 * Trouble: `loseAnswers`, `delayAnswers`, `failSends` (each for a command, a count, after some that pass),
 * `silent`, `unplug`, `plug`, `replug`, `heal`; `latency` in milliseconds, 0 unless set.
 * `kavri8k({ frameVersion: 1, maxProfile: 4, corrupted: true })` changes what the device says of itself.
 * Time runs on ordinary timers, so fake timers work.
 */
import type { SimulatedDevice } from './device';
import { SimulatedHid } from './hid';

export * from './device';
export * from './hid';
export * from './models';

export function install(hid: SimulatedHid) {
  Object.defineProperty(navigator, 'hid', { value: hid, configurable: true });
}

/** Plugs devices into a fresh `navigator.hid`; `keyboard` is the first of them. */
export function plugIn<D extends SimulatedDevice>(keyboard: D, ...others: SimulatedDevice[]) {
  const hid = new SimulatedHid();
  install(hid);
  for (const device of [keyboard, ...others]) device.plug(hid);
  return { hid, keyboard };
}
