/*
 * Paints the sky, roofs and windows pixel by pixel, then adds the cars to the bottom row, which is
 * kept dark as their road. Heights and colours come from the house's number, so a house keeps its
 * shape in every frame.
 */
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
      const house = Math.floor(x / 5);
      const top = Math.floor(chance(house + 2) * (rows - 1.5));
      if (y === rows - 1) return rgb(10, 8, 16);
      // A house takes four columns and the fifth is a gap where the sky shows down to the road.
      if (x % 5 === 4 || y < top) {
        const dusk = 0.25 + 0.1 * Math.sin(x / 8 + TURN * time);
        return mix(rgb(20, 0, 50), rgb(255, 20, 110), dusk * (y / (rows - 2)) + 0.04);
      }
      const roof = hue(0.5 + chance(house) * 0.4, 0.9, 0.55 + 0.35 * Math.sin(TURN * (time + chance(house))));
      if (y === top) return roof;
      const isLit = x % 5 < 4 && x % 2 === 0 && fraction(chance(x * 5 + y * 11) + time) > 0.35;
      return isLit ? rgb(200, 140, 30) : rgb(6, 8, 26);
    });
    for (let car = 0; car < 5; car++) {
      // Cars make one or two whole trips in a loop, from -4 to cols + 4, so they enter and leave
      // out of sight.
      const way = fraction(time * (1 + (car % 2)) + car / 5) * (cols + 8) - 4;
      const isRight = car % 2 === 0;
      const x = isRight ? way : cols - way;
      canvas.add(x, rows - 1, isRight ? rgb(255, 245, 210) : rgb(255, 20, 20));
      canvas.add(isRight ? x - 1 : x + 1, rows - 1, isRight ? rgb(90, 85, 70) : rgb(90, 0, 0));
    }
  },
};
