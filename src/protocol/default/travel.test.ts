/*
 * Writes travel, dynamic keystroke and trigger settings to a simulated keyboard, compares its
 * memory with expected bytes and reads the settings back. The place in the list chooses the key
 * for travel and triggers, while a dynamic keystroke names its own index.
 */
import { describe, expect, it } from 'vitest';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import type { TriggerRecord } from '@/records/deviceRecord';
import {
  getMagneticAxisDKSData,
  getMagneticAxisRT,
  getTriggerConfig,
  setMagneticAxisDKSData,
  setMagneticAxisRT,
  setTriggerConfig,
} from './travel';

const key = {
  axisType: 2,
  isWholeFast: true,
  isRivuzadMode: true,
  triggerKeyStroke: 0.5,
  pressRT: 0.1,
  releaseRT: 0.15,
};

describe('the travel table', () => {
  // Precision 0 counts all distances in 0.01 mm, so 0.5 is 50. Precision 1 counts only press and
  // release in 0.001 mm, and precision 2 the trigger stroke too: 500 is 244 + 1 * 256.
  it.each([
    [0, [50, 0, 10, 0, 15, 0]],
    [1, [50, 0, 100, 0, 150, 0]],
    [2, [244, 1, 100, 0, 150, 0]],
  ])('holds millimetres in the steps of precision %d', async (rtPrecision, expected) => {
    const { keyboard, device, record } = await openKeyboard();
    record.value.deviceInfo = { rtPrecision };
    await setMagneticAxisRT(device, null, [{ ...key, axisType: 9 }, key]);
    // A key takes eight bytes, so the last two of these ten belong to the next, unwritten key.
    expect(Array.from(keyboard.memory.travel.subarray(8, 18))).toEqual([2, 3, ...expected, 0, 0]);
    const read = await getMagneticAxisRT(device);
    expect(read).toHaveLength(128);
    expect(read[1]).toEqual(key);
  });

  it("becomes the user's own mode once, as a copy", async () => {
    const { device, record } = await openKeyboard();
    const [first] = await getMagneticAxisRT(device);
    record.value.magneticAxisRT![0]!.pressRT = 1;
    await setMagneticAxisRT(device, null, [key]);
    await getMagneticAxisRT(device);
    expect(record.value.magneticAxisRTConfig?.currentModeName).toBe('custom');
    // `pressRT` is put back to 0 because `first` may be the very object changed above; the custom
    // mode must show neither that change nor the later write.
    expect(record.value.magneticAxisRTConfig?.customModeRT?.[0]).toEqual({ ...first, pressRT: 0 });
  });
});

it('dynamic keystrokes keep their stages; a number out of range is left out', async () => {
  const { warn } = quietConsole();
  const { keyboard, device } = await openKeyboard();
  const slot = {
    index: 3,
    makeValue1: 16,
    makeValue2: 30,
    breakValue1: 30,
    breakValue2: 16,
    action1: 4,
    action2: 5,
    action3: 6,
    action4: 7,
    action1States: [1, 0, 2, 0],
    action2States: [0, 1, 0, 0],
    action3States: [0, 0, 0, 2],
    action4States: [1, 1, 1, 1],
  };
  await setMagneticAxisDKSData(device, null, [{ ...slot, index: 64 }, slot]);
  expect(warn).toHaveBeenCalledOnce();
  // Index 3 starts at 3 * 16 = 48. Each of the last four bytes is one stage over all four actions:
  // state 1 sets bits 0 to 3, state 2 bits 4 to 7. In the third stage action 1 gives 0x10 and
  // action 4 gives 0x08, together 0x18.
  expect(Array.from(keyboard.memory.dks.subarray(48, 64))).toEqual([
    16, 30, 30, 16, 0, 4, 0, 5, 0, 6, 0, 7, 0x09, 0x0a, 0x18, 0x48,
  ]);
  expect(await getMagneticAxisDKSData(device)).toEqual([slot]);
});

it('a trigger list with holes writes the keys that it has', async () => {
  const { keyboard, device } = await openKeyboard();
  const trigger = { isFastTrigger: true, triggerPoint: 1, releasePoint: 2, axisType: 1 };
  const keys: TriggerRecord[] = [];
  // Places 0 to 4 stay holes, which must not be written or break the encoding.
  keys[5] = trigger;
  await setTriggerConfig(device, null, keys);
  expect([4, 5, 6].map((slot) => keyboard.slot(slot, 'triggers'))).toEqual([
    [0, 0, 0, 0],
    [1, 1, 2, 1],
    [0, 0, 0, 0],
  ]);
  expect((await getTriggerConfig(device))[5]).toEqual(trigger);
});
