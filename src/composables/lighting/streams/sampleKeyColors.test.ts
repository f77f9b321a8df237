/*
 * Checks the mean colour under a box on a picture of 4 by 2 pixels, with boxes inside it, across
 * its edges, beside it and smaller than a pixel.
 */
import { expect, test } from 'vitest';
import { sampleColor } from './sampleKeyColors';

/** 4 by 2: the left half red, the right half half-bright blue. */
const RED = [255, 0, 0, 255];
const BLUE = [0, 0, 127, 255];
const row = [RED, RED, BLUE, BLUE].flat();
const picture = { width: 4, height: 2, data: Uint8ClampedArray.from([...row, ...row]) as ImageData['data'] };

// Over both halves, red is 255 / 2, rounded to 128, and blue 127 / 2, rounded to 64. The narrow
// box from 2.2 to 2.3 still reads the whole pixel column 2.
test.each([
  { name: 'inside', box: [0, 0, 2, 2], color: [255, 0, 0] },
  { name: 'over both halves', box: [1, 0, 2, 2], color: [128, 0, 64] },
  { name: 'half beside the picture', box: [-5, -5, 6, 6], color: [255, 0, 0] },
  { name: 'beyond the far edge', box: [3, 1, 9, 9], color: [0, 0, 127] },
  { name: 'beside the picture', box: [4, 0, 2, 2], color: [0, 0, 0] },
  { name: 'narrower than a pixel', box: [2.2, 0.4, 0.1, 0.1], color: [0, 0, 127] },
])('a key $name takes the mean of what it covers', ({ box, color }) => {
  const [left = 0, top = 0, width = 0, height = 0] = box;
  expect(Object.values(sampleColor(picture, { left, top, width, height }))).toEqual(color);
});
