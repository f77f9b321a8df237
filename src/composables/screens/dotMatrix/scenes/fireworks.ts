/*
 * Gives each rocket its own place, height and colour from seeded chance, so that they hold from
 * frame to frame. Its age decides what is drawn: a climb, a burst, or nothing until the next
 * start.
 */
import { chance, fraction, hue, limit, mix, rgb, TURN, type Scene } from './canvas';

const SPARKS = 14;

/** Rockets rise, burst and glow out. */
export const fireworks: Scene = {
  ledId: 'fireworks',
  text: 'led_text78',
  speed: 98,
  frames: 90,
  draw(canvas, time) {
    const { cols, rows } = canvas;
    const count = Math.max(2, Math.round(cols / 7));
    for (let rocket = 0; rocket < count; rocket++) {
      // Each rocket flies twice in a loop, at its own offset.
      const age = fraction(time * 2 + chance(rocket + 3));
      const x = ((rocket + 0.5 + 0.5 * (chance(rocket) - 0.5)) * cols) / count;
      const top = rows * (0.25 + 0.25 * chance(rocket + 9));
      if (age < 0.22) {
        const y = rows - (age / 0.22) * (rows - top);
        canvas.add(x, y, rgb(255, 190, 110));
        canvas.add(x, y + 1, rgb(120, 60, 20));
        continue;
      }
      const burst = (age - 0.22) / 0.6;
      // Beyond an age of 0.82 the rocket is dark. This also keeps 1 - burst from going negative,
      // whose fractional power below would be NaN.
      if (burst > 1) continue;
      const size = 4.6 * (1 - (1 - burst) ** 3);
      const color = mix(rgb(255, 255, 235), hue(chance(rocket + 21), 0.85), limit(burst * 5));
      for (let spark = 0; spark < SPARKS; spark++) {
        const angle = (spark / SPARKS) * TURN;
        const reach = size * (0.55 + 0.45 * chance(spark * 3 + rocket));
        const glitter = burst > 0.5 ? 0.4 + 0.6 * chance(spark + Math.floor(time * 90)) : 1;
        canvas.add(
          x + Math.cos(angle) * reach,
          top + Math.sin(angle) * reach * 0.6 + burst ** 2 * 1.6,
          color,
          (1 - burst) ** 1.3 * glitter,
        );
      }
    }
  },
};
