/*
 * Turns mouse actions on knob keys into events for the parent, and changes no key itself. Clicks,
 * the context menu and drops all name a key by its slot, which is looked up in the props whenever
 * it is needed. The menu and the drops share one check for disabled keys.
 */
import { computed } from 'vue';
import type { UserKey, WheelKey } from '@/records/deviceRecord';
import { t } from '@/i18n';
import { isWheelKeyChanged } from './isKeyChanged';
import { useKeyDrop } from './useKeyDrop';
import { useKeyMenu } from './useKeyMenu';

export interface WheelKeyProps {
  wheelKeys: (WheelKey & { disabled?: boolean })[];
  selected?: number;
}

/** A knob key goes by its slot. */
export interface WheelKeyEvents {
  (event: 'update:selected', slot?: number): void;
  (event: 'update-wheel-key', slot: number, character: UserKey): void;
  (event: 'reset-wheel-key', slot: number): void;
}

/** Clicks, drops and the menu of the knob keys. */
export function useWheelKey(props: WheelKeyProps, emit: WheelKeyEvents) {
  const keyAt = (slot?: number) => props.wheelKeys.find(({ value }) => value === slot);
  // A slot that isn't in the list counts as enabled.
  const isEnabled = (slot: number) => keyAt(slot)?.disabled !== true;

  /** One group a knob. */
  const groupedWheelKeys = computed(() => {
    const knobs = new Map<number, WheelKeyProps['wheelKeys']>();
    for (const key of props.wheelKeys) {
      // A key without a wheelId belongs to knob 1. Keys with the ids 2, none, 2 give group 1 with
      // one key, then group 2 with two, in their listed order.
      const knob = key.wheelId ?? 1;
      knobs.set(knob, [...(knobs.get(knob) ?? []), key]);
    }
    return [...knobs].toSorted(([a], [b]) => a - b).map(([wheelId, keys]) => ({ wheelId, keys }));
  });

  // A click on the selected key clears the selection.
  const handleWheelKeyClick = (slot: number) =>
    emit('update:selected', slot === props.selected ? undefined : slot);

  const { menu, menuTarget, openMenu, closeMenu } = useKeyMenu<number>();
  const contextMenuOptions = computed(() => {
    const key = keyAt(menuTarget.value);
    return [
      {
        key: 'reset',
        label: t('reset'),
        iconClass: 'i-carbon:renew',
        disabled: !key || !isWheelKeyChanged(key),
      },
    ];
  });

  function handleContextMenu(event: MouseEvent, slot: number) {
    // Comes before the check, so the browser's own menu stays away from disabled keys too.
    event.preventDefault();
    if (isEnabled(slot)) openMenu(event, slot);
  }

  function handleSelect(item: string) {
    closeMenu();
    // Read after closeMenu, so closing must leave the target in place.
    if (item === 'reset' && menuTarget.value !== undefined) emit('reset-wheel-key', menuTarget.value);
  }

  const { activeKey, ...drop } = useKeyDrop<number>(isEnabled, (slot, character) =>
    emit('update-wheel-key', slot, character),
  );

  return {
    groupedWheelKeys,
    handleWheelKeyClick,
    menu,
    contextMenuOptions,
    handleContextMenu,
    handleSelect,
    onClickoutside: closeMenu,
    activeKey,
    ...drop,
  };
}
