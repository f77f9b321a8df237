/*
 * Pins down what an upload to a dot-matrix screen holds, its head and the order of its colours,
 * and how a text becomes frames. Small hand-made pictures go in, and the expected places follow
 * from the size of the screen.
 */
import { expect, test } from 'vitest';
import { encodeLedAnimation } from './ledAnimation';
import { buildTextFrames, textFrameCount } from './textFrames';

const frameWith = (lights: Record<number, string>, length: number) =>
  Array.from({ length }, (_, place) => lights[place] ?? '#000000');
const animation = (data: string[], speed = 100) => ({ ledId: '', name: '', speed, data });

test('wide screens are sent in strips of 14 columns, others row by row', () => {
  const wide = { cols: 63, rows: 5, screenKey: 'r5c63' };
  const lights = { 0: '#010000', 14: '#020000', 63: '#030000', 314: '#040000' };
  const { head, colors } = encodeLedAnimation(animation(frameWith(lights, 315)), wide);
  expect(head).toEqual([1, 0, 6, 0]);
  // Place 14 opens the second strip, after 14 × 5 = 70 lights. Place 63 opens the second row,
  // right after the 14 lights that the first strip has in row 0.
  expect([0, 70, 14, 314].map((place) => colors[place]!.r)).toEqual([1, 2, 3, 4]);

  const small = { cols: 7, rows: 7, screenKey: 'r7c7' };
  const sent = encodeLedAnimation(animation(frameWith({ 8: '#0A0B0C' }, 49 * 3)), small, 2);
  expect(sent.head).toEqual([2, 0, 6, 0]);
  expect(sent.colors).toHaveLength(98);
  expect(sent.colors[8]).toEqual({ r: 10, g: 11, b: 12 });
});

// Speeds beyond the range are held at its ends: 200 gives the 2 of 104, and -7 the 56 of 50.
test.each([
  [50, 56],
  [104, 2],
  [200, 2],
  [-7, 56],
])('speed %i is sent as a duration of %i', (speed, duration) => {
  const screen = { cols: 1, rows: 1, screenKey: '' };
  expect(encodeLedAnimation(animation(['#000000'], speed), screen).head[2]).toBe(duration);
});

const write = (text: string) => [...text].map((character) => ({ character, color: '#ffffff' }));
const draw = (frame: string[], cols: number) =>
  frame.map((color, place) => (color === '#ffffff' ? '#' : '.') + ((place + 1) % cols ? '' : '\n')).join('');

test('a text that fits stands still behind one dark column', () => {
  const [frame, ...more] = buildTextFrames(write('HI'), 14, 5);
  expect(more).toEqual([]);
  expect(`\n${draw(frame!, 14)}`).toBe(`
.#...#.#####..
.#...#...#....
.#####...#....
.#...#...#....
.#...#.#####..
`);
});

test('a longer text runs out of the screen, and one as wide as the screen is shown whole', () => {
  const frames = buildTextFrames(write('AB'), 7, 7);
  // The text enters at column 6, the rightmost, and moves one column a frame: 7 + 11 = 18, the
  // last one dark.
  expect(frames).toHaveLength(18);
  expect(frames[0]!.flatMap((color, place) => (color === '#ffffff' ? place : []))).toEqual([20, 27, 34, 41]);
  expect(frames.at(-2)).toContain('#ffffff');
  expect(frames.at(-1)).not.toContain('#ffffff');
  // Seven letters of 5 columns with 6 gaps make 41, which leaves no room for a dark column in
  // front.
  expect(textFrameCount(7, 41)).toBe(1);
  expect(draw(buildTextFrames(write('IIIIIII'), 41, 5)[0]!, 41).split('\n')[0]).toMatch(/^#{5}.*#{5}$/);
});
