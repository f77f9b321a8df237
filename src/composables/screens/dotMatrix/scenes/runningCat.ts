/*
 * Moves a cat drawn from text patterns across a night sky once in a loop, with a firefly kept a
 * few columns ahead of it. Both positions come from the same x, so a change to the cat's path
 * moves the firefly too.
 */
import { chance, fraction, mix, rgb, TURN, type Scene } from './canvas';

/**
 * Four poses of 5 rows and 13 columns; LENGTH must match their width.
 */
const cat = [
  ['.........#.#.', '#........###.', '.########o##.', '..#######w...', '.#.#....#.#..'],
  ['#........#.#.', '#........###.', '.########o##.', '..#######w...', '..#.#..#.#...'],
  ['.........#.#.', '.#.......###.', '#.#######o##.', '..#######w...', '...##..##....'],
  ['.........#.#.', '#........###.', '.########o##.', '..#######w...', '..#.#..#..#..'],
];
const LENGTH = 13;
/**
 * 18 strides of 4 poses make 72 changes over 108 frames, so a pose lasts a frame and a half.
 */
const STRIDES = 18;

/** A cat that chases a firefly through the night. */
export const runningCat: Scene = {
  ledId: 'cat',
  text: 'led_text95',
  speed: 99,
  frames: 108,
  minCols: 24,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    canvas.fill((x, y) => {
      const twinkle = chance(x * 13 + y * 5) > 0.93 && y < rows - 1;
      const light = twinkle ? 40 + 50 * Math.sin(TURN * (time * 2 + chance(x))) ** 2 : 0;
      const grass = y === rows - 1 ? 16 + 14 * chance(x) : 0;
      return rgb(light, light + grass, light * 1.2 + 8);
    });
    // On 24 columns the road is 51 long: x goes from -13 to almost 38, so the cat starts and ends
    // out of sight.
    const road = cols + LENGTH + 14;
    const x = time * road - LENGTH;
    const ink = { '#': rgb(255, 122, 24), o: rgb(60, 255, 120), w: rgb(255, 225, 190) };
    canvas.stamp(cat[Math.floor(time * STRIDES * cat.length) % cat.length]!, x, rows - 5, ink);

    const flight = fraction(time * 5);
    const glow = mix(rgb(120, 140, 0), rgb(235, 255, 70), 0.5 + 0.5 * Math.sin(TURN * time * 9));
    canvas.add(
      x + LENGTH + 5 + 2 * Math.sin(TURN * time * 3),
      rows - 3.4 + 1.4 * Math.sin(TURN * flight),
      glow,
    );
  },
};
