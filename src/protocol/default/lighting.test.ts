/*
 * Writes each kind of lighting record to a simulated keyboard, then compares the raw bytes there,
 * the value read back and the value in the record. Several inputs do not fit the byte format on
 * purpose, which shows that the record keeps what the caller gave while the keyboard holds what
 * was encoded. Other cases unplug the keyboard or skip the first read to check that nothing is
 * stored or sent.
 */
import { describe, expect, it } from 'vitest';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import {
  getCustomLEDData,
  getDotMatrixMode,
  getLEDEffect,
  getLightBox,
  getSideLight,
  setCustomLEDData,
  setDotMatrixMode,
  setLEDEffect,
  setLightBox,
  setSideLight,
} from './lighting';

/**
 * Three things here do not survive encoding: red 300 is cut to one byte, 300 - 256 = 44,
 * `driverSetting` becomes 255, and the check codes become 0xaa and 0x55.
 */
const effect = {
  mode: 11,
  red: 300,
  green: 2,
  blue: 3,
  driverSetting: 7,
  secondaryRed: 4,
  secondaryGreen: 5,
  secondaryBlue: 6,
  colorMode: 1,
  brightness: 5,
  speed: 2,
  direction: 3,
  effectModeType: 8,
  checkCodeL: 1,
  checkCodeH: 2,
};
const area = { mode: 3, red: 10, green: 20, blue: 30, colorMode: 1, brightness: 4, speed: 5 };

describe('the key-light effect', () => {
  it('is written with the marks that the keyboard expects and stored as it was given', async () => {
    const { keyboard, device, record } = await openKeyboard();
    await setLEDEffect(device, null, effect);
    // Byte 13 belongs to no field and stays 0.
    expect([...keyboard.memory.ledEffect]).toEqual([
      11, 44, 2, 3, 255, 4, 5, 6, 1, 5, 2, 3, 8, 0, 0xaa, 0x55,
    ]);
    expect(record.value.ledEffect).toEqual(effect);

    // A read replaces the stored effect with what the keyboard really holds, so 300 turns into 44
    // in the record too.
    const read = { ...effect, red: 44, driverSetting: 255, checkCodeL: 0xaa, checkCodeH: 0x55 };
    expect(await getLEDEffect(device)).toEqual(read);
    expect(record.value.ledEffect).toEqual(read);
  });

  it('stays as it was in the record when the keyboard does not take it', async () => {
    quietConsole();
    const { keyboard, device, record } = await openKeyboard();
    // Fills the record first, so that there is a known effect to compare with after the failure.
    const before = await getLEDEffect(device);
    keyboard.unplug();
    await expect(setLEDEffect(device, null, effect)).rejects.toBeDefined();
    expect(record.value.ledEffect).toEqual(before);
  });
});

it('a key colour belongs to the key of its place, whatever id it carries', async () => {
  const { keyboard, device, record } = await openKeyboard();
  // Two colours more than the 128 slots, all with the same id, so only the place in the list can
  // tell them apart.
  const colors = Array.from({ length: 130 }, (_, slot) => ({ ledId: 90, red: slot, green: 1, blue: 2 }));
  await setCustomLEDData(device, null, colors);
  // The first 127 is the slot number written over id 90, the second is the red value.
  expect(keyboard.slot(127, 'colours')).toEqual([127, 127, 1, 2]);
  expect(record.value.customLedData).toHaveLength(130);

  // A short list still writes the whole table: slot 3 had red 3 from the first write and reads as
  // zeros after this one.
  await setCustomLEDData(device, null, colors.slice(0, 3));
  const read = await getCustomLEDData(device);
  expect(read).toHaveLength(128);
  expect(read.slice(2, 4)).toEqual([
    { ledId: 2, red: 2, green: 1, blue: 2 },
    { ledId: 0, red: 0, green: 0, blue: 0 },
  ]);
});

it.each([
  ['light box', 'lightBox', 'lightBoxData', getLightBox, setLightBox],
  ['side light', 'sideLight', 'sideLightData', getSideLight, setSideLight],
] as const)('the %s is written and read', async (_, memory, field, read, write) => {
  const { keyboard, device, record } = await openKeyboard();
  await write(device, null, area);
  // Bytes 4 to 7 are unused, and the 11 values listed plus 13 zeros make up the 24 bytes.
  expect([...keyboard.memory[memory]]).toEqual([3, 10, 20, 30, 0, 0, 0, 0, 1, 4, 5, ...Array(13).fill(0)]);
  expect(await read(device)).toEqual(area);
  expect(record.value[field]).toEqual(area);
});

describe('the dot-matrix screen', () => {
  it('keeps what a change leaves out', async () => {
    const { keyboard, device, record } = await openKeyboard();
    // Byte 8 holds 4, beyond the highest accepted `dotMatrixMode` of 3, so it is read as 0. The
    // later write sends that 0 back, although the change names only the brightness.
    keyboard.memory.dotMatrix.set([1, 2, 3, 4, 5, 6, 7, 2, 4, 1]);
    expect(await getDotMatrixMode(device)).toMatchObject({ textRGB: { r: 4, g: 5, b: 6 }, dotMatrixMode: 0 });
    expect(await setDotMatrixMode(device, null, { brightness: 3 })).toBe(true);
    expect([...keyboard.memory.dotMatrix]).toEqual([1, 2, 3, 4, 5, 6, 7, 2, 0, 3]);
    expect(record.value.ledData?.brightness).toBe(3);
  });

  it('gets nothing while its colours are unknown', async () => {
    quietConsole();
    const { keyboard, device } = await openKeyboard();
    // No read came before, so there are no stored colours to merge the change with, and the call
    // ends in false before any request goes out.
    expect(await setDotMatrixMode(device, null, { brightness: 3 })).toBe(false);
    expect(keyboard.received()).toEqual([]);
  });
});
