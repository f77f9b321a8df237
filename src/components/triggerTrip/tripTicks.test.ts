/*
 * Checks which half millimetres get a tick and where it stands, including ranges too short for
 * one.
 */
import { expect, it } from 'vitest';
import { tripTicks } from './tripTicks';

it.each([
  { min: 0.1, max: 3.3, labels: ['0.50', '1.00', '1.50', '2.00', '2.50', '3.00'] },
  { min: 0.5, max: 1, labels: ['0.50', '1.00'] },
  { min: 0.2, max: 0.4, labels: [] },
  { min: 1, max: 1, labels: [] },
])('marks every half millimetre from $min to $max', ({ min, max, labels }) => {
  expect(tripTicks(min, max).map(({ label }) => label)).toEqual(labels);
});

it('places ticks on the way between both ends', () => {
  // The first tick lies at (0.5 - 0.1) / 3.2 = 12.5 %; rounding hides floating-point noise.
  expect(tripTicks(0.1, 3.3).map(({ topPercent }) => Number(topPercent.toFixed(3)))).toEqual([
    12.5, 28.125, 43.75, 59.375, 75, 90.625,
  ]);
});
