/*
 * Turns the mouse, keyboard and drag events of a key grid into a selection, painted keys, dropped
 * actions and menu choices. In multi-select a press starts a band, which on release either toggles
 * the one key under it or selects what it caught. In paint mode the press starts a stroke instead,
 * and becomes a selection only if it never reaches another key. The browser sends a click after
 * the release, so the handlers share flags that keep a key from being toggled twice. Selections go
 * to the page's selection object or to one made here.
 */
import { useEventListener, useThrottleFn } from '@vueuse/core';
import { computed, reactive, ref } from 'vue';
import type { KeyRows, LayoutKey, TravelRecord, TriggerRecord, UserKey } from '@/records/deviceRecord';
import { t } from '@/i18n';
import { holdDevice } from '@/store/heldDevice';
import { isKeyChanged as isChanged } from './isKeyChanged';
import { changeKey, resetKey, type KeyPosition, type Layer } from './keyBindings';
import { useKeyDrop } from './useKeyDrop';
import { useKeyMenu } from './useKeyMenu';
import { useKeySelection, type KeySelection } from './useKeySelection';

export interface KeyboardProps {
  keyboardList: KeyRows;
  /** The page's own, where more than the grid selects keys. */
  selection?: KeySelection;
  clickable?: boolean;
  multiSelect?: boolean;
  isShowTrip?: boolean;
  isFastTrip?: boolean;
  mode?: '' | 'macro';
  layer?: Layer;
  /**
   * Indexed by the key's value, not by its place in the grid.
   */
  magneticAxisRt?: TravelRecord[];
  isShowTriggerStage?: boolean;
  triggerData?: TriggerRecord[];
  /**
   * Limits clicks and bands in multi-select; no limit when left out.
   */
  maxSelectCount?: number;
  isShowContextMenu?: boolean;
  isShowCalibrationHeight?: boolean;
  paintMode?: boolean;
  /**
   * Without it, paint mode starts no strokes and a click selects as usual.
   */
  paintBrushEnabled?: boolean;
}

export interface KeyboardEvents {
  (event: 'update-key', row: number, col: number, character: UserKey): void;
  (event: 'click-key', position: KeyPosition): void;
  (event: 'paint-keys', positions: KeyPosition[], color?: string): void;
  (event: 'add-macro', position: KeyPosition): void;
}

/**
 * False when there is no first position, so callers can pass a start or last key that isn't set.
 */
const same = (a: KeyPosition | undefined, b: KeyPosition) => a?.row === b.row && a.col === b.col;

/**
 * Shared edges count, so even a band without any size touches the key it lies on.
 */
const touches = (a: DOMRect, b: DOMRect) =>
  a.left <= b.right && a.right >= b.left && a.top <= b.bottom && a.bottom >= b.top;

