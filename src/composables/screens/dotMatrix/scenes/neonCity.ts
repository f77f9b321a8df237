import { chance, fraction, hue, mix, rgb, TURN, type Scene } from './canvas';

/** A skyline with lit windows, a neon sky behind it and cars below. */
export const neonCity: Scene = {
  ledId: 'city',
  text: 'led_text43',
  speed: 97,
  frames: 96,
  minCols: 24,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    canvas.fill((x, y) => {
      const house = Math.floor(x / 4);
      const isGap = x % 4 === 3 && chance(house + 60) > 0.4;
      const top = Math.floor(chance(house + 2) * (rows - 2));
      const sky = mix(rgb(90, 0, 120), rgb(255, 30, 110), y / rows);
      const glow = 0.18 + 0.1 * Math.sin(x / 6 + TURN * time);
      if (isGap || y < top) return mix(rgb(6, 0, 20), sky, glow);
      if (y === rows - 1) return rgb(6, 6, 10);
      const window = chance(x * 5 + y * 11);
      const isLit = window > 0.45 && fraction(window * 9 + time) > 0.2;
      return isLit ? hue(window > 0.8 ? 0.5 : 0.11, 0.75, 0.6) : rgb(8, 8, 22);
    });
    for (let car = 0; car < 5; car++) {
      const way = fraction(time * (1 + (car % 2)) + car / 5) * (cols + 8) - 4;
      const isRight = car % 2 === 0;
      const x = isRight ? way : cols - way;
      canvas.add(x, rows - 1, isRight ? rgb(255, 245, 210) : rgb(255, 20, 20));
      canvas.add(isRight ? x - 1 : x + 1, rows - 1, isRight ? rgb(90, 85, 70) : rgb(90, 0, 0));
    }
  },
};
