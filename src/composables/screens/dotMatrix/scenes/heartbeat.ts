/*
 * Stamps a heart that brightens three times in a loop and, on screens wider than 20 columns, draws
 * a pulse line beside it. The line holds three beats as well, and its bright head crosses it once
 * in a loop with a fading trail.
 */
import { falloff, fraction, limit, mix, rgb, type Scene } from './canvas';

const heart = ['.#.#.', '#####', '#####', '.###.', '..#..'];
/** How far the line leaves its level, from beat to beat. */
const pulse = [0, 0, 0, 1, 0, 0, 2, -2, 0, 0, 0, 1, 1, 0, 0, 0, 0, 0];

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
    // A strong beat at 0.1 and a weaker one at 0.32; between them the heart keeps 0.35 of its
    // light.
    const strength = 0.35 + 0.65 * Math.max(falloff(beat - 0.1, 0.12), 0.7 * falloff(beat - 0.32, 0.16));
    const hasLine = cols > 20;
    canvas.stamp(heart, hasLine ? 2 : (cols - 5) / 2, middle - 2, {
      '#': rgb(255 * strength, 20 * strength, 50 * strength),
    });
    if (!hasLine) return;
    const start = 9;
    const length = cols - start - 1;
    const head = time * length;
    const levelAt = (x: number) => {
      const level = pulse[Math.floor((x / length) * 3 * pulse.length) % pulse.length]!;
      return Math.round(middle - limit(level, -middle, middle));
    };
    for (let x = 0; x < length; x++) {
      // 0 at the head, growing to the left; columns ahead of it wrap around to the faint end of
      // the trail.
      const behind = fraction((head - x) / length);
      const [y, before] = [levelAt(x), levelAt(Math.max(0, x - 1))];
      const color = mix(rgb(255, 40, 70), rgb(255, 235, 235), falloff(behind * length, 1.5));
      // A jump is drawn as a line from level to level.
      const [top, bottom] = y < before ? [y, before - 1] : [Math.min(y, before + 1), y];
      for (let row = top; row <= bottom; row++)
        canvas.add(start + x, row, color, limit(1 - behind * 1.15) ** 2);
    }
  },
};
