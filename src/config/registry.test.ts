/*
 * Checks that model records are found by their exact file name and that the key layouts are
 * consistent. The lookups pass no supplier, so they depend on a build whose supplier is `kavri`.
 */
import { describe, expect, it } from 'vitest';
import { layout108 } from './keyboards/layout108';
import { findDeviceConfig } from './registry';

describe('findDeviceConfig', () => {
  it.each([
    ['keyboard', '14502-10059-KAVRI 8K', 14502, 10059],
    ['keyboard', '3141-32982-KAVRI 1K', 3141, 32982],
    ['keyboard', '3141-65278-2.4G Dongle-17-8', 3141, 65278],
    ['mouse', '3141-64256-ZEMTO USB Mouse', 3141, 64256],
  ] as const)('finds the %s "%s"', (type, fileName, vendorId, productId) => {
    const { keyboardConfig, mouseConfig } = findDeviceConfig(type, fileName);
    expect(type === 'mouse' ? mouseConfig : keyboardConfig).toMatchObject({ vendorId, productId });
  });

  // Near misses: another letter case, another ending, and a real file name asked for under the
  // wrong device type.
  it.each([
    ['keyboard', '3141-32982-KAVRI 1k'],
    ['keyboard', '3141-65278-2.4G Dongle-17-9'],
    ['keyboard', '3141-64256-ZEMTO USB Mouse'],
    ['mouse', '14502-10059-KAVRI 8K'],
  ] as const)('knows no %s "%s"', (type, fileName) => {
    expect(findDeviceConfig(type, fileName)).toEqual({ keyboardConfig: null, mouseConfig: null });
  });
});

describe('key layouts', () => {
  it.each([
    [
      findDeviceConfig('keyboard', '14502-10059-KAVRI 8K').keyboardConfig?.keyList ?? [],
      [13, 17, 17, 13, 13, 11],
    ],
    [layout108, [20, 21, 21, 16, 17, 13]],
  ])('give every key its own slot', (rows, keysPerRow) => {
    const slots = rows.flat().map((key) => key.value);
    // Also catches a missing record, whose fallback of no rows can't match six counts.
    expect(rows.map((row) => row.length)).toEqual(keysPerRow);
    // A set drops duplicates, so two keys in one slot make it smaller than the list.
    expect(new Set(slots).size).toBe(slots.length);
    expect(slots.every((slot) => slot >= 0 && slot < 128)).toBe(true);
  });
});
