/*
 * Checks how keys map to grid columns and how a grid becomes a frame or screen colours. A real
 * keyboard layout proves that each key finds a cell; a small made-up one has values that can be
 * followed by hand.
 */
import { expect, test } from 'vitest';
import type { LayoutKey } from '@/records/deviceRecord';
import { keyboardConfig } from '@/config/keyboards/kavri/14502-10059-KAVRI 8K';
import { buildKeyColorFrame, columnsOfRow, createKeyColorGrid, toKeyColors } from './keyColorGrid';

const RED = { r: 255, g: 0, b: 0 };
const BLUE = { r: 0, g: 0, b: 255 };
const key = (value: number, more: Partial<LayoutKey> = {}): LayoutKey => ({
  className: '',
  value,
  name: `key ${value}`,
  keyCode: value,
  key: '',
  ...more,
});
/**
 * Key 1 pushes itself and key 2 one column on, so the first row uses columns 0, 2 and 3.
 */
const small = {
  keyList: [[key(0), key(1, { disabledLight: true }), key(2)], [key(3)]],
  musicConfig: { version: 2 as const, maxColOffset: 1, keyOffset: [{ name: 'key 1', value: 1, offsetX: 1 }] },
};

test('wide keys push those behind them to the right, and every key of the model has its place', () => {
  const columns = columnsOfRow(keyboardConfig, 0);
  expect([0, 1, 2, 9].map((position) => columns[position])).toEqual([0, 2, 3, 10]);
  const grid = createKeyColorGrid(keyboardConfig);
  keyboardConfig.keyList.forEach((keys, row) =>
    keys.forEach(({ name }, position) =>
      expect(grid[row]?.[columnsOfRow(keyboardConfig, row)[position]!], name).toBeDefined(),
    ),
  );
});

test('a frame names each lit key with its colour; a key beside the grid is dark', () => {
  const grid = createKeyColorGrid(small);
  // Three keys in the longest row, one column of offset and one spare make 5.
  expect(grid.map((row) => row.length)).toEqual([5, 5]);
  grid[0]![0] = RED;
  grid[0]![3] = BLUE;
  // Four numbers a key: its value, then red, green and blue. Key 1 has its light disabled and is
  // left out; key 2 takes its blue from column 3.
  expect(buildKeyColorFrame(small, grid)).toEqual([0, 255, 0, 0, 2, 0, 0, 255, 3, 0, 0, 0]);
  // This grid has a single cell, so keys 2 and 3 fall back to black.
  expect(buildKeyColorFrame(small, [[RED]])).toEqual([0, 255, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0]);
});

test('the keys on the screen get the colours of the lit keys', () => {
  const grid = createKeyColorGrid(small);
  grid[0]![0] = RED;
  expect([...toKeyColors(small, grid)]).toEqual([
    [0, 'rgb(255, 0, 0)'],
    [2, 'rgb(0, 0, 0)'],
    [3, 'rgb(0, 0, 0)'],
  ]);
});
