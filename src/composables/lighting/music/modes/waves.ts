import type { Rgb } from '@/records/deviceRecord';
import type { MusicBoard } from '../board';
import {
  advance,
  dimmed,
  follow,
  middleRowsOf,
  type MusicMode,
  type MusicState,
  ofHue,
  type PaintedCell,
  range,
} from '../musicMode';

/** A column's crest, `offset` rows from the middle, with fainter light between the two. */
function crest(board: MusicBoard, col: number, offset: number, color: Rgb): PaintedCell[] {
  const steps = Math.min(3, Math.abs(offset));
  return middleRowsOf(board).flatMap((middle) => [
    { row: middle + offset, col, color },
    ...range(1, steps)
      .filter((step) => step !== Math.abs(offset))
      .map((step) => ({
        row: middle + step * Math.sign(offset),
        col,
        color: dimmed(color, (1 - step / (steps + 1)) * 0.6),
      })),
  ]);
}

/** A wave from a column on to the right, flatter the further it gets. */
function wave(
  board: MusicBoard,
  state: MusicState,
  amplitude: number,
  from: number,
  swing: number,
  fall: number,
) {
  const { cols } = board;
  return range(from, cols - 1).flatMap((col) => {
    const height =
      Math.sin(state.wavePhase + (2 * Math.PI * col) / cols) *
      swing *
      Math.max(0.3, amplitude / 50) *
      (1 - (col / (cols - 1)) ** fall);
    return crest(board, col, Math.round(height), ofHue((col / cols + state.huePhase) * 360));
  });
}

const moveOn = (state: MusicState): MusicState => ({
  ...state,
  wavePhase: advance(state.wavePhase, 0.5, 2 * Math.PI),
  huePhase: (state.huePhase + 0.02) % 1,
});

/** "Firefly Trail": a wave over the whole width. */
export const fireflies: MusicMode = ({ board, amplitude }, before, level) => {
  const state = moveOn(before);
  return { state, cells: wave(board, state, amplitude, 0, 1 + 2 * level, 0.8) };
};

/** "Curvature Legacy Track": a wave that grows from the right with the sound. */
export const growingWave: MusicMode = ({ board, amplitude }, before, level) => {
  const state = { ...moveOn(before), smoothedLevel: follow(before, level, 0.2) };
  const strength = Math.min(1, state.smoothedLevel);
  const quarter = Math.floor(board.cols / 4);
  const width = quarter + Math.floor((board.cols - quarter) * strength);
  const swing = Math.max(2, Math.floor(board.rows / 2.5) * 0.6) * (1 + strength);
  return { state, cells: wave(board, state, amplitude, board.cols - width, swing, 1.2) };
};
