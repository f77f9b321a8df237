import { computed, ref } from 'vue';
import type { UserKey, WheelKey } from '@/records/deviceRecord';
import { t } from '@/i18n';
import { isWheelKeyChanged } from './isKeyChanged';
import { useKeyDrop } from './useKeyDrop';
import { useKeyMenu } from './useKeyMenu';

export interface WheelKeyProps {
  wheelKeys?: (WheelKey & { disabled?: boolean })[];
  clickable?: boolean;
  multiSelect?: boolean;
}

export interface WheelKeyEvents {
  (event: 'wheel-key-click', index: number, key: WheelKey): void;
  (event: 'select-wheel-keys', keys: WheelKey[]): void;
  (event: 'update-wheel-key', index: number, character: UserKey): void;
  (event: 'reset-wheel-key', index: number): void;
}

/** Selection, drops and the menu of the knob keys; an index is a key's place in `wheelKeys`. */
export function useWheelKey(props: WheelKeyProps, emit: WheelKeyEvents) {
  const wheelKeys = computed(() => props.wheelKeys ?? []);
  const isEnabled = (index: number) => wheelKeys.value[index]?.disabled !== true;

  /** One group a knob. */
  const groupedWheelKeys = computed(() => {
    const knobs = new Map<number, { key: WheelKey; index: number }[]>();
    wheelKeys.value.forEach((key, index) => {
      const knob = key.wheelId ?? 1;
      knobs.set(knob, [...(knobs.get(knob) ?? []), { key, index }]);
    });
    return [...knobs].toSorted(([a], [b]) => a - b).map(([wheelId, keys]) => ({ wheelId, keys }));
  });

  const selectedWheelKeys = ref<WheelKey[]>([]);
  // A slot names a knob key also after the list was stored anew.
  const isSelected = ({ value }: WheelKey) => selectedWheelKeys.value.some((key) => key.value === value);
  const isWheelKeySelected = (index: number) => isSelected(wheelKeys.value[index]!);

  function select(keys: WheelKey[]) {
    selectedWheelKeys.value = keys;
    emit('select-wheel-keys', [...keys]);
  }
  const clearSelection = () => select([]);
  const selectAll = () => {
    if (wheelKeys.value.length > 0) select([...wheelKeys.value]);
  };
  const isAllSelected = () =>
    wheelKeys.value.length > 0 && selectedWheelKeys.value.length === wheelKeys.value.length;

  function handleWheelKeyClick(_event: MouseEvent, index: number) {
    const key = wheelKeys.value[index];
    if (!key || !props.clickable || !isEnabled(index)) return;
    emit('wheel-key-click', index, key);
    const others = props.multiSelect
      ? selectedWheelKeys.value.filter(({ value }) => value !== key.value)
      : [];
    select(isSelected(key) ? others : [...others, key]);
  }

  const { menu, menuTarget, openMenu, closeMenu } = useKeyMenu<number>();
  const contextMenuOptions = computed(() => {
    const key = wheelKeys.value[menuTarget.value ?? -1];
    return [
      {
        key: 'reset',
        label: t('reset'),
        iconClass: 'i-carbon:renew',
        disabled: !key || !isWheelKeyChanged(key),
      },
    ];
  });

  function handleContextMenu(event: MouseEvent, index: number) {
    event.preventDefault();
    if (isEnabled(index)) openMenu(event, index);
  }

  function handleSelect(item: string) {
    closeMenu();
    if (item === 'reset' && menuTarget.value !== undefined) emit('reset-wheel-key', menuTarget.value);
  }

  const { activeKey: activeWheelKeyIndex, ...drop } = useKeyDrop<number>(isEnabled, (index, character) =>
    emit('update-wheel-key', index, character),
  );

  return {
    groupedWheelKeys,
    selectedWheelKeys,
    isWheelKeySelected,
    clearSelection,
    selectAll,
    isAllSelected,
    handleWheelKeyClick,
    menu,
    contextMenuOptions,
    handleContextMenu,
    handleSelect,
    onClickoutside: closeMenu,
    activeWheelKeyIndex,
    ...drop,
  };
}
