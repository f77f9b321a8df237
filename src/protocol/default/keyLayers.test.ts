/*
 * Runs the key-layer functions against a simulated keyboard and compares the bytes in its memory
 * with the record kept for the device. A table of functions puts the normal and the Fn layer
 * through the same cases, so a difference between the two layers shows up as one failing row. The
 * later cases cover what the table can't: late answers, a change of the current device, knob keys
 * and the factory Fn layer.
 */
import { describe, expect, it, vi } from 'vitest';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { kavri1k, kavri8k } from '~sim/index';
import type { KeyRows } from '@/records/deviceRecord';
import { volumeKnob } from '@/config/keyboards/volumeKnob';
import { currentDeviceId } from '@/store/deviceTable';
import { useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { basicChars } from './characters';
import { getDeviceInfo } from './deviceInfo';
import {
  getDefaultFnKeyMatrix,
  getFnKeyData,
  getFnSingleKeyData,
  getKeyData,
  getSingleKeyData,
  setFnKeyData,
  setKeyData,
} from './keyLayers';

/**
 * On the wire `a` is 2, 0, 4, 0 and `b` is 2, 0, 5, 0, so the third byte tells the two apart in
 * the expectations below.
 */
const [a, b] = basicChars as [(typeof basicChars)[0], (typeof basicChars)[0]];
const SLOT_OF_Q = 33;
/**
 * Gives the live entry, not a copy: assigning `userKey` to it changes the rows that were passed
 * in.
 */
const q = (rows: KeyRows) => rows.flat().find(({ value }) => value === SLOT_OF_Q)!;

describe.each([
  ['normal', 'keyList', 'keys', getKeyData, getSingleKeyData, setKeyData],
  ['Fn', 'fnKeyList', 'fnKeys', getFnKeyData, getFnSingleKeyData, setFnKeyData],
] as const)('the %s layer', (_, layer, area, read, readOne, write) => {
  it('is read, changed and written', async () => {
    const { keyboard, device, config, record } = await openKeyboard();
    await read(device, config);
    q(record.value[layer]!).userKey = a;
    expect(await write(device, config, record.value[layer]!)).toBe(true);
    expect(keyboard.slot(SLOT_OF_Q, area)).toEqual([2, 0, 4, 0]);

    // Changes the keyboard behind the record's back: slot 33 starts at byte 33 * 4 = 132, so bytes
    // 132 to 135 are replaced and the record learns of it only by reading the slot.
    keyboard.memory[area].set([2, 0, 5, 0], SLOT_OF_Q * 4);
    expect(await readOne(device, config, SLOT_OF_Q)).toEqual([
      { pageType: 2, param1: 0, param2: 5, param3: 0 },
    ]);
    expect(q(record.value[layer]!).userKey).toEqual(b);
    // An empty slot has to remove the `userKey` left by the previous read, not keep the old one.
    keyboard.memory[area].fill(0, SLOT_OF_Q * 4, SLOT_OF_Q * 4 + 4);
    await readOne(device, config, SLOT_OF_Q);
    expect(q(record.value[layer]!)).not.toHaveProperty('userKey');
  });

  it('that can not be written leaves the record as it was', async () => {
    quietConsole();
    const { keyboard, device, config, record } = await openKeyboard();
    await read(device, config);
    const before = plainCopy(record.value);
    // The edit is made on a copy. Made in the record itself, it would differ from `before`
    // whatever the write did.
    const edited = plainCopy(record.value[layer]!);
    q(edited).userKey = a;
    keyboard.unplug();
    expect(await write(device, config, edited)).toBe(false);
    expect(record.value).toEqual(before);
  });
});

it('a late answer about one key is not taken for the next key', async () => {
  quietConsole();
  const { keyboard, device, config } = await openKeyboard();
  await getKeyData(device, config);
  // Drops the requests of the full read, so that the log compared below holds single-slot requests
  // alone.
  keyboard.log = [];
  vi.useFakeTimers();
  keyboard.latency = 50;
  keyboard.delayAnswers(570);
  const reads = Promise.all([SLOT_OF_Q, SLOT_OF_Q + 1].map((slot) => getSingleKeyData(device, config, slot)));
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  // If the late answer for slot 33 were taken for slot 34, both values would be 20.
  expect((await reads).map(([slot]) => slot!.param2)).toEqual([20, 26]);
  // The fourth byte is the address: 33 * 4 = 132 and 34 * 4 = 136. Slot 33 is asked for twice, and
  // slot 34 waits until that read is over.
  expect(keyboard.received().map((report) => Array.from(report.slice(0, 8)))).toEqual([
    [0xaa, 0x12, 4, 132, 0, 0, 0, 0],
    [0xaa, 0x12, 4, 132, 0, 0, 0, 0],
    [0xaa, 0x12, 4, 136, 0, 0, 0, 0],
  ]);
});

it('an answer is stored with its own device when another one became current meanwhile', async () => {
  const { keyboard, device, config, record } = await openKeyboard();
  keyboard.latency = 1;
  // Not awaited yet: the current device has to change while the answers are still under way.
  const read = getKeyData(device, config);
  currentDeviceId.value = 'other';
  await read;
  expect(record.value.keyList).toHaveLength(config.keyList.length);
  expect(useProtocolStore().recordOf('other').value.keyList).toEqual([]);
});

it('knob keys sit in the normal layer and win over a layout key on their slot', async () => {
  const { keyboard, device, config, record } = await openKeyboard(kavri1k(), {
    wheelKeys: plainCopy(volumeKnob),
  });
  await getKeyData(device, config);
  const knobs = plainCopy(record.value.wheelKeys!);
  expect(knobs.every(({ userKey }) => userKey?.page === 'CONSUMER_KEY')).toBe(true);

  const rows = plainCopy(record.value.keyList);
  // Puts two keys on the first knob's slot, the layout key with `a` and the knob with `b`. The
  // bytes 2, 0, 5, 0 expected below are those of `b`.
  Object.assign(rows[0]![0]!, { value: knobs[0]!.value, userKey: a });
  knobs[0]!.userKey = b;
  await setKeyData(device, config, rows, knobs);
  expect(keyboard.slot(knobs[0]!.value)).toEqual([2, 0, 5, 0]);
  expect(record.value.wheelKeys).toEqual(knobs);
});

describe('the factory Fn layer', () => {
  it.each([
    ['first', kavri8k(), [1, 14, 13, 16, 15, 11, 12, 32, 17, 22]],
    ['second', kavri1k(), [0x1000, 0x3003, 0x3002, 0x3005, 0x3004, 0x3000, 0x3001, 0x3010, 0x3011, 0x1008]],
  ])('names its functions of the %s generation', async (_, keyboard, ids) => {
    const { device } = await openKeyboard(keyboard);
    // The ids of V2 slots count only when `record.info` has a frame version above 0, so the device
    // information is read first.
    await getDeviceInfo(device);
    expect(await getDefaultFnKeyMatrix(device)).toHaveLength(128);
    expect(useProtocolStore().tempData.defaultFnFuncIds).toEqual(ids);
  });

  it('may be missing', async () => {
    quietConsole();
    const { keyboard, device } = await openKeyboard();
    keyboard.loseAnswers({ count: 9 });
    expect(await getDefaultFnKeyMatrix(device)).toEqual([]);
    // One request and one retry, well within the nine lost answers.
    expect(keyboard.received(0x1c)).toHaveLength(2);
  });
});
