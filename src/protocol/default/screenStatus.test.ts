/*
 * Sets the screen clocks and figures on a simulated keyboard and checks the bytes that land in its
 * temporary memory. Bad values must give false before anything is sent, which the report counts at
 * the end of each test prove.
 */
import { expect, it } from 'vitest';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { setLedDateTime, setTftDateTime, setTftScreenInfo } from './screenStatus';

it.each([
  ['dot-matrix', setLedDateTime, 0x3a],
  ['TFT', setTftDateTime, 0x5a],
])('the clock of the %s screen is set', async (_, setClock, screen) => {
  quietConsole();
  const { keyboard, device } = await openKeyboard();
  expect(await setClock(device, null, '2025-03-09 14:05:30', 0)).toBe(true);
  // The year goes as 2025 % 100 = 25 and the month counts from 1.
  const clock = [screen, 1, 0x5a, 25, 3, 9, 14, 5, 30, 0, ...Array(14).fill(0)];
  expect([...keyboard.firmware.temporary]).toEqual(clock);
  expect(await setClock(device, null, 'yesterday', 0)).toBe(false);
  expect(await setClock(device, null, '2025-03-09 14:05:30', 7)).toBe(false);
  expect(keyboard.received()).toHaveLength(1);
});

it('the TFT screen gets figures in range, answered or not', async () => {
  quietConsole();
  const { keyboard, device } = await openKeyboard();
  const figures = {
    cpuUsage: 1,
    cpuTemp: -5,
    gpuUsage: 3,
    gpuTemp: 4,
    currentTemp: 5,
    maxTemp: 6,
    minTemp: 7,
  };
  expect(await setTftScreenInfo(device, null, { ...figures, weather: 23, humidity: 9 })).toBe(true);
  // A negative temperature goes as a signed byte: -5 is 256 - 5 = 0xfb.
  expect(Array.from(keyboard.firmware.temporary.subarray(6, 21))).toEqual([
    0x5a, 0, 0, 0, 0, 0, 1, 0xfb, 3, 4, 5, 6, 7, 23, 9,
  ]);
  keyboard.silent = true;
  expect(await setTftScreenInfo(device, null, figures)).toBe(true);
  expect(await setTftScreenInfo(device, null, { weather: 24 })).toBe(false);
  // One report for each valid call: the unanswered one wasn't repeated, and weather 24 is over the
  // limit of 23.
  expect(keyboard.received()).toHaveLength(2);
});
