/*
 * Runs the selection of a page against a real layout, with some keys disabled by name, and reads
 * the result back as key names.
 */
import { expect, it } from 'vitest';
import { layout84 } from '@/config/keyboards/layout84';
import { useKeySelection } from './useKeySelection';

const [ESCAPE, W, A] = [
  { row: 0, col: 0 },
  { row: 2, col: 2 },
  { row: 3, col: 1 },
];

function select(disabled: string[] = []) {
  // Copies each key, so that disabling one here doesn't reach the layout that the other tests
  // share.
  const rows = layout84.map((row) => row.map((key) => ({ ...key, disabled: disabled.includes(key.name) })));
  const selection = useKeySelection(() => rows);
  const names = () => selection.selectedKeys.value.map(({ row, col }) => rows[row]![col]!.name);
  const isChecked = (name: string) => selection.groups.value.find(({ group }) => group === name)?.isChecked;
  return { selection, names, isChecked };
}

it('adds and takes out the keys that the layout has of a group, and leaves the others', () => {
  const { selection, names, isChecked } = select();
  selection.selectKeys([ESCAPE, W]);
  expect(isChecked('wasd')).toBe(false);
  selection.toggleKeyGroup('wasd', true);
  expect(names()).toEqual(['Esc', 'W', 'A', 'S', 'D']);
  expect(isChecked('wasd')).toBe(true);
  selection.toggleKeyGroup('wasd', false);
  expect(names()).toEqual(['Esc']);

  // A layout without a number block has the digit row alone.
  selection.clearSelection();
  selection.toggleKeyGroup('numbers', true);
  expect(names()).toHaveLength(10);
});

it('never selects a disabled key, and has all when every other key is selected', () => {
  const { selection, names, isChecked } = select(['A', 'Esc']);
  // A is disabled, so selectKeys drops it and keeps W.
  selection.selectKeys([A, W]);
  expect(names()).toEqual(['W']);
  selection.toggleKeyGroup('wasd', true);
  expect(names()).toEqual(['W', 'S', 'D']);
  // The disabled A doesn't count towards its group, so W, S and D are enough to have it checked.
  expect(isChecked('wasd')).toBe(true);
  expect(selection.isCheckedAll.value).toBe(false);
  selection.selectAll();
  // What the layout has left without A and Esc.
  expect(names()).toHaveLength(82);
  expect(selection.isCheckedAll.value).toBe(true);
  // Inverting starts from the selectable keys alone, so the disabled two don't turn up here.
  selection.invertSelection();
  expect(names()).toEqual([]);
});
