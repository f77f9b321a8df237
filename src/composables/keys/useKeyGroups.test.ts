/*
 * Checks that toggling a group works on the keys of the layout held in protocolState, which
 * therefore has to be set before anything is toggled.
 */
import { expect, it } from 'vitest';
import { layout84 } from '@/config/keyboards/layout84';
import { protocolState } from '@/store/protocolState';
import { isGroupSelected, useKeyGroups } from './useKeyGroups';

it('adds and takes out the keys that the layout has of a group, and leaves the others', () => {
  protocolState.keyList.value = layout84;
  const { toggleKeyGroup } = useKeyGroups();
  const names = (selection: { row: number; col: number }[]) =>
    selection.map(({ row, col }) => layout84[row]![col]!.name);
  const [escape, w] = [
    { row: 0, col: 0 },
    { row: 2, col: 2 },
  ];

  // W is in the selection already, so only A, S and D are appended, behind the two keys that were
  // there.
  const withGroup = toggleKeyGroup('wasd', true, [escape, w]);
  expect(names(withGroup)).toEqual(['Esc', 'W', 'A', 'S', 'D']);
  expect(isGroupSelected('wasd', withGroup)).toBe(true);
  expect(names(toggleKeyGroup('wasd', false, withGroup))).toEqual(['Esc']);
  expect(isGroupSelected('wasd', [w])).toBe(false);

  // A layout without a number block has the digit row alone.
  expect(toggleKeyGroup('numbers', true, [])).toHaveLength(10);
});
