import * as simulator from '~sim/index';
import { closePulled } from '@/devices/inUse';

/** Plugs devices in for a test that skips the program's start, from which on a pulled device is closed. */
export const plugIn: typeof simulator.plugIn = (...devices) => {
  const plugged = simulator.plugIn(...devices);
  plugged.hid.addEventListener('disconnect', ({ device }) => closePulled(device));
  return plugged;
};
