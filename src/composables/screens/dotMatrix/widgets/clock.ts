/*
 * Draws five two-digit numbers into the gaps of `sign`, each given with the column of its first
 * digit.
 */
import { drawFigures, type LiveWidget } from './liveWidget';

const sign = [
  '..#.....................................................#..',
  '.#.................................#.........#...........#.',
  '.#.....................###...............................#.',
  '.#.................................#.........#...........#.',
  '..#..........#..........................................#..',
];

/** Month, day and time. */
export const clock: LiveWidget = {
  ledId: 'r5c63Datetime',
  text: 'tables_title6',
  cols: 63,
  // `getMonth` counts from 0, so February gives 1 + 1 and is shown as 02.
  draw: ({ now }) =>
    drawFigures(sign, [
      [5, now.getMonth() + 1],
      [15, now.getDate()],
      [27, now.getHours()],
      [37, now.getMinutes()],
      [47, now.getSeconds()],
    ]),
};
