/*
 * Holds the key positions of three heaps, left, middle and right, for keyboards of several sizes.
 * They are kept as short column runs per layer and expanded into grid positions when a model
 * refers to them by name; a table that a model brings itself is passed on as it is.
 */
import type { GridPosition, MusicConfig, VolcanoTable, VolcanoTableName } from '@/config/deviceConfig';

/** The columns that each heap covers, layer by layer from the bottom row up. */
const heaps: Record<VolcanoTableName, Record<keyof VolcanoTable, string>> = {
  volcano_64: {
    left: '0-2 0-2 0-1 0-1 0-1',
    middle: '3-8 4-10 4-9 6-8 7-8',
    right: '9-14 12-14 12-14 13-14 14',
  },
  volcano_80_iso: {
    left: '0-2 0-2 0-1 0-1 0-1 0',
    middle: '3-10 4-10 4-9 5-9 6-9 6-8',
    right: '11-14 12-14 12-14 12-14 13-14 14',
  },
  volcano_84_iso: {
    left: '0-2 0-2 0-1 0-1 0-1 0',
    middle: '3-12 4-11 4-10 5-9 6-9 6-8',
    right: '13-16 14-16 13-16 14-16 15-16 16',
  },
  volcano_86_iso: {
    left: '0-2 0-1 0-1 0-1 0-1 0',
    middle: '3-12 3-11 4-10 5-9 6-9 6-8',
    right: '13-16 13-16 13-16 14-16 15-16 16',
  },
  volcano_87: {
    left: '0-2 0-2 0-1 0-1 0-1 0',
    middle: '3-12 4-11 4-10 5-9 6-9 6-8',
    right: '13-16 14-16 14-16 14-16 15-16 16',
  },
  volcano_96: {
    left: '0-2 0-2 0-1 0-1 0-1 0',
    middle: '3-14 4-12 4-11 5-11 6-10 6-8',
    right: '15-17 14-17 14-17 16-17 17 17',
  },
  volcano_98: {
    left: '0-2 0-2 0-1 0-1 0-1 0',
    middle: '3-14 4-13 4-12 5-12 8-11 9',
    right: '15-18 15-18 15-18 17-18 18 18',
  },
  volcano_101_iso: {
    left: '0-2 0-2 0-1 0-1 0-1 0',
    middle: '3-14 4-13 4-12 5-12 8-11 9',
    right: '13-18 15-18 15-18 17-18 18 17',
  },
  volcano_102: {
    left: '0-2 0-2 0-1 0-1 0-1 0',
    middle: '3-14 4-13 4-12 5-12 8-11 9',
    right: '15-18 15-18 15-18 17-18 18 18',
  },
};

/**
 * The first run belongs to the bottom row, so rows count down as layers count up. With five
 * layers, a first run of 0-2 becomes columns 0, 1 and 2 of row 4, and the fifth run lands in row
 * 0.
 */
function layersOf(columns: string): GridPosition[][] {
  const layers = columns.split(' ');
  return layers.map((run, layer) => {
    // A single number is a run of one column: 14 gives first and last 14, hence a length of 1.
    const [first = 0, last = first] = run.split('-').map(Number);
    const row = layers.length - 1 - layer;
    return Array.from({ length: last - first + 1 }, (_, index) => ({ row, col: first + index }));
  });
}

/** The heaps that a model names or brings along. */
export function volcanoTableOf(table: MusicConfig['volcanoKeyPositions']): VolcanoTable | undefined {
  // Undefined passes through here too.
  if (typeof table !== 'string') return table;
  const { left, middle, right } = heaps[table];
  return { left: layersOf(left), middle: layersOf(middle), right: layersOf(right) };
}
