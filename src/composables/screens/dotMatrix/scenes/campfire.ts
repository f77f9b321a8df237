/*
 * Turns a heat value for each light into a flame colour, then adds sparks. The fill comes first
 * because it overwrites what is there.
 */
import { chance, fraction, limit, mix, rgb, TURN, type Scene } from './canvas';

const embers = rgb(90, 8, 0);
const flame = rgb(255, 90, 0);
const core = rgb(255, 214, 90);

/** Flames all along the screen, with sparks above them. */
export const campfire: Scene = {
  ledId: 'campfire',
  text: 'led_text83',
  speed: 99,
  frames: 72,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    canvas.fill((x, y) => {
      const lick =
        0.5 +
        0.2 * Math.sin(x * 0.9 + TURN * 3 * time + 2 * Math.sin(x / 5 + TURN * time)) +
        0.18 * Math.sin(x * 1.9 - TURN * 5 * time) +
        0.14 * Math.sin(x * 0.37 + TURN * 2 * time);
      // The bottom row loses nothing and each row above it 1 / rows more, so only strong licks
      // reach the top.
      const heat = limit(lick * 1.35 - (rows - 1 - y) / rows);
      const warm = mix(rgb(0, 0, 0), embers, limit(heat * 6));
      // The flame is at its full colour at a heat of 0.5, just where the core begins to show.
      return mix(mix(warm, flame, limit(heat * 2.4 - 0.2)), core, limit(heat * 1.9 - 0.95));
    });
    for (let spark = 0; spark < cols / 7; spark++) {
      const age = fraction(time * (1 + (spark % 2)) + chance(spark));
      const x = chance(spark + 40) * cols + 1.5 * Math.sin(age * TURN);
      canvas.add(x, rows * (0.8 - age), rgb(255, 150, 50), (1 - age) * 0.8);
    }
  },
};
