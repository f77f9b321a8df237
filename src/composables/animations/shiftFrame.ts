export type Direction = 'left' | 'right' | 'up' | 'down';

/**
 * Moves the colours of a frame by one key, around the edges. Up and down follow a key's place within its row;
 * rows too short for it are passed over.
 */
export function shiftFrame(frame: string[], rowLengths: number[], direction: Direction) {
  const starts = rowLengths.map((_, row) =>
    rowLengths.slice(0, row).reduce((sum, length) => sum + length, 0),
  );
  const rings =
    direction === 'left' || direction === 'right'
      ? rowLengths.map((length, row) => Array.from({ length }, (_, col) => starts[row]! + col))
      : Array.from({ length: Math.max(...rowLengths) }, (_, col) =>
          starts.flatMap((start, row) => (col < rowLengths[row]! ? start + col : [])),
        );
  const step = direction === 'left' || direction === 'up' ? 1 : -1;
  const shifted = [...frame];
  for (const ring of rings)
    ring.forEach((place, at) => (shifted[place] = frame[ring.at((at + step) % ring.length)!]!));
  return shifted;
}
