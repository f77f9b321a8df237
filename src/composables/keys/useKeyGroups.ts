import { protocolState } from '@/store/protocolState';
import type { KeyPosition } from './keyBindings';

/** Keys that players set together, by slot. */
export const KEY_GROUP_VALUES = {
  wasd: [49, 50, 51, 34],
  numbers: [17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 45, 46, 47, 61, 62, 63, 77, 78, 79, 93],
  arrows: [88, 89, 91, 90],
};

export type KeyGroup = keyof typeof KEY_GROUP_VALUES;
export const keyGroups = Object.keys(KEY_GROUP_VALUES) as KeyGroup[];

/** Where the current layout has the keys of a group. */
export const positionsOf = (group: KeyGroup): KeyPosition[] =>
  protocolState.keyList.value.flatMap((keys, row) =>
    keys.flatMap(({ value }, col) => (KEY_GROUP_VALUES[group].includes(value) ? [{ row, col }] : [])),
  );

const holds = (positions: KeyPosition[], { row, col }: KeyPosition) =>
  positions.some((position) => position.row === row && position.col === col);

export const isGroupSelected = (group: KeyGroup, selection: KeyPosition[]): boolean => {
  const positions = positionsOf(group);
  return positions.length > 0 && positions.every((position) => holds(selection, position));
};

/** The selection with the keys of a group added or taken out. */
function toggleKeyGroup(group: KeyGroup, isChecked: boolean, selection: KeyPosition[]): KeyPosition[] {
  const positions = positionsOf(group);
  return isChecked
    ? [...selection, ...positions.filter((position) => !holds(selection, position))]
    : selection.filter((position) => !holds(positions, position));
}

export const useKeyGroups = () => ({ KEY_GROUP_VALUES, toggleKeyGroup });
