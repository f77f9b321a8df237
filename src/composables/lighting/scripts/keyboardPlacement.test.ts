/*
 * Checks the geometry of a keyboard laid over a picture: fitting it, storing and reading its
 * layout, keeping it inside the area and stretching it by a side. The cases share one area, one
 * natural size and one starting placement, so the expected numbers can be worked out by hand. The
 * stretching cases compare the side across from the pulled one before and after.
 */
import { expect, test } from 'vitest';
import {
  fitKeyboard,
  keepInside,
  readLayout,
  stretchKeyboard,
  toLayout,
  turn,
  type Placement,
  type Point,
} from './keyboardPlacement';

const area = { width: 800, height: 480 };
const natural = { width: 400, height: 200 };
/**
 * Centred at its natural size, it covers x from 200 to 600 and y from 140 to 340.
 */
const start: Placement = { position: { x: 400, y: 240 }, scale: 1, scaleY: 1, rotation: 0 };

/** Where a side or corner of the keyboard lies. */
const sideOf = ({ position, scale, scaleY, rotation }: Placement, { x, y }: Point) => {
  const reach = turn({ x: (x * natural.width * scale) / 2, y: (y * natural.height * scaleY) / 2 }, rotation);
  return { x: position.x + reach.x, y: position.y + reach.y };
};

test('a keyboard is fitted with a margin, and never enlarged', () => {
  // The width decides: (800 - 2 * 40) / 1440 = 0.5, while the height would allow 1.
  expect(fitKeyboard({ width: 1440, height: 400 }, area)).toMatchObject({ scale: 0.5, scaleY: 0.5 });
  expect(fitKeyboard(natural, area)).toEqual(start);
});

test('a layout comes back as it was kept, within the scales and the area', () => {
  const placement = { position: { x: 300.5, y: 200 }, scale: 0.8, scaleY: 1.2, rotation: 400 };
  expect(readLayout(toLayout(placement, natural), natural, area)).toEqual(placement);
  // The scales 10 and 0.005 are clamped to 3 and 0.1. At 1200 wide the keyboard exceeds the area,
  // so its left edge goes to 0 and its centre to 600.
  expect(readLayout({ x: 0, y: 470, width: 4000, height: 1, rotation: 0 }, natural, area)).toEqual({
    position: { x: 600, y: 470 },
    scale: 3,
    scaleY: 0.1,
    rotation: 0,
  });
  expect(keepInside({ ...start, position: { x: 790, y: -50 } }, natural, area).position).toEqual({
    x: 600,
    y: 100,
  });
});

// Columns after the name: side, pointer movement, lock, rotation, expected scales. A locked corner
// averages both movements over the longer side: (60 + 20) / 2 / 400 = 0.1. The last two stop at
// the area's edge: from 200 to 800 is 600 / 400 = 1.5, and turned, from 40 to 480 is 440 / 400 =
// 1.1.
test.each([
  ['an edge alone', { x: 1, y: 0 }, { x: 40, y: 99 }, false, 0, [1.1, 1]],
  ['an edge of a locked keyboard', { x: 0, y: -1 }, { x: 0, y: -20 }, true, 0, [1.1, 1.1]],
  ['a corner', { x: -1, y: 1 }, { x: -40, y: -20 }, false, 0, [1.1, 0.9]],
  ['a corner of a locked keyboard', { x: 1, y: 1 }, { x: 60, y: 20 }, true, 0, [1.1, 1.1]],
  ['an edge of a turned keyboard', { x: 1, y: 0 }, { x: 0, y: 20 }, false, 90, [1.05, 1]],
  ['an edge further than the area', { x: 1, y: 0 }, { x: 5000, y: 0 }, false, 0, [1.5, 1]],
  ['a turned keyboard further than the area', { x: 1, y: 0 }, { x: 0, y: 5000 }, false, 90, [1.1, 1]],
])('pulling %s leaves the opposite side where it is', (_what, side, moved, isLocked, rotation, scales) => {
  const before = { ...start, rotation };
  const after = stretchKeyboard(before, side, moved, isLocked, natural, area);
  // Four decimals leave room for the limit at the area's edge, which is found by halving and only
  // approximated.
  expect(after.scale).toBeCloseTo(scales[0]!, 4);
  expect(after.scaleY).toBeCloseTo(scales[1]!, 4);
  const opposite = { x: -side.x, y: -side.y };
  expect(sideOf(after, opposite).x).toBeCloseTo(sideOf(before, opposite).x, 6);
  expect(sideOf(after, opposite).y).toBeCloseTo(sideOf(before, opposite).y, 6);
});
