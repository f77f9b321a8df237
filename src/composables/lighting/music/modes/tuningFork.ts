/*
 * Draws two slanting prongs whose length, gap and quiver grow with the smoothed level. The mode
 * first works out the next state and the frame's measures, then has both prongs pushed into one
 * shared list, where later cells cover earlier ones. Random numbers are drawn anew each frame, so
 * the same state can give different pictures.
 */
import type { Rgb } from '@/records/deviceRecord';
import {
  advance,
  dimmed,
  follow,
  type MusicMode,
  type MusicScene,
  ofHue,
  type PaintedCell,
  range,
} from '../musicMode';

interface Prong {
  start: number;
  length: number;
  thickness: number;
  /** The right prong is drawn one column further right. */
  shift: 0 | 1;
  color: Rgb;
}

/** One prong runs down and to the left, and quivers the more the louder it is. */
function quiver(
  { grid, random }: MusicScene,
  phase: number,
  strength: number,
  prong: Prong,
  cells: PaintedCell[],
) {
  const wiggle = 0.8 * strength;
  const reach = (2 * random() - 1) * wiggle;
  const frequency = 0.2 + 0.4 * strength + 0.1 * random() * wiggle;
  const start = phase + (random() - 0.5) * wiggle;
  // For strengths up to 1 the product stays within 0.8 * 1.2 = 0.96, so flooring gives 0 or -1: a
  // cell stays put or moves up one row.
  const shiftOf = (step: number, noise: number) =>
    strength > 0.1
      ? Math.floor(reach * (Math.sin(step * frequency + start) + noise * (random() - 0.5) * wiggle))
      : 0;
  const isFree = (row: number, col: number) => {
    const last = cells.findLast((cell) => cell.row === row && cell.col === col);
    return !(last?.color ?? grid[row]?.[col])?.r;
  };

  for (const step of range(0, prong.length - 1)) {
    const col = prong.start - step;
    const row = step + shiftOf(step, 0.5);
    for (const part of range(0, prong.thickness - 1))
      cells.push({ row, col: col + prong.shift + part, color: prong.color });
    // There is no trail below strength 0.5, one cell from there on and two at 1, dimmed to 0.3 and
    // 0.1 of the colour.
    for (const back of range(1, Math.min(2, Math.floor(2 * strength)))) {
      const trail = { row: step - back + shiftOf(step - back, 0.3), col: col + back };
      if (isFree(trail.row, trail.col))
        cells.push({ ...trail, color: dimmed(prong.color, 0.5 - 0.2 * back) });
    }
  }
}

/** "Tuning Fork Vibration": two prongs spread and quiver with the sound. */
export const tuningFork: MusicMode = (scene, before, level) => {
  const { board, amplitude, random } = scene;
  const strength = follow(before, level, amplitude / 100);
  const state = {
    ...before,
    smoothedLevel: strength,
    forkPhase: advance(before.forkPhase, 0.1, 2 * Math.PI),
    huePhase: (before.huePhase + 0.005 + 0.01 * strength) % 1,
  };
  const middle = Math.floor(board.cols / 2);
  const jitter = 0.015 * strength * (random() - 0.5);
  // With 17 columns, strength 1 and random at 0.5, the length is 6.4 cut to 6 and the gap 5.95 cut
  // to 5, so the prongs start at columns 2 and 14.
  const length = Math.floor(Math.max(2, middle * (0.2 + 0.6 * strength + jitter)));
  const gap = Math.floor(strength * board.cols * (0.35 + 0.15 * (random() - 0.5)));
  const thickness = gap > 2 ? 3 : 2;
  const colorAt = (hue: number) => ofHue(Math.round(state.huePhase * 360 + hue + 60 * strength));

  const cells: PaintedCell[] = [];
  const prongs: Prong[] = [
    { start: middle - 1 - gap, length, thickness, shift: 0, color: colorAt(0) },
    { start: middle + 1 + gap, length, thickness, shift: 1, color: colorAt(180) },
  ];
  for (const prong of prongs) quiver(scene, state.forkPhase, strength, prong, cells);
  return { state, cells };
};
