import type { GridPosition, KeyboardConfig, VolcanoTable } from '@/config/deviceConfig';
import { pictureWidthOf } from '../streams/keyColorGrid';
import { ringTableOf, twinRingsFor } from './ringTables';
import { volcanoTableOf } from './volcanoTables';

/** A keyboard as the music sees it. */
export interface MusicBoard {
  rows: number;
  cols: number;
  keyCount: number;
  centre: GridPosition;
  /** The centre of the rings, then each ring, from the inside out. */
  rings: GridPosition[][];
  twinRings: { left: GridPosition[][]; right: GridPosition[][] };
  /** Without one, the heaps are as wide as the number of keys suggests. */
  volcano: VolcanoTable | undefined;
}

export type Size = Pick<MusicBoard, 'rows' | 'cols' | 'centre'>;

const middleOf = (count: number) => (count % 2 ? Math.floor(count / 2) : count / 2 - 1);

const cellsOf = ({ rows, cols }: Size): GridPosition[] =>
  Array.from({ length: rows * cols }, (_, index) => ({ row: Math.floor(index / cols), col: index % cols }));

const distance = (a: GridPosition, b: GridPosition) => Math.hypot(a.row - b.row, a.col - b.col);

/** How far the farthest place is from the centre. */
export const reachOf = (size: Size) =>
  Math.max(0, ...cellsOf(size).map((cell) => distance(cell, size.centre)));

/** Rings by distance, for keyboards without a table of their own. */
function ringsByDistance(size: Size): GridPosition[][] {
  const reach = reachOf(size);
  const rings: GridPosition[][] = Array.from({ length: Math.max(4, Math.ceil(reach)) }, () => []);
  for (const cell of cellsOf(size)) {
    const away = distance(cell, size.centre);
    if (away > 0) rings[Math.floor((away / reach) * (rings.length - 0.01))]?.push(cell);
  }
  // Two corners of the innermost ring belong to the next one: it looks rounder.
  const [, inner = [], outer] = rings;
  if (inner.length > 2 && outer) {
    outer.push(...inner.splice(0, 1));
    outer.push(...inner.splice(size.rows < 6 ? 4 : -1, 1));
  }
  return [[size.centre], ...rings];
}

export function musicBoardOf(config: Pick<KeyboardConfig, 'keyList' | 'musicConfig'>): MusicBoard {
  const { keyList, musicConfig } = config;
  const rows = keyList.length;
  const row = middleOf(rows);
  const size = { rows, cols: pictureWidthOf(config), centre: { row, col: middleOf(keyList[row]!.length) } };
  const keyCount = keyList.flat().length;
  const table = ringTableOf(musicConfig?.ringKeyPositions);
  return {
    ...size,
    keyCount,
    rings: table && table.length > 1 ? table : ringsByDistance(size),
    twinRings: twinRingsFor(rows, keyCount),
    volcano: volcanoTableOf(musicConfig?.volcanoKeyPositions),
  };
}
