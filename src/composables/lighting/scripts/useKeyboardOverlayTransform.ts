/*
 * Turns pointer drags and arrow keys into a placement of the keyboard, and that into a CSS style.
 * onDragStart prepares a function that maps the pointer to a placement, the window's pointermove
 * applies it, and the end of the drag writes the result to the record once. Arrow keys, reset and
 * the aspect lock write to the record directly. Positions are the keyboard's centre in units of
 * the area, whatever size it has on the screen.
 */
import { tryOnScopeDispose, useEventListener } from '@vueuse/core';
import { computed, ref, shallowRef, type Ref } from 'vue';
import {
  fitKeyboard,
  isProportional,
  keepInside,
  readLayout,
  stretchKeyboard,
  toLayout,
  type KeyboardLayout,
  type Placement,
  type Point,
  type Size,
} from './keyboardPlacement';

/** What a drag does: moves or turns the keyboard, or pulls one of its sides. */
type DragMode = 'move' | 'rotate' | Point;

const arrows: Record<string, Point> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};
/**
 * In units of the area, not in pixels of the screen.
 */
const ARROW_STEP = 8;

/**
 * Lets the user lay a keyboard over a picture. The device's record holds where it lies; while it is dragged, it is
 * ahead of the record.
 */
export function useKeyboardOverlayTransform(
  record: Ref<{ aiLightingKeyboardLayout?: KeyboardLayout }>,
  natural: Size,
  area: Size,
  element: () => HTMLElement | null,
) {
  const dragged = shallowRef<Placement>();
  const placement = computed(() => {
    if (dragged.value) return dragged.value;
    const { aiLightingKeyboardLayout: kept } = record.value;
    return kept ? readLayout(kept, natural, area) : fitKeyboard(natural, area);
  });

  // Not part of the record. A keyboard whose scales differ counts as unlocked even while this is
  // false.
  const isUnlocked = ref(false);
  /** Width and height change together. */
  const lockAspectRatio = computed(() => !isUnlocked.value && isProportional(placement.value));

  function save(next: Placement) {
    record.value.aiLightingKeyboardLayout = toLayout(next, natural);
  }

  function toggleLockAspectRatio() {
    isUnlocked.value = lockAspectRatio.value;
    // Locking again takes the scale of the width for both: 1.2 wide and 0.8 high becomes 1.2 and
    // 1.2.
    if (!isProportional(placement.value)) save({ ...placement.value, scaleY: placement.value.scale });
  }

  function resetKeyboardLayout() {
    isUnlocked.value = false;
    save(fitKeyboard(natural, area));
  }

  // Set only while a drag is under way, so other pointer movements change nothing.
  let follow: ((pointer: Point) => Placement) | undefined;

  function pointOf({ clientX, clientY }: PointerEvent): Point {
    const { left, top, width } = element()!.getBoundingClientRect();
    // From screen pixels to units of the area: if an area of 800 is shown 400 wide, 100 pixels
    // from the left are 200. The width's factor serves for both directions, so the element must
    // keep the area's proportions.
    const zoom = area.width / width;
    return { x: (clientX - left) * zoom, y: (clientY - top) * zoom };
  }

  function onDragStart(mode: DragMode, event: PointerEvent) {
    if (event.button !== 0) return;
    const from = pointOf(event);
    // Each movement is reckoned from this start and not from the last step, so limits don't add up
    // and going back with the pointer restores the placement.
    const start = placement.value;
    const isLocked = lockAspectRatio.value;
    const { position } = start;
    // In degrees around the keyboard's centre, clockwise because y grows downwards, which is how
    // CSS turns too. A pointer dragged from the right of the centre to below it adds 90.
    const angleOf = ({ x, y }: Point) => (Math.atan2(y - position.y, x - position.x) * 180) / Math.PI;

    follow = (pointer) => {
      const moved = { x: pointer.x - from.x, y: pointer.y - from.y };
      // The angle may jump by a full turn, as from 170 to -170, which adds -340 instead of 20 and
      // looks the same.
      if (mode === 'rotate') return { ...start, rotation: start.rotation + angleOf(pointer) - angleOf(from) };
      if (mode !== 'move') return stretchKeyboard(start, mode, moved, isLocked, natural, area);
      const next = { ...start, position: { x: position.x + moved.x, y: position.y + moved.y } };
      return keepInside(next, natural, area);
    };
  }

  function endDrag() {
    follow = undefined;
    // A press without movement has set nothing and so saves nothing. The record is written before
    // `dragged` is emptied, or the placement would fall back to the old one in between.
    if (dragged.value) save(dragged.value);
    dragged.value = undefined;
  }
  useEventListener(window, 'pointermove', (event) => {
    if (follow) dragged.value = follow(pointOf(event));
  });
  useEventListener(window, ['pointerup', 'pointercancel'], endDrag);
  tryOnScopeDispose(endDrag);

  function onKeydown(event: KeyboardEvent) {
    const way = arrows[event.key];
    if (!way) return;
    // Keeps the page from scrolling; other keys have already been let through.
    event.preventDefault();
    const { position } = placement.value;
    const moved = { x: position.x + way.x * ARROW_STEP, y: position.y + way.y * ARROW_STEP };
    save(keepInside({ ...placement.value, position: moved }, natural, area));
  }

  const percent = (part: number) => `${part * 100}%`;
  /** In parts of the area, which may be shown smaller than it is. */
  const wrapperStyle = computed(() => {
    // The position is the centre, hence the shift by half the size. It stands before the rotation,
    // so it follows the area's axes and not those of the turned keyboard.
    const { position, scale, scaleY, rotation } = placement.value;
    return {
      left: percent(position.x / area.width),
      top: percent(position.y / area.height),
      width: percent((natural.width * scale) / area.width),
      height: percent((natural.height * scaleY) / area.height),
      transform: `translate(-50%, -50%) rotate(${rotation}deg)`,
    };
  });

  return {
    placement,
    wrapperStyle,
    lockAspectRatio,
    toggleLockAspectRatio,
    resetKeyboardLayout,
    onDragStart,
    onKeydown,
  };
}
