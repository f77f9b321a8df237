import { hue, TURN, type Scene } from './canvas';

/** All colours wander over the screen, with a soft swell in them. */
export const rainbow: Scene = {
  ledId: 'rainbow',
  text: 'led_text11',
  speed: 98,
  frames: 60,
  draw: (canvas, time) =>
    canvas.fill((x, y) => {
      const swell = 0.72 + 0.28 * Math.sin(x / 4 + y * 0.9 + TURN * 2 * time);
      return hue(x / Math.max(21, canvas.cols) + y * 0.03 - time, 0.95, swell);
    }),
};
