/*
 * Checks on a small staggered layout which box an arrow key leads to, including the edges where it
 * leads nowhere.
 */
import { expect, it } from 'vitest';
import { neighbourOf, type ArrowKey } from './useArrowFocus';

const box = (left: number, top: number, width = 50) => ({
  left,
  top,
  right: left + width,
  bottom: top + 50,
});

/** A number row, a staggered row below it, and a wide bar with a key to its right. */
const keys = {
  one: box(0, 0),
  two: box(60, 0),
  three: box(120, 0),
  q: box(80, 60),
  w: box(140, 60),
  bar: box(0, 120, 180),
  far: box(300, 120),
};
type Name = keyof typeof keys;

// From bar upwards, q scores 10 + 15 / 8 = 11.875 and w 10 + 75 / 8 = 19.375, so q wins.
it.each<[Name, ArrowKey, Name | undefined]>([
  ['one', 'ArrowRight', 'two'],
  ['one', 'ArrowLeft', undefined],
  ['three', 'ArrowRight', undefined],
  ['two', 'ArrowDown', 'q'],
  ['w', 'ArrowUp', 'three'],
  ['bar', 'ArrowUp', 'q'],
  ['bar', 'ArrowRight', 'far'],
  ['far', 'ArrowLeft', 'bar'],
])('leads from %s by %s to %s', (from, arrow, to) => {
  const others = (Object.keys(keys) as Name[]).filter((name) => name !== from);
  const found = neighbourOf(
    keys[from],
    others.map((name) => keys[name]),
    arrow,
  );
  // At an edge found is -1, which reads as undefined.
  expect(others[found]).toBe(to);
});
