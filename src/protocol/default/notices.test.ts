/*
 * Pushes input reports from a simulated keyboard and counts which listeners are called. The
 * notices differ only in their first bytes, so each push shows both that the right listener fires
 * and that the others keep still.
 */
import { expect, it, vi } from 'vitest';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import {
  start24GDisconnectListener,
  start24GSleepListener,
  start24GWakeListener,
  startDeviceStateListener,
  startResetListener,
} from './notices';

it('each notice reaches its own listener only, until that is removed', async () => {
  const { keyboard, device } = await openKeyboard();
  const starts = [
    start24GDisconnectListener,
    startResetListener,
    start24GSleepListener,
    start24GWakeListener,
  ];
  const callbacks = starts.map(() => vi.fn());
  // The wake listener returns a promise and the others plain handles; `Promise.all` takes both.
  const handles = await Promise.all(starts.map((start, i) => start(device, undefined, callbacks[i]!)));
  const calls = () => callbacks.map((callback) => callback.mock.calls.length);

  keyboard.push(0x55, 0xfc, 4);
  expect(calls()).toEqual([1, 0, 0, 0]);
  keyboard.push(0x55, 0xfc, 5);
  keyboard.push(0x55, 0xfc, 6);
  keyboard.push(0x55, 0xff, 1);
  // The last push ends like a wake notice but starts with 0x55 instead of 0xa6, so the wake count
  // stays 0.
  expect(calls()).toEqual([1, 1, 1, 0]);
  keyboard.push(0xa6, 0xff, 1);
  expect(calls()).toEqual([1, 1, 1, 1]);

  for (const { removeListener } of handles) removeListener!();
  keyboard.push(0x55, 0xfc, 4);
  expect(calls()).toEqual([1, 1, 1, 1]);
});

it('a state listener gets the whole report, and goes on after its callback failed', async () => {
  const { error } = quietConsole();
  const { keyboard, device } = await openKeyboard();
  const callback = vi.fn(() => {
    throw new Error('view gone');
  });
  expect(startDeviceStateListener(device, undefined, 6, callback).success).toBe(true);
  keyboard.push(0x55, 0xfa, 7, 1);
  keyboard.push(0x55, 0xfa, 6, 1);
  keyboard.push(0x55, 0xfa, 6, 0);
  // The report of state 7 was filtered out before the callback.
  expect(callback.mock.calls.map(([report]: unknown[]) => (report as Uint8Array)[3])).toEqual([1, 0]);
  // Counted before the next line, because a refused state logs an error too.
  expect(error).toHaveBeenCalledTimes(2);
  expect(startDeviceStateListener(device, undefined, -1, callback)).toEqual({ success: false });
});
