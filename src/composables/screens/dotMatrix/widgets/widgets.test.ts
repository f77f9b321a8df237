/*
 * Checks the widgets by the frames they draw, without a screen. `draw` makes a frame readable as
 * text, `numbersOn` reads digits back from it, and the last test follows colours through
 * `encodeWidget` to their bytes.
 */
import { expect, test } from 'vitest';
import { SMALL_DIGITS } from '../glyphs';
import { encodeWidget } from '.';
import { clock } from './clock';
import { hearts } from './hearts';
import type { LiveWidget } from './liveWidget';
import { narrowMusic, wideMusic } from './music';
import { networkSpeed } from './networkSpeed';
import { cpu, gpu } from './processors';

/**
 * Stops at column 59, because the last four of the 63 hold the emblem, which is the same on all
 * wide signs.
 */
const draw = (frame: string[]) =>
  Array.from({ length: 5 }, (_, row) =>
    frame
      .slice(row * 63, row * 63 + 59)
      .map((color) => (color === '#000000' ? '.' : '#'))
      .join(''),
  );
const now = new Date(2026, 1, 3, 9, 5, 7);

test('the clock shows month, day and time', () => {
  expect(draw(clock.draw({ now }))).toEqual([
    '..#..###.###...###.###.....###.###...###.###...###.###..#..',
    '.#...#.#...#...#.#...#.....#.#.#.#.#.#.#.#...#.#.#...#...#.',
    '.#...#.#.###...#.#.###.###.#.#.###...#.#.###...#.#...#...#.',
    '.#...#.#.#.....#.#...#.....#.#...#.#.#.#...#.#.#.#...#...#.',
    '..#..###.###.#.###.###.....###.###...###.###...###...#..#..',
  ]);
});

/** The two numbers of a sign, as they can be read. */
function numbersOn(frame: string[]) {
  const rows = draw(frame);
  // Digits are three columns wide and begin four apart. A shape that matches no glyph yields
  // undefined, which makes the comparison fail.
  const digitAt = (left: number) => {
    const glyph = rows.map((row) => row.slice(left, left + 3)).join();
    return Object.keys(SMALL_DIGITS).find((digit) => SMALL_DIGITS[digit]!.join() === glyph);
  };
  return [15, 39].map((left) => `${digitAt(left)}${digitAt(left + 4)}`);
}

test.each([
  [networkSpeed, { network_upload: 5120, network_download: 1_048_576 }, ['05', '99']],
  [cpu, { cpuUsage: 9.6, cpuTemp: -12 }, ['09', '00']],
  [gpu, { gpuUsage: 100, gpuTemp: 61 }, ['99', '61']],
  [gpu, undefined, ['00', '00']],
])('figures have two digits: $0.ledId of $1', (widget, hardware, shown) => {
  expect(numbersOn(widget.draw({ now, hardware }))).toEqual(shown);
});

test('the hearts take turns from second to second', () => {
  const rowAt = (seconds: number) => draw(hearts.draw({ now: new Date(2026, 1, 3, 9, 5, seconds) }))[1];
  // Heart 0 is hollow at an even second and full at an odd one; its neighbour is the opposite.
  expect(rowAt(0)).toMatch(/^...#\.#\.#.#####.#\.#\.#/);
  expect(rowAt(1)).toMatch(/^...#####.#\.#\.#.#####/);
  expect(rowAt(2)).toBe(rowAt(0));
});

test('music lights the places that the service names, in the order of the wires', () => {
  const light = (row: number, col: number, keyCode: number, color: string) => ({
    row,
    col,
    keyCode,
    color,
    keyIndex: 0,
  });
  const music = [
    light(0, 0, 0, '#010000'),
    light(0, 1, 0, '#020000'),
    light(1, 0, 63, '#030000'),
    light(5, 0, 315, '#040000'),
  ];
  const lit = (widget: LiveWidget) => {
    const bytes = encodeWidget(widget, widget.draw({ now, music }));
    // The test colours have only a red part, so each lit byte is the first of its three, and `at /
    // 3` is the place on the wire.
    return [bytes.length, ...bytes.flatMap((value, at) => (value ? [[at / 3, value]] : []))];
  };
  // 63 * 5 * 3 makes 945 bytes. Row 1, column 0 comes fourteenth on the wire, and row 5 is off the
  // screen.
  expect(lit(wideMusic)).toEqual([945, [0, 1], [1, 2], [14, 3]]);
  expect(lit(narrowMusic)).toEqual([765, [0, 1], [51, 3]]);
});
