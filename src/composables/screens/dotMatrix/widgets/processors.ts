/*
 * Two widgets of the same build: each puts a load at column 15 and a temperature at column 39 of
 * its own sign, with figures from the companion service.
 */
import { drawFigures, type LiveWidget } from './liveWidget';

const cpuSign = [
  '...#..#.................#..#...................#.###.......',
  '...####................#..#......................#.........',
  '..##..##.................#...#.#.#...............#.........',
  '...####.................#..#.....................#.........',
  '...#..#................#..#......................###.......',
];

const gpuSign = [
  '....#...................#..#...................#.###.......',
  '...###.................#..#......................#.........',
  '..##.##..................#...#.#.#...............#.........',
  '...###..................#..#.....................#.........',
  '....#..................#..#......................###.......',
];

/** Load and temperature of the processor. */
export const cpu: LiveWidget = {
  ledId: 'r5c63CPU',
  text: 'led_text51',
  cols: 63,
  source: 'hardware',
  // Fractions are cut off and negative values become 0: a load of 9.6 reads 09, a temperature of
  // -12 reads 00.
  draw: ({ hardware }) =>
    drawFigures(cpuSign, [
      [15, hardware?.cpuUsage],
      [39, hardware?.cpuTemp],
    ]),
};

/** Load and temperature of the graphics processor. */
export const gpu: LiveWidget = {
  ledId: 'r5c63GPU',
  text: 'led_text52',
  cols: 63,
  source: 'hardware',
  // There is room for two digits, so a full load of 100 reads 99; a missing figure reads 00.
  draw: ({ hardware }) =>
    drawFigures(gpuSign, [
      [15, hardware?.gpuUsage],
      [39, hardware?.gpuTemp],
    ]),
};
