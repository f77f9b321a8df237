/*
 * Paints water, then adds weed and bubbles, and stamps the fish last so that they cover the rest.
 * All movement repeats a whole number of times in a loop, which hides the seam.
 */
import { chance, fraction, hue, limit, mix, rgb, TURN, type Scene } from './canvas';

const toRight = ['#.##.', '####o', '#.##.'];
const toLeft = toRight.map((line) => [...line].toReversed().join(''));

/** Fish, weed and bubbles. */
export const fishTank: Scene = {
  ledId: 'fishTank',
  text: 'led_text73',
  speed: 97,
  frames: 108,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    canvas.fill((x, y) => {
      const light = 0.5 + 0.5 * Math.sin(x / 3 + y + TURN * time * 2);
      return mix(rgb(0, 34 + 26 * light, 70 + 24 * light), rgb(0, 8, 40), y / (rows - 1));
    });
    for (let x = 2; x < cols; x += 6) {
      const height = 2 + Math.floor(chance(x) * 2);
      // The sway grows with the height, so the root stays in place.
      for (let up = 0; up < height; up++)
        canvas.add(x + 0.45 * up * Math.sin(TURN * time * 2 + x), rows - 1 - up, rgb(0, 140, 50), 0.8);
    }
    for (let bubble = 0; bubble < cols / 8; bubble++) {
      const rise = fraction(time * 3 + chance(bubble));
      canvas.add(chance(bubble + 5) * cols, rows * (1 - rise), rgb(150, 220, 255), limit(1.2 - rise) * 0.7);
    }
    const count = Math.max(1, Math.round(cols / 13));
    for (let fish = 0; fish < count; fish++) {
      const isRight = fish % 2 === 0;
      // Runs from -6 to cols + 4. A fish is 5 wide, so it is wholly off the screen when it wraps
      // around.
      const way = fraction(time + fish / count) * (cols + 10) - 6;
      // Spreads the fish over three lanes: with 5 rows they start at rows 0, 1 and 2.
      const y = (fish % 3) * ((rows - 3) / 2) + 0.5 * Math.sin(TURN * (time * 3 + fish / 3));
      const ink = { '#': hue(0.02 + fish * 0.17, 0.9), o: rgb(255, 255, 255) };
      canvas.stamp(isRight ? toRight : toLeft, isRight ? way : cols - 5 - way, y, ink);
    }
  },
};
