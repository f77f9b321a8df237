/*
 * Checks the arithmetic of keystroke points, held actions and ordered depths with plain values, no
 * keyboard needed. Limits and crowded neighbours are the main cases.
 */
import { expect, it } from 'vitest';
import { moveDepth } from './depths';
import { holdFrom, initialPoints, movePoint, type StrokePoints } from './keystrokePoints';

// Starting from 16 and 30 with 33 as the deepest, an upper point set to 33 stops at 32, leaving a
// tenth for the lower one.
it.each<[keyof StrokePoints, number, number, number]>([
  ['makeValue1', 30, 30, 31],
  ['makeValue1', 33, 32, 33],
  ['breakValue2', 10, 10, 30],
  ['makeValue2', 1, 1, 2],
  ['breakValue1', 40, 16, 33],
])('moving %s to %d tenths puts the points at %d and %d', (name, depth, upper, lower) => {
  expect(movePoint(initialPoints, name, depth, 33)).toEqual({
    makeValue1: upper,
    makeValue2: lower,
    breakValue1: lower,
    breakValue2: upper,
  });
});

// Length 0 toggles the point. In the fourth row a shorter hold also clears the rest of the old
// one; in the last, the end is capped at the final point.
it.each([
  { before: [0, 0, 0, 0], start: 1, length: 0, after: [0, 1, 0, 0] },
  { before: [0, 2, 0, 0], start: 1, length: 0, after: [0, 0, 0, 0] },
  { before: [0, 0, 0, 1], start: 0, length: 2, after: [2, 2, 0, 1] },
  { before: [2, 2, 2, 0], start: 0, length: 1, after: [2, 0, 0, 0] },
  { before: [0, 0, 0, 0], start: 2, length: 3, after: [0, 0, 2, 0] },
])('$before held from $start over $length becomes $after', ({ before, start, length, after }) => {
  expect(holdFrom(before, start, length)).toEqual(after);
});

// Shallower depths stay and stop the moved one 0.1 beyond them; deeper ones are pushed along.
it.each([
  { moved: 1, value: 0.5, after: [0.6, 0.7, 3] },
  { moved: 0, value: 3.3, after: [3.1, 3.2, 3.3] },
  { moved: 2, value: 1, after: [0.6, 2, 2.1] },
  { moved: 0, value: 0, after: [0.1, 2, 3] },
])('depth $moved set to $value gives $after', ({ moved, value, after }) => {
  expect(moveDepth([0.6, 2, 3], moved, value, 0.1, 3.3)).toEqual(after);
});