/** Selection, rubber band, paint brush, drops and the menu of a key grid, without its drawing. */
export function useKeyboardView(props: KeyboardProps, emit: KeyboardEvents) {
  const device = holdDevice();
  const keyboardContainer = ref<HTMLElement>();
  // Chosen once at set-up: a selection passed in later isn't picked up.
  const selection = props.selection ?? useKeySelection(() => props.keyboardList);
  const { selectedKeys, selectKeys } = selection;

  const keyAt = ({ row, col }: KeyPosition): LayoutKey | undefined => props.keyboardList[row]?.[col];
  const isEnabled = (position: KeyPosition) => {
    const key = keyAt(position);
    return key !== undefined && !key.disabled;
  };

  // --- Selection -------------------------------------------------------------------------------------------
  const isKeySelected = (row: number, col: number) => selection.isSelected({ row, col });

  function toggle(position: KeyPosition) {
    if (!isEnabled(position)) return;
    const others = selectedKeys.value.filter((key) => !same(key, position));
    // Fewer others than selected keys means that this key was selected. Outside multi-select that
    // clears everything.
    if (others.length < selectedKeys.value.length) selectKeys(props.multiSelect ? others : []);
    else if (!props.multiSelect) selectKeys([position]);
    else if (others.length < (props.maxSelectCount ?? Infinity)) selectKeys([...others, position]);
  }

  // --- Rubber band -----------------------------------------------------------------------------------------
  const isSelecting = ref(false);
  const selectionStart = reactive({ x: 0, y: 0 });
  const selectionEnd = reactive({ x: 0, y: 0 });
  // Kept apart from isSelecting, because a held button is not yet a band: it may still turn out to
  // be a click on one key.
  let isBandButtonDown = false;
  let bandKey: KeyPosition | undefined;
  // Stays true until the release, so a pointer that leaves the key and comes back still ends a
  // band and not a click.
  let hasLeftBandKey = false;
  let isNextClickHandled = false;

  // Reads the data-key of the closest key, where "2,1" is row 2 and column 1. Keys outside this
  // grid give undefined.
  const positionOf = (element: Element | null): KeyPosition | undefined => {
    const key = element?.closest<HTMLElement>('[data-key]');
    if (!key || !keyboardContainer.value?.contains(key)) return undefined;
    const [row, col] = key.dataset.key!.split(',').map(Number);
    return { row: row!, col: col! };
  };

  // A band can be drawn in any direction: from (100, 80) to (40, 120) the box starts at (40, 80)
  // and is 60 wide and 40 high.
  const bandBox = () => {
    const { x: fromX, y: fromY } = selectionStart;
    const { x: toX, y: toY } = selectionEnd;
    return new DOMRect(
      Math.min(fromX, toX),
      Math.min(fromY, toY),
      Math.abs(toX - fromX),
      Math.abs(toY - fromY),
    );
  };

  function startBand(event: MouseEvent) {
    if (!props.clickable || !props.multiSelect || props.paintMode || event.button !== 0) return;
    const target = event.target as Element;
    // A band starts on the grid or on the bare page around it; whatever stands beside it has its own use for a press.
    if (!keyboardContainer.value?.contains(target) && !target.contains(keyboardContainer.value!)) return;
    isBandButtonDown = true;
    hasLeftBandKey = false;
    isSelecting.value = false;
    // Client coordinates, to match those of getBoundingClientRect and elementFromPoint.
    Object.assign(selectionStart, { x: event.clientX, y: event.clientY });
    Object.assign(selectionEnd, selectionStart);
    bandKey = positionOf(target);
    // endBand settles a press on a key, so the click that the browser sends afterwards must not
    // toggle it back.
    isNextClickHandled = bandKey !== undefined;
  }

  function stretchBand(event: MouseEvent) {
    if (!isBandButtonDown) return;
    Object.assign(selectionEnd, { x: event.clientX, y: event.clientY });
    // From a key, the band begins once the pointer is off that key, so a tremble within it remains
    // a click.
    if (bandKey && !hasLeftBandKey) {
      const over = positionOf(document.elementFromPoint(event.clientX, event.clientY));
      if (!over || !same(bandKey, over)) hasLeftBandKey = isSelecting.value = true;
    } else if (!bandKey && !isSelecting.value) {
      // From the bare page, the band begins only when it reaches the grid.
      isSelecting.value = touches(bandBox(), keyboardContainer.value!.getBoundingClientRect());
    }
  }

  function endBand(event: MouseEvent) {
    if (!isBandButtonDown) return;
    // Moves are throttled, so the last one may have been dropped; the release brings the band to
    // its true end.
    stretchBand(event);
    isBandButtonDown = false;
    if (bandKey && !hasLeftBandKey) toggle(bandKey);
    else if (isSelecting.value) selectBand();
    isSelecting.value = hasLeftBandKey = false;
    bandKey = undefined;
  }

  function selectBand() {
    const band = bandBox();
    const caught = [...keyboardContainer.value!.querySelectorAll('[data-key]')]
      .filter((element) => touches(band, element.getBoundingClientRect()))
      .map((element) => positionOf(element)!);
    const chosen = selection.isRecord.value ? [...selectedKeys.value] : [];
    // The key where the band began comes first, so it is kept when the maximum cuts the rest off.
    // With a maximum of 2, a band from B across A, B and C selects B and A.
    for (const position of bandKey ? [bandKey, ...caught] : caught) {
      const isFull = chosen.length >= (props.maxSelectCount ?? Infinity);
      if (!isFull && isEnabled(position) && !chosen.some((key) => same(key, position))) chosen.push(position);
    }
    // A band that catches nothing leaves the selection alone, so that grid and page stay in step.
    if (chosen.length > 0) selectKeys(chosen);
  }

  // --- Paint brush -----------------------------------------------------------------------------------------
  let strokeStart: KeyPosition | undefined;
  let hasPainted = false;
  let lastPainted: KeyPosition | undefined;

  function paint(position: KeyPosition) {
    // A disabled key is passed over without being remembered, so going back from it to the key
    // painted last doesn't paint that one again.
    if (!isEnabled(position) || same(lastPainted, position)) return;
    lastPainted = position;
    emit('paint-keys', [position]);
  }

  function paintOnto(position: KeyPosition) {
    if (!strokeStart) return;
    // The start key is painted only when the stroke enters a different one, since until then the
    // press may be meant as a selection.
    if (!hasPainted) {
      if (same(strokeStart, position)) return;
      hasPainted = true;
      paint(strokeStart);
    }
    paint(position);
  }

  // Clears the stroke, so that a second call does nothing.
  function stopPaint() {
    if (strokeStart && !hasPainted) toggle(strokeStart);
    strokeStart = lastPainted = undefined;
    hasPainted = false;
  }

  // --- Presses and clicks ----------------------------------------------------------------------------------
  const pressed = ref<KeyPosition>();
  const isKeyPressed = (row: number, col: number) => same(pressed.value, { row, col });

  function handleKeyMouseDown(row: number, col: number, event: MouseEvent) {
    if (event.button !== 0 || !props.clickable || !isEnabled({ row, col })) return;
    pressed.value = { row, col };
    // Keeps the browser from selecting text or starting a drag of its own during a stroke.
    if (props.paintMode) event.preventDefault();
    if (props.paintMode && props.paintBrushEnabled) strokeStart = { row, col };
  }

  const handleKeyMouseUp = () => (pressed.value = undefined);
  const handleKeyMouseLeave = handleKeyMouseUp;
  const handleKeyMouseEnter = (row: number, col: number) => paintOnto({ row, col });

  function handleKeyClick(event: MouseEvent, row: number, col: number) {
    const position = { row, col };
    // Sent for every click, also on a key that is disabled or in a grid that isn't clickable.
    emit('click-key', position);
    if (props.mode === 'macro') {
      openMenu(event, { ...position, item: 'macro' });
      return;
    }
    // A press of the mouse was handled by the band; one of the keyboard (Enter, Space) has no such press.
    const isHandled = isNextClickHandled && event.detail > 0;
    isNextClickHandled = false;
    // With the brush on, stopPaint has dealt with the press at the release, which comes before the
    // click. A click by the keyboard has detail 0 and goes on to toggle.
    if (isHandled || (props.paintMode && props.paintBrushEnabled && event.detail > 0)) return;
    if (props.clickable) toggle(position);
  }

  // --- Menu ------------------------------------------------------------------------------------------------
  const { menu, menuTarget, openMenu, closeMenu } = useKeyMenu<KeyPosition & { item: 'reset' | 'macro' }>();
  const currentContextMenuOptions = computed(() => [
    menuTarget.value?.item === 'macro'
      ? { key: 'macro', label: t('macro_mask_title'), iconClass: 'i-carbon:add' }
      : { key: 'reset', label: t('reset'), iconClass: 'i-carbon:renew' },
  ]);

  function handleContextMenu(event: MouseEvent, row: number, col: number) {
    // Comes before the check, so that the browser's own menu stays away from disabled keys too.
    event.preventDefault();
    if (!isEnabled({ row, col })) return;
    if (props.paintMode) emit('paint-keys', [{ row, col }], '#000000');
    else if (props.isShowContextMenu) openMenu(event, { row, col, item: 'reset' });
  }

  function handleSelect(item: string) {
    // Closing leaves menuTarget as it is, so the key can still be read below.
    closeMenu();
    if (!menuTarget.value) return;
    const { row, col } = menuTarget.value;
    const position = { row, col };
    if (item === 'macro') emit('add-macro', position);
    // The layer's own rows change, since a page may show a decorated copy.
    const layer = props.layer ?? 'normal';
    // Device and layer are passed as they are now, so a page that switches layers right after
    // doesn't redirect the reset.
    if (item === 'reset') void changeKey(device, layer, position, (key) => resetKey(device, layer, key));
  }

  // --- Drops -----------------------------------------------------------------------------------------------
  const { isDragOver, activeKey, onDragLeave, ...drop } = useKeyDrop<KeyPosition>(
    isEnabled,
    ({ row, col }, action) => emit('update-key', row, col, action),
  );
  const onDragOver = (event: DragEvent, row: number, col: number) => drop.onDragOver(event, { row, col });
  const onDrop = (event: DragEvent, row: number, col: number) => drop.onDrop(event, { row, col });

  // --- Marks -----------------------------------------------------------------------------------------------
  function getKeyBgColor(key: LayoutKey): string | undefined {
    if (!props.magneticAxisRt?.length) return key.bgColor;
    const type = props.magneticAxisRt[key.value]?.axisType;
    // Type 0 and a missing record get no colour.
    if (!type || !Number.isInteger(type) || type < 0) return undefined;
    // Neighbouring types lie 35 degrees apart, and the opacity takes one of three steps. Type 11
    // gives 385 % 360 = 25 degrees and 0.5 + 2 * 0.07 = 0.64.
    return `hsla(${(type * 35) % 360}, 90%, 60%, ${(0.5 + (type % 3) * 0.07).toFixed(2)})`;
  }

  const isKeyChanged = (key: LayoutKey) => isChanged(key, props.layer ?? 'normal');

  // On the document, because a band may start beside the grid and a button may be released
  // anywhere on the page.
  useEventListener(document, 'mousedown', startBand);
  useEventListener(document, 'mousemove', useThrottleFn(stretchBand, 50));
  useEventListener(document, 'mouseup', (event) => {
    endBand(event);
    stopPaint();
  });

  return {
    keyboardContainer,
    selectedKeys,
    isKeySelected,
    isKeyPressed,
    isSelecting,
    selectionStart,
    selectionEnd,
    menu,
    currentContextMenuOptions,
    handleSelect,
    handleContextMenu,
    onClickoutside: closeMenu,
    isDragOver,
    activeKey,
    onDragOver,
    onDragLeave,
    onDrop,
    handleKeyClick,
    handleKeyMouseDown,
    handleKeyMouseUp,
    handleKeyMouseLeave,
    handleKeyMouseEnter,
    stopPaint,
    getKeyBgColor,
    isKeyChanged,
  };
}
