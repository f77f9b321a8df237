/*
 * Draws an arrow that grows from the right edge and, over it, a heart read from a text picture.
 * The smoothed level sets the arrow's length and the heart's brightness, while the hue drifts on
 * from frame to frame.
 */
import type { GridPosition } from '@/config/deviceConfig';
import { follow, middleRowsOf, type MusicMode, ofHue, painted, range } from '../musicMode';

const readHeart = (picture: string): GridPosition[] =>
  picture
    .split('\n')
    .flatMap((line, row) => [...line].flatMap((mark, col) => (mark === '#' ? { row, col } : [])));

/**
 * slice(1) drops the newline that opens the literal, or the heart would sit a row lower. Leading
 * spaces count as columns.
 */
const lowHeart = readHeart(
  `
    ##  ##
   #######
    #####
      ##`.slice(1),
);
const heart = readHeart(
  `
    ##  ##
   ########
    #####
     ###
      ##`.slice(1),
);

/** On tall keyboards it stands one row lower. */
function heartFor(rows: number) {
  if (rows < 6) return lowHeart;
  return rows === 6 ? heart : heart.map(({ row, col }) => ({ row: row + 1, col }));
}

/** "Light Arrow Piercing": an arrow flies in from the right, through a heart that beats. */
export const heartAndArrow: MusicMode = ({ board, amplitude }, before, level) => {
  const state = {
    ...before,
    smoothedLevel: follow(before, level, amplitude / 100),
    huePhase: (before.huePhase + 0.005) % 1,
  };
  const strength = Math.min(1, state.smoothedLevel);
  const hue = state.huePhase * 360;
  const { r, g, b } = ofHue(hue);
  const boosted = (channel: number) => Math.min(255, Math.floor(channel * (1 + 0.2 * strength)));

  // With 17 columns, strength 0.5 and amplitude 100, 0.6 of the width is 10.2, so 11 columns
  // light, from 6 to 16.
  const length = Math.ceil(Math.min(1, strength + amplitude / 1000) * board.cols);
  const arrow = middleRowsOf(board).flatMap((row) =>
    range(board.cols - length, board.cols - 1).map((col) => ({ row, col })),
  );
  return {
    state,
    cells: [
      ...painted(arrow, ofHue(hue + 180)),
      ...painted(heartFor(board.rows), { r: boosted(r), g: boosted(g), b: boosted(b) }),
    ],
  };
};
