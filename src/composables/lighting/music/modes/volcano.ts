import type { GridPosition, VolcanoTable } from '@/config/deviceConfig';
import type { MusicBoard } from '../board';
import { type MusicMode, type MusicState, ofHue, painted, range } from '../musicMode';

/** Widths of the outer heaps from the bottom up; every further layer is one key wide. */
const LEFT_WIDTHS = [3, 3, 2, 2, 2, 1];
function rightWidthsFor(keyCount: number) {
  if (keyCount < 75) return [4, 3, 3, 2, 1, 1];
  if (keyCount > 100) return [5, 4, 4, 2, 1, 1];
  return keyCount > 90 ? [4, 4, 4, 2, 1, 1] : [4, 3, 3, 3, 2, 1];
}

/** Heaps for keyboards without a table; the middle one narrows to a tip at its top layer. */
function heapsFor({ rows, cols, keyCount }: MusicBoard, height: number): VolcanoTable {
  const rightWidths = rightWidthsFor(keyCount);
  const heaps: VolcanoTable = { left: [], middle: [], right: [] };
  for (let layer = 0; layer < height; layer++) {
    const run = (first: number, last: number): GridPosition[] =>
      range(first, last).map((col) => ({ row: rows - 1 - layer, col }));
    const left = LEFT_WIDTHS[layer] ?? 1;
    const right = rightWidths[layer] ?? 1;
    const [first, last] = [left, cols - right - 1];
    const centre = (first + last) / 2;
    const narrowed = height === 1 ? 0 : layer / (height - 1);
    const half = Math.max(1, Math.floor((last - first + 1) * (1 - narrowed))) / 2;
    heaps.left.push(run(0, Math.min(left, cols) - 1));
    heaps.middle.push(
      run(Math.max(first, Math.ceil(centre - half)), Math.min(last, Math.floor(centre + half))),
    );
    heaps.right.push(run(Math.max(0, cols - right), cols - 1));
  }
  return heaps;
}

/** One layer a frame; only when all of a move is done does the volcano look at the level again. */
function move({ volcanoHeight: height, volcanoSteps: steps }: MusicState, target: number, rows: number) {
  if (steps === 0) return { volcanoHeight: height, volcanoSteps: target - height };
  const step = Math.sign(steps);
  return { volcanoHeight: Math.min(rows, Math.max(0, height + step)), volcanoSteps: steps - step };
}

/** "Dormant Volcano": three coloured heaps rise from the bottom row. */
export const volcano: MusicMode = ({ board, amplitude }, before, level) => {
  const target = Math.min(board.rows, Math.floor((level + (amplitude / 100) * 0.5) * board.rows));
  const state = {
    ...before,
    huePhase: (before.huePhase + 0.01) % 1,
    ...move(before, target, board.rows),
  };
  const { left, middle, right } = board.volcano ?? heapsFor(board, state.volcanoHeight);
  const cells = [left, middle, right].flatMap((heap, index) =>
    painted(heap.slice(0, state.volcanoHeight).flat(), ofHue(state.huePhase * 360 + index * 120)),
  );
  return { state, cells };
};
