import { expect, test } from 'vitest';
import { drawMusicDiyShape } from './drawMusicDiyShape';
import { createMusicDiyShape, normalizeMusicDiyShapes, type MusicDiyShape } from './musicDiyShape';
import { transformBy } from './shapeTransform';

/**
 * Centre and size, not a corner: box(0.5, 0.5, 0.4, 1) reaches from 0.3 to 0.7 across.
 */
const box = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });

// In the third case the left edge at 0.3 is pulled by 0.9 but stops at 0.66, the least size of
// 0.04 before the right edge at 0.7, so the centre is 0.68. In the fourth the right edge stops at
// 1, which leaves 0.3 to 1: centre 0.65, width 0.7.
test.each([
  ['a shape as wide as the keyboard stays', 'drag', box(0.5, 0.5, 1, 0.5), [0.3, 0.1], { x: 0.5, y: 0.6 }],
  ['a shape stops at the edges', 'drag', box(0.5, 0.5, 0.5, 0.5), [0.9, -0.9], { x: 0.75, y: 0.25 }],
  [
    'the left edge stops before the right one',
    'resize-w',
    box(0.5, 0.5, 0.4, 1),
    [0.9, 0],
    { x: 0.68, width: 0.04 },
  ],
  [
    'the right edge stops at the border',
    'resize-e',
    box(0.5, 0.5, 0.4, 1),
    [0.9, 0],
    { x: 0.65, width: 0.7 },
  ],
  ['a corner moves two edges', 'resize-ne', box(0.5, 0.5, 0.4, 0.4), [0.1, 0.1], box(0.55, 0.55, 0.5, 0.3)],
  [
    'the upper edge leaves the width',
    'resize-n',
    box(0.5, 0.5, 0.4, 0.4),
    [0.2, -0.1],
    box(0.5, 0.45, 0.4, 0.5),
  ],
] as const)('%s', (_name, mode, start, [dx, dy], expected) => {
  const moved = transformBy(mode, start, dx, dy);
  // Only the sides named in a case are compared, and loosely, since the sums of fractions aren't
  // exact.
  for (const [side, value] of Object.entries(expected))
    expect(moved[side as keyof typeof moved], side).toBeCloseTo(value);
});

test('stored shapes are brought to what their kinds have, and unusable ones are left out', () => {
  // The count is brought down to 50 and the spacing up to 0, 'red' is no hex colour and gives the
  // default, and the thickness goes because bars have none.
  const bar = { id: 'a', type: 'bar', count: 80, spacing: -3, thickness: 5, direction: 'left', color: 'red' };
  const line = { ...createMusicDiyShape('line', 'b'), visible: false, thickness: 99, count: 3 };
  // Null and the text are no objects and drop out. The unknown 'star' ends up in the last schema
  // of the union as a block, and its broken transform is replaced as a whole.
  const [first, second, third, ...others] = normalizeMusicDiyShapes([
    bar,
    null,
    'shape',
    line,
    { id: 'c', type: 'star', transform: { x: 'left' } },
  ]);
  expect(first).toEqual({ ...createMusicDiyShape('bar', 'a'), count: 50, spacing: 0, direction: 'left' });
  expect(second).toEqual({ ...createMusicDiyShape('line', 'b'), visible: false, thickness: 30 });
  expect(third).toEqual(createMusicDiyShape('rect', 'c'));
  expect(others).toEqual([]);
  expect(normalizeMusicDiyShapes({ shapes: [bar] })).toEqual([]);
  // The limit counts usable shapes; equal ids don't matter to it.
  expect(normalizeMusicDiyShapes(Array.from({ length: 25 }, () => bar))).toHaveLength(20);
});

/** The rectangles that a shape fills on a surface of 200 by 100, from the middle of its box. */
function rectanglesOf(
  type: 'bar' | 'rect',
  changes: Partial<MusicDiyShape> & { count?: number; spacing?: number },
) {
  const rectangles: number[][] = [];
  const context = new Proxy({} as Record<string, unknown>, {
    get: (_, name) =>
      name === 'fillRect'
        ? (...sides: number[]) => rectangles.push(sides.map((side) => Math.round(side * 100) / 100))
        : () => {},
    // Assignments such as that of fillStyle would throw in a module if this didn't return true.
    set: () => true,
  });
  // A single colour avoids the rainbow, which needs an OffscreenCanvas and a real transform.
  const shape = { ...createMusicDiyShape(type, 'a'), colorMode: 'single', ...changes } as MusicDiyShape;
  const levels = { amplitude: 0.5, low: 0.2, mid: 0.6, high: 1 };
  drawMusicDiyShape(context as never, 200, 100, [shape], levels);
  return rectangles;
}

// A block at amplitude 0.5 fills half its box; at 400 per cent it would be 2, limited to 1.5, so
// 300 of a width of 200. Three bars on 200 with gaps of 10 are (200 - 20) / 3 = 60 thick. In a box
// 4 wide the gaps shrink to (4 - 3) / 2 = 0.5, so that each bar keeps its pixel.
test.each([
  ['blocks grow up', 'rect', {}, [[-100, 0, 200, 50]]],
  ['blocks grow down', 'rect', { direction: 'down' }, [[-100, -50, 200, 50]]],
  ['blocks grow to the left', 'rect', { direction: 'left' }, [[0, -50, 100, 100]]],
  ['a strong block is cut off', 'rect', { direction: 'right', amplitude: 400 }, [[-100, -50, 300, 100]]],
  [
    'bars stand from low to high sounds',
    'bar',
    { count: 3, spacing: 10 },
    [
      [-100, 30, 60, 20],
      [-30, -10, 60, 60],
      [40, -50, 60, 100],
    ],
  ],
  [
    'narrow bars give up their gaps',
    'bar',
    { count: 3, spacing: 10, transform: box(0.5, 0.5, 0.02, 1), direction: 'down' },
    [
      [-2, -50, 1, 20],
      [-0.5, -50, 1, 60],
      [1, -50, 1, 100],
    ],
  ],
  ['hidden shapes show nothing', 'bar', { visible: false }, []],
] as const)('%s', (_name, type, changes, expected) => {
  expect(rectanglesOf(type, changes)).toEqual(expected);
});
