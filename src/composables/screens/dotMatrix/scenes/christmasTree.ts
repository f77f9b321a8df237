/*
 * Layers a scene from back to front: night sky, falling snow, then trees. Snow is added to the
 * sky's light, while the stamped trees replace what lies behind them.
 */
import { chance, falloff, fraction, hue, mix, rgb, TURN, type Scene } from './canvas';

const tree = ['..*..', '..#..', '.#o#.', 'o#o#o', '..|..'];
const SPACE = 9;

/** Trees with coloured lights in falling snow. */
export const christmasTree: Scene = {
  ledId: 'tree',
  text: 'led_text13',
  speed: 96,
  frames: 60,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    canvas.fill((_, y) => mix(rgb(2, 3, 18), rgb(8, 14, 40), y / rows));
    for (let flake = 0; flake < cols / 2; flake++) {
      // Runs from -1 to rows, so a flake wraps around while it is out of sight.
      const y = fraction(chance(flake) + time * (1 + (flake % 2))) * (rows + 1) - 1;
      const sway = Math.sin((time + chance(flake + 50)) * TURN) * 0.8;
      canvas.add(fraction(chance(flake + 90)) * cols + sway, y, rgb(120, 130, 160), 0.7);
    }
    const count = Math.max(1, Math.floor(cols / SPACE));
    // Centres the row of trees, each 5 wide: 63 columns hold 7, from column 2 to column 60.
    const start = (cols - (count - 1) * SPACE - 5) / 2;
    for (let at = 0; at < count; at++) {
      const blink = Math.floor(time * 6 + at) % 3;
      canvas.stamp(tree, start + at * SPACE, rows - 5, {
        '*': mix(rgb(120, 80, 0), rgb(255, 220, 80), 0.5 + 0.5 * Math.sin(TURN * (time * 3 + at / 3))),
        '#': rgb(0, 120 + 30 * falloff(blink - 1, 1), 28),
        o: hue(blink / 3 + at * 0.13, 0.95),
        '|': rgb(96, 44, 10),
      });
    }
  },
};
