/*
 * Opens a band of colours from the middle to both sides, with a bright shine at its moving edge,
 * then dims it. The phases follow one another by time: spark, opening, fading.
 */
import { falloff, hue, limit, rgb, type Scene } from './canvas';

/** A spark in the middle opens a curtain of colours, which fades. */
export const startup: Scene = {
  ledId: 'startup',
  text: 'led_text10',
  speed: 100,
  frames: 60,
  draw(canvas, time) {
    const middle = (canvas.cols - 1) / 2;
    const reach = middle + 4;
    // The edge moves from 0.12 to 0.57 of the loop and the fade lasts from 0.62 to 0.95, so the
    // curtain is fully open before it dims.
    const edge = limit((time - 0.12) / 0.45) * reach;
    const fade = 1 - limit((time - 0.62) / 0.33);
    canvas.fill((x, y) => {
      const distance = Math.abs(x - middle);
      const isOpen = limit(edge - distance);
      const color = hue(0.02 + (distance / reach) * 0.75, 0.9, fade * isOpen * (0.55 + 0.1 * (y % 2)));
      const shine = falloff(edge - distance, 2) * 230 * (time > 0.1 && edge < reach ? 1 : 0);
      return rgb(color.r + shine, color.g + shine * 0.85, color.b + shine * 0.7);
    });
    const spark = falloff(time - 0.08, 0.08);
    canvas.add(middle, (canvas.rows - 1) / 2, rgb(255, 220, 170), spark);
  },
};
