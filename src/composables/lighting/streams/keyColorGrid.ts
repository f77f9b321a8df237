import type { KeyboardConfig } from '@/config/deviceConfig';
import type { KeyColorFrame } from '@/protocol/default/liveColors';
import type { Rgb } from '@/records/deviceRecord';
import { toCssColor, type KeyColors } from '../keyColors';

/** What a stream draws on: a cell for each place of the keyboard, by row and column. */
export type KeyColorGrid = Rgb[][];

export const BLACK: Readonly<Rgb> = { r: 0, g: 0, b: 0 };

type Layout = Pick<KeyboardConfig, 'keyList' | 'musicConfig'>;

/** Columns that a picture fills; the grid has one more for keys that stick out. */
export const pictureWidthOf = ({ keyList, musicConfig }: Layout) =>
  Math.max(0, ...keyList.map((row) => row.length)) + (musicConfig?.maxColOffset ?? 0);

/** A new grid, all black. */
export function createKeyColorGrid(config: Layout): KeyColorGrid {
  const width = pictureWidthOf(config) + 1;
  return config.keyList.map(() => Array.from({ length: width }, () => BLACK));
}

/** The column of each key of a row: wide keys push those behind them to the right. */
export function columnsOfRow({ keyList, musicConfig }: Layout, row: number): number[] {
  let offset = 0;
  return (keyList[row] ?? []).map(({ value }, position) => {
    for (const shift of musicConfig?.keyOffset ?? []) if (shift.value === value) offset += shift.offsetX;
    return position + offset;
  });
}

/** The frame that shows a grid on the keyboard; keys beside the grid stay dark. */
export function buildKeyColorFrame(config: Layout, grid: KeyColorGrid): KeyColorFrame {
  return config.keyList.flatMap((keys, row) => {
    const columns = columnsOfRow(config, row);
    return keys.flatMap(({ value, disabledLight }, position) => {
      if (disabledLight) return [];
      const { r, g, b } = grid[row]?.[columns[position]!] ?? BLACK;
      return [value, r, g, b];
    });
  });
}

/** A grid's colours as the keys on the screen take them. */
export function toKeyColors(config: Layout, grid: KeyColorGrid): KeyColors {
  const frame = buildKeyColorFrame(config, grid);
  const colors = new Map<number, string>();
  for (let at = 0; at < frame.length; at += 4) {
    const [slot = 0, red = 0, green = 0, blue = 0] = frame.slice(at, at + 4);
    colors.set(slot, toCssColor({ red, green, blue }));
  }
  return colors;
}
