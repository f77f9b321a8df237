/*
 * Prepares what tests around a keyboard share: the device table, the current id and a silent
 * console. The keyboard comes back from both sides, as the simulated device and as the program's
 * config and record for the same id.
 */
import { vi } from 'vitest';
import { kavri8k, type SimulatedKeyboard } from '~sim/index';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { keyboardConfig as config8k } from '@/config/keyboards/kavri/14502-10059-KAVRI 8K';
import { takeIntoUse } from '@/devices/inUse';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { plugIn } from './plugIn';

/** Plugs a simulated keyboard in, opens it and makes it the current device. */
export async function openKeyboard(
  keyboard: SimulatedKeyboard = kavri8k(),
  changes: Partial<KeyboardConfig> = {},
  deviceId = 'keyboard',
) {
  plugIn(keyboard);
  const device: HIDDevice = keyboard.vendor;
  await device.open();
  // Changes replace whole top-level entries; nested ones are not merged.
  const config = { ...plainCopy(config8k), ...changes };
  devices.set(deviceId, {
    device,
    isConnected: true,
    deviceType: 'keyboard',
    keyboardConfig: config,
    mouseConfig: null,
  });
  // The id is set after its entry, so whoever follows it finds the device.
  currentDeviceId.value = deviceId;
  takeIntoUse(device);
  return { keyboard, device, config, deviceId, record: useProtocolStore().recordOf(deviceId) };
}

/** Silences and watches the console of a test that provokes failures. */
export const quietConsole = () => ({
  warn: vi.spyOn(console, 'warn').mockImplementation(() => {}),
  error: vi.spyOn(console, 'error').mockImplementation(() => {}),
});
