/*
 * Composes one picture for the keyboard in two layers: a background pattern fills the grid, then
 * the music mode returns single coloured cells that are laid over it. The mode's state goes in and
 * comes back out, so the caller must pass the returned state to the next picture.
 */
import type { KeyboardConfig } from '@/config/deviceConfig';
import { createKeyColorGrid, type KeyColorGrid } from '../streams/keyColorGrid';
import { musicBackgrounds } from './backgrounds';
import type { MusicBoard } from './board';
import type { MusicMode, MusicState } from './musicMode';

export interface MusicFrameInput {
  draw: MusicMode | undefined;
  state: MusicState;
  /** From 0 to 1. */
  level: number;
  hueAngle: number;
  /** From 1 to 100. */
  amplitude: number;
  /** Number of a background. */
  backmode: number;
  /** From 1 to 100. */
  brightness: number;
  random?: () => number;
}

/** One picture: the background and, unless all is silent, what the mode paints over it. */
export function drawMusicFrame(
  config: Pick<KeyboardConfig, 'keyList' | 'musicConfig'>,
  board: MusicBoard,
  { draw, state, level, hueAngle, amplitude, backmode, brightness, random = Math.random }: MusicFrameInput,
): { grid: KeyColorGrid; state: MusicState } {
  let grid = createKeyColorGrid(config);
  const background = musicBackgrounds.find(({ value }) => value === backmode);
  const pattern = background?.pattern?.(board, hueAngle, brightness);
  if (pattern) grid = grid.map((cells, row) => cells.map((_, col) => pattern(row, col)));
  // In silence the state is returned unchanged, so smoothing and phases stand still until sound
  // returns.
  if (!draw || level === 0) return { grid, state };

  const picture = draw({ board, grid, amplitude, brightness, hueAngle, random }, state, level);
  // Painting goes to a copy, so the grid handed to the mode remains the plain background.
  const lit = grid.map((cells) => [...cells]);
  // Modes may return cells beyond the edges, which are dropped here; where cells overlap, the last
  // one wins.
  for (const { row, col, color } of picture.cells)
    if (lit[row] && col >= 0 && col < board.cols) lit[row][col] = color;
  return { grid: lit, state: picture.state };
}
