/*
 * Draws both rates of the companion service into the gaps of `sign`, at columns 15 and 39.
 */
import { drawFigures, type LiveWidget } from './liveWidget';

const sign = [
  '......#..................#.......................#.........',
  '......#.................###......................#.........',
  '....#.#................#.#.#.#.#.#.............#.#.#.......',
  '....#.#..................#......................###........',
  '..#.#.#..................#.......................#.........',
];

/** Upload and download in kilobytes a second. */
export const networkSpeed: LiveWidget = {
  ledId: 'r5c63NetworkSpeed',
  text: 'led_text53',
  cols: 63,
  source: 'hardware',
  // 5120 bytes are shown as 05; 1,048,576 would be 1024 and stops at 99. Without figures both read
  // 00.
  draw: ({ hardware }) =>
    drawFigures(sign, [
      [15, (hardware?.network_upload ?? 0) / 1024],
      [39, (hardware?.network_download ?? 0) / 1024],
    ]),
};
