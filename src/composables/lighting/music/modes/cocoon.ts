/*
 * Draws the top edge, the right edge and the diagonal between them, sized by the smoothed level
 * and coloured by a slowly turning hue.
 */
import { follow, type MusicMode, ofHue, range } from '../musicMode';

/** "Light Cocoon Resonance": a triangle of light opens from the right edge. */
export const cocoon: MusicMode = ({ board: { rows, cols }, amplitude }, before, level) => {
  const smoothedLevel = follow(before, level, amplitude / 100);
  // Rounded up, so any level above 0 lights a column: 0.3 of 16 columns gives 5.
  const width = Math.ceil(smoothedLevel * cols);
  if (width === 0) return { state: { ...before, smoothedLevel }, cells: [] };

  // Each picture turns the hue by 1.8 degrees, a full circle after 200 pictures.
  const state = { ...before, smoothedLevel, huePhase: (before.huePhase + 0.005) % 1 };
  const colorAt = (hue: number) => ofHue(Math.round(state.huePhase * 360 + hue));
  const left = Math.max(0, cols - width);
  const right = cols - 1;
  const top = range(left, right).map((col) => ({ row: 0, col, color: colorAt((col / cols) * 120) }));
  const side = range(0, Math.ceil(smoothedLevel * rows) - 1).map((row) => ({
    row,
    col: right,
    color: colorAt(60 + (row / rows) * 120),
  }));
  // The longer side sets the number of steps, so the diagonal has no gaps.
  const steps = Math.max(right - left, rows - 1);
  // With a single cell steps is 0, and the divisions below would give NaN.
  const diagonal = range(0, steps ? steps : -1).flatMap((step) => {
    const col = Math.round(left + (step * (right - left)) / steps);
    const row = Math.round(rows - 1 - (step * (rows - 1)) / steps);
    const color = colorAt((step * 180) / steps);
    return [
      { row, col: col - 1, color },
      { row: row - 1, col, color },
      { row, col, color },
    ];
  });
  return { state, cells: [...top, ...side, ...diagonal] };
};
