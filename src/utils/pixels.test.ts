/*
 * Checks the RGB565 conversions, the animation's delay table and the turning of frames against
 * bytes worked out by hand. The colours are shared RGBA pixels, and the turning cases use two
 * equal frames, so a mistake in the offset of a later frame shows as well.
 */
import { expect, it } from 'vitest';
import {
  buildFrameDelayTable,
  encodeTftImage,
  rgb565ToRgb,
  rgbaToRgb565AlphaFrame,
  rgbaToRgb565Frame,
  rgbToRgb565,
  splitRgb565,
  transformRgb565Frames,
} from './pixels';

const red = [255, 0, 0, 255];
const green = [0, 255, 0, 0x90];
const blue = [0, 0, 255, 255];

it('packs a colour into 16 bits and reads its top bits back', () => {
  expect(splitRgb565(rgbToRgb565({ r: 255, g: 0, b: 0 }))).toEqual([0xf8, 0x00]);
  expect(rgbToRgb565({ r: 0, g: 255, b: 0 })).toBe(0x07e0);
  expect(rgb565ToRgb(0xffff)).toEqual({ r: 248, g: 252, b: 248 });
});

it('writes pixels in the byte order of the screen', () => {
  // The stray ninth value makes no whole pixel and is ignored. Red is 0xf800 and blue 0x001f, here
  // with the low byte first.
  expect([...rgbaToRgb565Frame([...red, ...blue, 1])]).toEqual([0x00, 0xf8, 0x1f, 0x00]);
  expect([...rgbaToRgb565Frame(red, 1)]).toEqual([0xf8, 0x00]);
});

it('packs two pixels and their alphas into five bytes', () => {
  // The alphas 255 and 0x90 keep their top halves, f and 9, which share the byte 0xf9. Blue has no
  // partner, so its group ends in two empty colour bytes and 0xf0.
  expect([...rgbaToRgb565AlphaFrame([...red, ...green, ...blue], 1)]).toEqual([
    0xf8, 0x00, 0x07, 0xe0, 0xf9, 0x00, 0x1f, 0x00, 0x00, 0xf0,
  ]);
});

// The last delay is never written: a 0 stands in its place. Of 300 frames the first byte holds 300
// - 256 = 44, and no closing 0 fits into the table.
it.each([
  { delays: [10, 60, 100], start: [3, 50, 255, 0, 0xff] },
  { delays: [7], start: [1, 0, 0xff] },
  { delays: [], start: [0, 0xff] },
  { delays: Array.from({ length: 300 }, () => 1), start: [44, 5, 5] },
])('tables the delays of $delays.length frames', ({ delays, start }) => {
  const table = buildFrameDelayTable(delays);
  expect(table).toHaveLength(256);
  expect(Array.from(table.subarray(0, start.length))).toEqual(start);
});

it('encodes every frame of an animation and the first of a picture', () => {
  const frames = [{ pixels: red, delay: 4 }, { pixels: blue }];
  expect([...encodeTftImage('image', frames)]).toEqual([0x00, 0xf8]);
  const animation = encodeTftImage('gif', frames, 1);
  expect(Array.from(animation.subarray(0, 4))).toEqual([2, 20, 0, 0xff]);
  expect(Array.from(animation.subarray(256))).toEqual([0xf8, 0x00, 0x00, 0x1f]);
});

// Two frames, 3 wide and 2 high; each pixel is named by its first byte:
//   1 2 3
//   4 5 6
const frame = [1, 2, 3, 4, 5, 6];
/**
 * The second byte differs from the first by 100, so a pixel whose bytes were swapped or torn apart
 * would fail the comparison.
 */
const toBytes = (names: number[]) =>
  new Uint8Array([...names, ...names].flatMap((name) => [name, name + 100]));

it.each([
  { rotate: 90, flip: false, expected: [4, 1, 5, 2, 6, 3] },
  { rotate: 180, flip: false, expected: [6, 5, 4, 3, 2, 1] },
  { rotate: 270, flip: false, expected: [3, 6, 2, 5, 1, 4] },
  { rotate: 0, flip: true, expected: [3, 2, 1, 6, 5, 4] },
  { rotate: 90, flip: true, expected: [1, 4, 2, 5, 3, 6] },
] as const)('turns frames by $rotate, mirrored: $flip', ({ rotate, flip, expected }) => {
  expect(transformRgb565Frames(toBytes(frame), 3, 2, { rotate, flip })).toEqual(toBytes([...expected]));
});

// Here `toBe` asks for the very same array, not an equal one. Two frames of 3 × 2 are 24 bytes,
// which frames of 4 × 2, 16 bytes each, do not divide.
it('leaves data alone that needs no turn or is no whole frame', () => {
  const data = toBytes(frame);
  expect(transformRgb565Frames(data, 3, 2)).toBe(data);
  expect(transformRgb565Frames(data, 4, 2, { rotate: 90 })).toBe(data);
});
