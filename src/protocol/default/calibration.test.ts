/*
 * Drives both kinds of calibration against a simulated keyboard: the stream, whose samples are
 * pushed to a callback, and the polled one, whose states are asked for. Each test opens a keyboard
 * of its own, so no watcher carries over.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { kavri1k } from '~sim/index';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import {
  getMagneticAxisStatus,
  startCalibration,
  startCalibrationV2,
  startSimulationTest,
  stopCalibration,
  stopCalibrationV2,
} from './calibration';

// Without this, the fake clock and the muted console of one test would reach into the next.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('samples reach the callback of the last start until the calibration stops', async () => {
  const { keyboard, device } = await openKeyboard();
  const [first, second] = [vi.fn(), vi.fn()];
  expect(await startSimulationTest(device, null, first)).toBe(true);
  // The second start removes the first one's watcher, although the two streams use different
  // commands.
  expect(await startCalibration(device, null, second)).toBe(true);
  keyboard.move(33, 340);
  expect(first).not.toHaveBeenCalled();
  expect(second.mock.calls).toEqual([
    [
      {
        keyValue: 33,
        calibrationStatus: 1,
        maxValue: 4000,
        minValue: 1000,
        currentValue: 3720,
        keyStroke: 340,
        maxStroke: 34,
      },
    ],
  ]);
  // Bytes 6 and 7 hold 0xffff; the parser clears the top bit of the minimum, which leaves 0x7fff.
  keyboard.push(0x55, 0xfb, 1, 0, 0, 0, 0xff, 0xff);
  expect(second.mock.lastCall?.[0]).toMatchObject({ minValue: 0x7fff });

  // Stopping awaits no answer, so it succeeds on a silent keyboard. The count stays at two: one
  // sample from the move, one from the push.
  keyboard.silent = true;
  expect(await stopCalibration(device)).toBe(true);
  keyboard.push(0x55, 0xfb, 1);
  expect(second).toHaveBeenCalledTimes(2);
});

it('a keyboard that does not answer is asked once and watched by nobody', async () => {
  quietConsole();
  vi.useFakeTimers();
  const { keyboard, device } = await openKeyboard();
  keyboard.silent = true;
  const onSample = vi.fn();
  const started = startCalibration(device, null, onSample);
  // Runs out the start's timeout of 1000 ms. The watcher is registered only after an answer, so
  // the later push reaches nobody.
  await vi.advanceTimersByTimeAsync(1000);
  expect(await started).toBe(false);
  expect(keyboard.received(0x64)).toHaveLength(1);
  keyboard.push(0x55, 0xfb, 1);
  expect(onSample).not.toHaveBeenCalled();
});

it('the polled calibration tells the state of each key that was asked for', async () => {
  const { error } = quietConsole();
  const { keyboard, device } = await openKeyboard(kavri1k());
  expect(await startCalibrationV2(device)).toBe(true);
  keyboard.move(21, 340);
  expect(await getMagneticAxisStatus(device, null, [20, 21], 2, true)).toEqual([
    { keyValue: 20, calibrationStatus: 0, adcValue: 4000, currentStroke: 0 },
    { keyValue: 21, calibrationStatus: 2, adcValue: 1280, currentStroke: 340 },
  ]);
  // Two slots of 8 bytes make 16; batch 2 starts at 2 × (64 − 8) = 112; the 1 marks the last
  // batch.
  expect(Array.from(keyboard.received(0x68)[0]!.subarray(0, 8))).toEqual([0xaa, 0x68, 16, 112, 0, 0, 1, 0]);

  // Cancelling gives an empty list like a failure does, but logs no error.
  const abort = new AbortController();
  const polled = getMagneticAxisStatus(device, null, [20], 0, false, abort.signal);
  abort.abort();
  expect(await polled).toEqual([]);
  expect(error).not.toHaveBeenCalled();
  expect(await stopCalibrationV2(device)).toBe(true);
});
