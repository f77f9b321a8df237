/*
 * Paints a dim, twinkling sky for each frame and adds meteors that fall to the lower left, with
 * tails that fade from warm white to blue.
 */
import { chance, fraction, limit, mix, rgb, TURN, type Scene } from './canvas';

/** Shooting stars cross a starry sky. */
export const meteorShower: Scene = {
  ledId: 'meteor',
  text: 'led_text77',
  speed: 99,
  frames: 90,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    canvas.fill((x, y) => {
      const isStar = chance(x * 3 + y * 17) > 0.94;
      const light = isStar ? 0.2 + 0.3 * Math.sin(TURN * (time * 2 + chance(x + y))) ** 2 : 0;
      return mix(rgb(1, 1, 12), rgb(170, 190, 255), light);
    });
    const count = Math.max(2, Math.round(cols / 10));
    const length = Math.min(16, cols);
    for (let meteor = 0; meteor < count; meteor++) {
      // The way runs from 0 to 2 and only its first half is drawn, so a meteor pauses as long as
      // it falls.
      const way = fraction(time * 2 + (meteor + 0.6 * chance(meteor)) / count) * 2;
      if (way > 1) continue;
      const x = chance(meteor + 8) * (cols + length) - way * 2 * length + length / 2;
      const y = way * (rows + 5) - 1;
      for (let tail = 0; tail < length; tail++) {
        const color = mix(rgb(255, 240, 210), rgb(50, 80, 255), limit((tail * 2) / length));
        // The tail climbs at the slope of the fall: rows + 5 down for 2 * length across.
        canvas.add(x + tail, y - (tail * (rows + 5)) / (2 * length), color, (1 - tail / length) ** 1.4);
      }
    }
  },
};
