import { nextTick, reactive, shallowRef } from 'vue';

export interface KeyMenuItem {
  key: string;
  label: string;
  iconClass: string;
  disabled?: boolean;
}

/** A menu that opens on one key of many, and remembers which. */
export function useKeyMenu<Target>() {
  const menu = reactive({ isOpen: false, x: 0, y: 0 });
  const menuTarget = shallowRef<Target>();

  /** Opens below the pointer, or below the key when the keyboard asked for it. */
  function openMenu(event: MouseEvent, target: Target) {
    menu.isOpen = false;
    const box = (event.currentTarget as Element | null)?.getBoundingClientRect();
    const isByPointer = event.detail > 0 || event.button > 0 || !box;
    const at = isByPointer ? { x: event.clientX, y: event.clientY } : { x: box.left, y: box.bottom };
    menuTarget.value = target;
    void nextTick(() => Object.assign(menu, { isOpen: true, ...at }));
  }

  const closeMenu = () => void (menu.isOpen = false);

  return { menu, menuTarget, openMenu, closeMenu };
}
