/*
 * Paints four coloured lines through the board's centre, turning four degrees a frame, with the
 * smoothed level setting their reach.
 */
import { reachOf } from '../board';
import { advance, follow, type MusicMode, range } from '../musicMode';

/**
 * The offsets stop at 135 because a line runs to both sides of the centre: 180 would cover the
 * first one again.
 */
const lines = [
  { offset: 0, color: { r: 0, g: 255, b: 0 } },
  { offset: 45, color: { r: 0, g: 0, b: 255 } },
  { offset: 90, color: { r: 255, g: 255, b: 0 } },
  { offset: 135, color: { r: 255, g: 0, b: 0 } },
];

/** "Dust Glow Spiral": four lines turn around the centre and grow with the sound. */
export const spiral: MusicMode = ({ board, amplitude }, before, level) => {
  const state = {
    ...before,
    smoothedLevel: follow(before, level, amplitude / 100),
    spinAngle: advance(before.spinAngle, 4, 360),
  };
  const strength = Math.min(1, state.smoothedLevel);
  const half = Math.max(1, reachOf(board) * strength);
  const { row, col } = board.centre;
  const cells = lines.flatMap(({ offset, color }) => {
    const angle = ((offset + state.spinAngle) * Math.PI) / 180;
    return range(0, Math.floor(half * 4)).map((step) => {
      // With strength 1 and half 4, steps 0 to 16 run from -4 to 4, half a row apart.
      const along = strength * (step / 2 - half);
      return {
        row: Math.round(row - Math.sin(angle) * along),
        col: Math.round(col + 2 * Math.cos(angle) * along),
        color,
      };
    });
  });
  return { state, cells };
};
