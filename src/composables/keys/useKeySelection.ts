import { computed, ref, shallowRef } from 'vue';
import type { KeyRows } from '@/records/deviceRecord';
import type { KeyPosition } from './keyBindings';

/** Keys that players set together, by slot. */
export const KEY_GROUP_VALUES = {
  wasd: [49, 50, 51, 34],
  numbers: [17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 45, 46, 47, 61, 62, 63, 77, 78, 79, 93],
  arrows: [88, 89, 91, 90],
};

export type KeyGroup = keyof typeof KEY_GROUP_VALUES;
const keyGroups = Object.keys(KEY_GROUP_VALUES) as KeyGroup[];

const isSame = (a: KeyPosition, b: KeyPosition) => a.row === b.row && a.col === b.col;

/**
 * The keys that are selected on a page. The page makes it, and hands it to its key grid (`Keyboard`) and to its
 * `KeyGroupSelector`; whoever has to act on a selection watches `selectedKeys`.
 *
 * `rows` are the rows that the grid shows: a key that is `disabled` there can't be selected.
 */
export function useKeySelection(rows: () => KeyRows) {
  /** Replaced as a whole, never changed. */
  const selectedKeys = shallowRef<readonly KeyPosition[]>([]);
  /** Whether a rubber band adds to the selection in place of starting a new one. */
  const isRecord = ref(false);

  const positionsOf = (isWanted: (slot: number) => boolean) =>
    rows().flatMap((keys, row) =>
      keys.flatMap(({ disabled, value }, col) => (!disabled && isWanted(value) ? [{ row, col }] : [])),
    );
  const selectable = computed(() => positionsOf(() => true));

  const isSelected = (position: KeyPosition) => selectedKeys.value.some((key) => isSame(key, position));
  const areSelected = (positions: KeyPosition[]) => positions.length > 0 && positions.every(isSelected);
  const isCheckedAll = computed(() => areSelected(selectable.value));

  function selectKeys(positions: readonly KeyPosition[]) {
    selectedKeys.value = positions.filter((position) =>
      selectable.value.some((key) => isSame(key, position)),
    );
  }
  const selectAll = () => selectKeys(selectable.value);
  const invertSelection = () => selectKeys(selectable.value.filter((position) => !isSelected(position)));
  const clearSelection = () => selectKeys([]);

  const keysOfGroup = (group: KeyGroup) => positionsOf((slot) => KEY_GROUP_VALUES[group].includes(slot));
  /** The groups of which the grid has keys, each with whether all of them are selected. */
  const groups = computed(() =>
    keyGroups
      .filter((group) => keysOfGroup(group).length > 0)
      .map((group) => ({ group, isChecked: areSelected(keysOfGroup(group)) })),
  );
  function toggleKeyGroup(group: KeyGroup, isChecked: boolean) {
    const positions = keysOfGroup(group);
    const others = selectedKeys.value.filter((key) => !positions.some((position) => isSame(position, key)));
    const added = positions.filter((position) => !isSelected(position));
    selectKeys(isChecked ? [...selectedKeys.value, ...added] : others);
  }

  return {
    selectedKeys,
    isRecord,
    isCheckedAll,
    groups,
    isSelected,
    selectKeys,
    selectAll,
    invertSelection,
    clearSelection,
    toggleKeyGroup,
  };
}

export type KeySelection = ReturnType<typeof useKeySelection>;
