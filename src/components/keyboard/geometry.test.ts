/*
 * Checks on small made-up rows how `placeKeys` shares out free width and stacks rows.
 */
import { describe, expect, it } from 'vitest';
import { placeKeys } from './geometry';

const row = (...classNames: string[]) => classNames.map((className) => ({ className }));

describe('placeKeys', () => {
  it('gives the free width of a row to its growing key', () => {
    // The first row needs 4 × 14 + 3 = 59 and the second 44, so the growing key gains 15.
    const { width, boxes } = placeKeys([row('', '', '', ''), row('', 'flex-1', '')]);
    expect(width).toBe(59);
    expect(boxes[1]!.map((box) => [box.x, box.width])).toEqual([
      [0, 14],
      [15, 29],
      [45, 14],
    ]);
  });

  it('pushes keys apart at automatic margins', () => {
    // Here 74 - 44 = 30 units are free, 15 for each margin.
    const { boxes } = placeKeys([row('', '', '', '', ''), row('', 'ml-auto', 'ml-auto')]);
    expect(boxes[1]!.map(({ x }) => x)).toEqual([0, 30, 60]);
  });

  it('puts the row after a tall key beside its lower half', () => {
    const { height, boxes } = placeKeys([row('', 'h-29'), row('mt--15')]);
    expect(boxes[1]![0]!.y).toBe(15);
    expect(height).toBe(29);
  });
});
