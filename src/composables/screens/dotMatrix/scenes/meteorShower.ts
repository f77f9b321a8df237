import { chance, fraction, mix, rgb, TURN, type Scene } from './canvas';

/** Shooting stars cross a starry sky. */
export const meteorShower: Scene = {
  ledId: 'meteor',
  text: 'led_text77',
  speed: 99,
  frames: 90,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    canvas.fill((x, y) => {
      const isStar = chance(x * 3 + y * 17) > 0.9;
      const light = isStar ? 0.2 + 0.3 * Math.sin(TURN * (time * 2 + chance(x + y))) ** 2 : 0;
      return mix(rgb(1, 1, 12), rgb(170, 190, 255), light);
    });
    const count = Math.max(2, Math.round(cols / 9));
    for (let meteor = 0; meteor < count; meteor++) {
      const way = fraction(time * 2 + meteor / count + 0.3 * chance(meteor)) * 2.4;
      if (way > 1) continue;
      const length = 9;
      const x = chance(meteor + 8) * (cols + rows) - way * 20 + 10;
      const y = way * (rows + 5) - 2;
      for (let tail = 0; tail < length; tail += 0.5) {
        const color = mix(rgb(255, 250, 235), rgb(40, 70, 255), tail / length);
        canvas.add(x + tail, y - tail * 0.4, color, 0.8 * (1 - tail / length) ** 1.5);
      }
    }
  },
};
