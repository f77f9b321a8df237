/*
 * Lights a bar from the left in each row; the smoothed level scales them all, and three sines of
 * unlike pace vary their lengths.
 */
import { advance, follow, type MusicMode, ofHue, range } from '../musicMode';

/** "Row Wave Rhythm": each row is a bar of its own, from the left. */
export const rowBars: MusicMode = ({ board: { rows, cols }, amplitude }, before, level) => {
  const state = {
    ...before,
    smoothedLevel: follow(before, level, (amplitude / 100) * 0.8),
    wavePhase: advance(before.wavePhase, 0.02, 2 * Math.PI),
    huePhase: (before.huePhase + 0.01) % 1,
  };
  const strength = Math.min(1, state.smoothedLevel);
  const cells = range(0, rows - 1).flatMap((row) => {
    const x = 123.456 * row + 10 * state.wavePhase;
    const swing = (speed: number) => 0.5 * Math.sin(speed * x) + 0.5;
    // The weights add up to 1, so mix stays between 0 and 1.
    const mix = 0.3 * swing(1) + 0.6 * swing(1.618) + 0.1 * swing(2.718);
    // 17 columns at strength 1 and mix 0.5 give 10.2, so 10 keys; a length of 0 paints nothing.
    const length = Math.min(cols, Math.floor(strength * cols * 1.2 * mix));
    const color = ofHue(state.huePhase * 360 + (row / rows) * 180);
    return range(0, length - 1).map((col) => ({ row, col, color }));
  });
  return { state, cells };
};
