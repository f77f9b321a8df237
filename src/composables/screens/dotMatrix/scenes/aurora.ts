/*
 * Computes each light from sine waves over place and time. Time enters in whole turns, so the last
 * moment meets the first without a jump.
 */
import { limit, mix, rgb, TURN, type Scene } from './canvas';

/** Curtains of green and violet light. */
export const aurora: Scene = {
  ledId: 'aurora',
  text: 'led_text12',
  speed: 94,
  frames: 90,
  draw(canvas, time) {
    const { rows } = canvas;
    canvas.fill((x, y) => {
      const sway = 4 * Math.sin(TURN * time + x / 9);
      const curtain =
        0.5 +
        0.3 * Math.sin((x + sway) / 3.1 + TURN * time) +
        0.2 * Math.sin((x - sway) / 1.7 - TURN * 2 * time);
      // The depth at which a curtain is brightest, between 0.2 and 0.9 of the way down.
      const height = 0.55 + 0.35 * Math.sin(x / 7 - TURN * time);
      const depth = y / (rows - 1);
      const strength = limit(curtain) ** 1.6 * limit(1.15 - Math.abs(depth - height) * 1.3);
      const color = mix(rgb(150, 40, 255), rgb(20, 255, 120), limit(depth * 1.4 + 0.2 * Math.sin(x / 11)));
      return mix(rgb(0, 2, 12), color, strength);
    });
  },
};
