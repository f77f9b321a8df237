/*
 * Works out the height of the water for each column, then colours a pixel as sky or water by its
 * depth below that surface.
 */
import { chance, falloff, limit, mix, rgb, TURN, type Scene } from './canvas';

/** Two swells with foam on them, under a moon. */
export const oceanWaves: Scene = {
  ledId: 'spaceTime',
  text: 'led_text42',
  speed: 97,
  frames: 72,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    const moon = cols * 0.8;
    canvas.fill((x, y) => {
      // The long swell moves right and the short one left; both make whole turns in a loop, so the
      // last frame leads into the first.
      const surface =
        rows * 0.42 + 1.05 * Math.sin(x / 4.2 - TURN * 2 * time) + 0.6 * Math.sin(x / 2.3 + TURN * time + 1);
      const depth = y - surface;
      if (depth < -0.5) {
        const star = chance(x * 7 + y) > 0.94 ? 46 : 0;
        return rgb(3 + star, 5 + star, 24 + star);
      }
      const water = mix(rgb(0, 150, 190), rgb(0, 22, 110), limit(depth / (rows * 0.55)));
      const foam = falloff(depth, 0.9) * limit(0.55 + 0.45 * Math.sin(x / 2.1 - TURN * 2 * time));
      return mix(mix(water, rgb(225, 250, 255), foam), rgb(255, 230, 170), falloff(x - moon, 3) * 0.25);
    });
    canvas.add(moon, 0, rgb(255, 226, 150), 0.9);
  },
};
