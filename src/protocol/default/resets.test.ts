/*
 * Checks the reset requests byte by byte and the profile switch by the device's answer. Resets are
 * sent without waiting for a reply, so they succeed on a silent keyboard and fail only when
 * sending does.
 */
import { expect, it } from 'vitest';
import { kavri8k } from '~sim/index';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { clearCalibration, clearLedData, factoryReset, resetAll, setProfile } from './resets';

it('a reset names its area, needs no answer, and fails when it can not be sent', async () => {
  quietConsole();
  const { keyboard, device, config } = await openKeyboard();
  keyboard.silent = true;
  expect(await clearCalibration(device, config)).toBe(true);
  // Type 0 falls back to a full reset, which is why area 255 is expected twice.
  expect(await factoryReset(device, config, 0)).toBe(true);
  expect(await resetAll(device, config)).toBe(true);
  expect(keyboard.received().map((report) => Array.from(report.subarray(0, 8)))).toEqual(
    [5, 255, 255].map((area) => [0xaa, 0x0f, area, 0, 0, 0, 0, 0]),
  );
  keyboard.unplug();
  expect(await resetAll(device, config)).toBe(false);
  expect(await clearLedData(device)).toBe(false);
});

it('a profile switch counts only when the device confirms that profile', async () => {
  const { keyboard, device, config } = await openKeyboard(kavri8k({ maxProfile: 2 }));
  expect(await setProfile(device, config, 2)).toBe(true);
  expect(keyboard.firmware.currentProfile).toBe(2);
  // Profile 3 lies beyond the two that this keyboard has, so it is never confirmed.
  expect(await setProfile(device, config, 3)).toBe(false);
});
