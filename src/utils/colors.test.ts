/*
 * Pins the colour conversions with fixed cases, and takes a grid of colours to HSV and back to
 * show that rounding loses nothing.
 */
import { expect, it } from 'vitest';
import { convertHsvToRgb, convertRgbToHsv, hexToRgb, reorderByLedIndex } from './colors';

it.each([
  ['#fff', { r: 255, g: 255, b: 255 }],
  ['#1a2b3c', { r: 0x1a, g: 0x2b, b: 0x3c }],
  ['abc', { r: 0, g: 0, b: 0 }],
])('reads %s', (text, expected) => expect(hexToRgb(text)).toEqual(expected));

// Hue 360 lies past the six sectors and falls back to the last, where x is 0: red again.
it.each([
  [120, 1, 1, { r: 0, g: 255, b: 0 }],
  [360, 1, 1, { r: 255, g: 0, b: 0 }],
  [210, 0.5, 0.8, { r: 102, g: 153, b: 204 }],
])('converts hue %d, saturation %d, value %d', (hue, saturation, value, expected) =>
  expect(convertHsvToRgb(hue, saturation, value)).toEqual(expected),
);

it('finds hue, saturation and value of a colour, so exactly that it comes back', () => {
  // Blue is the largest channel: (102 - 153) / 102 + 4 = 3.5 sectors of 60 degrees.
  expect(convertRgbToHsv({ r: 102, g: 153, b: 204 })).toEqual({ hue: 210, saturation: 0.5, value: 0.8 });
  const steps = [0, 1, 84, 170, 254, 255];
  for (const r of steps)
    for (const g of steps)
      for (const b of steps) {
        const { hue, saturation, value } = convertRgbToHsv({ r, g, b });
        expect(convertHsvToRgb(hue, saturation, value)).toEqual({ r, g, b });
      }
});

it('moves colours to the places of their lights and drops the others', () => {
  // Colour 0 goes to place 2 and colour 2 to place 0; -1 is no place, colour 3 has no entry, and
  // place 1 stays black.
  expect(reorderByLedIndex(['#a', '#b', '#c', '#d'], [2, -1, 0])).toEqual(['#c', '#000000', '#a']);
});
