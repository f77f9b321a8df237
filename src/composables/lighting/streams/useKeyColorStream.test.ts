/*
 * Checks what a simulated keyboard receives from useKeyColorStream while a fake clock moves.
 * streamTo opens the keyboard, builds the page around shared refs and runs the stream in an effect
 * scope, so a test can end it as a closing view would. Each drawn frame carries its own number as
 * the first key's red, and received() reads these numbers back, so a list such as [1, 3, 6] tells
 * which frames went out and which were dropped. Time has to be advanced by the test before any
 * frame is drawn.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { effectScope, shallowRef } from 'vue';
import { devices } from '@/store/deviceTable';
import { profileSwitchBus } from '@/store/profileSwitchBus';
// Loaded before time is faked, which a first use would wait for.
import '@/protocol/default';
import { openKeyboard } from '../../../../tests/openKeyboard';
import type { KeyColors } from '../keyColors';
import { createKeyColorGrid } from './keyColorGrid';
import { useKeyColorStream } from './useKeyColorStream';

/**
 * Second byte of the reports that carry a frame; the header checked in the first test has it after
 * 0xaa.
 */
const FRAME = 0x32;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A stream whose n-th frame colours the first key (n, 0, 0). */
async function streamTo(latency = 0) {
  const { keyboard, config, deviceId } = await openKeyboard();
  keyboard.latency = latency;
  // Raised before it is used, so the first frame has red 1 and a 0 would mean that no frame
  // coloured the key.
  let drawn = 0;
  const draw = () => {
    const grid = createKeyColorGrid(config);
    grid[0]![0] = { r: ++drawn, g: 0, b: 0 };
    return grid;
  };
  const keyColors = shallowRef<KeyColors>();
  const { isSwitching } = profileSwitchBus;
  const page = { deviceId, keyboardConfig: config, keyColors, isSwitching };
  const scope = effectScope();
  onTestFinished(() => scope.stop());
  // Run inside the scope so that the loop's watcher and its clean-up belong to it; scope.stop()
  // then ends the stream.
  const stream = scope.run(() => useKeyColorStream(page, { draw, level: () => 5 }))!;
  /** The first key's red in each frame that the keyboard got. */
  const received = () =>
    keyboard
      .received(FRAME)
      .filter((report) => report[3] === 0 && report[4] === 0)
      .map((report) => report[9]);
  return { keyboard, deviceId, stream, scope, keyColors, received };
}

// The loop draws first after 50 ms, then at 100 and so on up to 1000, which makes 20 frames. The
// second start must add none: a second timer would double them.
test('twenty frames a second reach the keyboard with their level, and the screen shows the same', async () => {
  const { keyboard, stream, keyColors, received } = await streamTo();
  stream.start();
  stream.start();
  await vi.advanceTimersByTimeAsync(1000);
  expect(received()).toEqual(Array.from({ length: 20 }, (_, index) => index + 1));
  // The sixth byte is the level 5 given in streamTo; the colours begin after these nine bytes,
  // which is why received() takes red from index 9.
  expect(keyboard.received(FRAME)[0]!.slice(0, 9)).toEqual(Uint8Array.of(0xaa, FRAME, 24, 0, 0, 5, 0, 0, 0));
  await vi.advanceTimersByTimeAsync(20);
  expect(keyColors.value?.get(0)).toBe('rgb(20, 0, 0)');
  stream.stop();
  await vi.advanceTimersByTimeAsync(200);
  expect(received()).toHaveLength(20);
  expect(keyColors.value).toBeUndefined();
});

test('a slow keyboard gets the newest frame, and none that waited when the stream stops', async () => {
  // 14 reports a frame: 140 ms.
  const { stream, received } = await streamTo(10);
  stream.start();
  await vi.advanceTimersByTimeAsync(400);
  // Frame 1 leaves at 50 ms and takes until 190. Frames 2 and 3 are drawn meanwhile, and 3
  // replaces 2. It takes until 330, when 6 is the newest.
  expect(received()).toEqual([1, 3, 6]);
  // Frame 8 is waiting by now and frame 6 still on its way; coming to rest drops the one that
  // waits.
  stream.stop();
  await vi.advanceTimersByTimeAsync(1000);
  expect(received()).toEqual([1, 3, 6]);
});

test('a profile switch interrupts the stream, whether it succeeds or not', async () => {
  const { stream, received } = await streamTo();
  const switchProfile = async (success: boolean) => {
    profileSwitchBus.emit({ type: 'start', index: 1 });
    const before = received().length;
    // Starting during a switch draws nothing yet, but marks the loop as wanted for when the switch
    // ends.
    stream.start();
    await vi.advanceTimersByTimeAsync(500);
    expect(received()).toHaveLength(before);
    profileSwitchBus.emit({ type: 'finish', index: 1, success });
    await vi.advanceTimersByTimeAsync(100);
    // The pace begins anew at the finish, so 100 ms hold the frames at 50 and 100.
    expect(received()).toHaveLength(before + 2);
  };
  stream.start();
  await switchProfile(true);
  await switchProfile(false);
  stream.stop();
  // After stop the loop is no longer wanted, so a finish must not bring it back.
  profileSwitchBus.emit({ type: 'finish', index: 1, success: true });
  const before = received().length;
  await vi.advanceTimersByTimeAsync(500);
  expect(received()).toHaveLength(before);
});

test('the stream ends with its view, and when the keyboard goes', async () => {
  const { deviceId, stream, keyColors, received } = await streamTo();
  stream.start();
  await vi.advanceTimersByTimeAsync(50);
  // The loop notices at its next frame that the device is gone; it then stops instead of drawing,
  // which also clears the colours on the screen.
  devices.delete(deviceId);
  await vi.advanceTimersByTimeAsync(500);
  expect(received()).toHaveLength(1);
  expect(keyColors.value).toBeUndefined();

  const closed = await streamTo();
  closed.stream.start();
  await vi.advanceTimersByTimeAsync(50);
  closed.scope.stop();
  await vi.advanceTimersByTimeAsync(500);
  expect(closed.received()).toHaveLength(1);
});
