import { falloff, fraction, limit, rgb, type Scene } from './canvas';

const heart = ['.#.#.', '#####', '#####', '.###.', '..#..'];
/** How far the line leaves its level, from beat to beat. */
const pulse = [0, 0, 0.5, 0, 0, -0.6, 2, -2, 0.8, 0, 0, 0.6, 0.6, 0, 0, 0, 0, 0];

/** A heart, and the line that it draws. */
export const heartbeat: Scene = {
  ledId: 'heartbeat',
  text: 'led_text39',
  speed: 99,
  frames: 54,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    const middle = (rows - 1) / 2;
    const beat = fraction(time * 3);
    const strength = 0.35 + 0.65 * Math.max(falloff(beat - 0.1, 0.12), 0.7 * falloff(beat - 0.32, 0.16));
    const hasLine = cols > 20;
    canvas.stamp(heart, hasLine ? 2 : (cols - 5) / 2, middle - 2, {
      '#': rgb(255 * strength, 20 * strength, 50 * strength),
    });
    if (!hasLine) return;
    const start = 9;
    const length = cols - start - 1;
    const head = time * length;
    for (let x = 0; x < length; x++) {
      const behind = fraction((head - x) / length);
      const level = pulse[Math.floor((x / length) * 3 * pulse.length) % pulse.length]!;
      const light = limit(1 - behind * 1.15) ** 2;
      canvas.add(start + x, middle - limit(level, -middle, middle), rgb(255, 40, 70), light);
      if (behind * length < 1)
        canvas.add(start + x, middle - limit(level, -middle, middle), rgb(120, 190, 190));
    }
  },
};
