/*
 * Lays a dark blue gradient and adds drops whose column, speed and brightness follow from their
 * number, so that they stay the same from frame to frame.
 */
import { chance, falloff, fraction, mix, rgb, type Scene } from './canvas';

/** Rain at night; every drop ends in a small splash. */
export const rain: Scene = {
  ledId: 'rain',
  text: 'led_text85',
  speed: 99,
  frames: 60,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    canvas.fill((_, y) => mix(rgb(0, 2, 10), rgb(0, 10, 34), y / rows));
    for (let drop = 0; drop < cols * 0.8; drop++) {
      const x = Math.floor(chance(drop) * cols);
      // Whole falls in a loop, so that no drop jumps when it starts again.
      const falls = 2 + Math.floor(chance(drop + 7) * 3);
      // The path goes on below the last row, which leaves time for the splash.
      const y = fraction(time * falls + chance(drop + 31)) * (rows + 5) - 1;
      const near = 0.4 + 0.6 * chance(drop + 77);
      for (let tail = 0; tail < 3; tail++)
        if (y - tail < rows) canvas.add(x, y - tail, rgb(70, 150, 255), near * (1 - tail / 3));
      const splash = falloff(y - rows - 0.6, 1.4) * near;
      for (const side of [-1, 1]) canvas.add(x + side, rows - 1, rgb(150, 210, 255), splash * 0.6);
    }
  },
};
