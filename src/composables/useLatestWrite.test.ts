/*
 * Checks on fake time when the writer calls its write function and with which state. Each test
 * makes changes, moves the clock by exact steps and compares the recorded writes. Because a write
 * starts synchronously, some expectations hold before any time has passed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { waitMs } from '@/utils/timing';
import { changesWritten } from '@/store/changeQueue';
import { useLatestWrite } from './useLatestWrite';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A device that takes 50 ms for a write and rests 100 ms after it. */
function setUp() {
  const written: number[] = [];
  const write = async (state: number) => {
    // Recorded at the start of the write, so the expectations below tell when a write begins, not
    // when it ends.
    written.push(state);
    await waitMs(50);
  };
  const scope = effectScope();
  const writer = scope.run(() => useLatestWrite(write, { pause: 100 }))!;
  const change = (value: number, how: 'now' | 'soon') => writer[how](value);
  return { written, writer, change, scope };
}

test('changes during a write become one more write of the newest state, after the pause', async () => {
  const { written, writer, change } = setUp();
  for (const value of [1, 2, 3]) change(value, 'now');
  expect(written).toEqual([1]);
  // 1 went out at 0 ms; its write lasts until 50 and the rest until 150, so at 149 nothing may
  // follow. Meanwhile 3 has taken the place of 2.
  await vi.advanceTimersByTimeAsync(149);
  expect(written).toEqual([1]);
  await vi.advanceTimersByTimeAsync(1);
  expect(written).toEqual([1, 3]);
  expect(writer.isBusy.value).toBe(true);
  await vi.advanceTimersByTimeAsync(150);
  expect(writer.isBusy.value).toBe(false);
});

test('quick changes are written once, when they come to rest', async () => {
  const { written, writer, change } = setUp();
  for (const value of [1, 2, 3]) {
    change(value, 'soon');
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(written).toEqual([]);
  // The last change came at 200 ms and the clock stands at 300, so the default delay of 300 runs
  // out at 500.
  await vi.advanceTimersByTimeAsync(200);
  expect(written).toEqual([3]);
  // A change in the making keeps the writer busy.
  change(4, 'soon');
  await vi.advanceTimersByTimeAsync(200);
  // The write of 3 and its rest took 150 ms, but the timer for 4 still has 100 ms to go.
  expect(writer.isBusy.value).toBe(true);
  await vi.advanceTimersByTimeAsync(1000);
  expect(written).toEqual([3, 4]);
  expect(writer.isBusy.value).toBe(false);
});

test('what waits is written before a profile switch, and nothing during it', async () => {
  const { written, change } = setUp();
  change(1, 'soon');
  const isWritten = changesWritten();
  expect(written).toEqual([1]);
  await vi.advanceTimersByTimeAsync(150);
  await isWritten;
  profileSwitchBus.emit({ type: 'start', index: 1 });
  change(2, 'now');
  change(3, 'soon');
  await vi.advanceTimersByTimeAsync(1000);
  // 2 and 3 are dropped, not queued: neither shows up after the switch.
  expect(written).toEqual([1]);
  profileSwitchBus.emit({ type: 'finish', index: 1, success: true });
  change(4, 'now');
  expect(written).toEqual([1, 4]);
});

test('the last change is written when the view closes before its delay is over', () => {
  const { written, change, scope } = setUp();
  change(1, 'soon');
  // Disposing flushes synchronously, so no time has to pass.
  scope.stop();
  expect(written).toEqual([1]);
});

test('a write that throws does not block the next one', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const write = vi.fn().mockRejectedValueOnce(new Error('lost')).mockResolvedValue(true);
  const { now } = useLatestWrite(write);
  now(0);
  // With no pause set, 1 ms is enough for the failed write to end; the same state 0 is then
  // written again.
  await vi.advanceTimersByTimeAsync(1);
  now(0);
  expect(write).toHaveBeenCalledTimes(2);
  expect(error).toHaveBeenCalledOnce();
  error.mockRestore();
});
