import { computed, ref } from 'vue';

type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;
export type ArrowKey = 'ArrowLeft' | 'ArrowRight' | 'ArrowUp' | 'ArrowDown';

const isArrow = (key: string): key is ArrowKey => /^Arrow(Left|Right|Up|Down)$/.test(key);

/** How far a box lies ahead in a direction, or nothing when it doesn't; boxes in line come long before others. */
function distance(from: Box, to: Box, arrow: ArrowKey): number | undefined {
  const isSideways = arrow === 'ArrowLeft' || arrow === 'ArrowRight';
  const [start, end, low, high] = isSideways
    ? (['left', 'right', 'top', 'bottom'] as const)
    : (['top', 'bottom', 'left', 'right'] as const);
  const isForward = arrow === 'ArrowRight' || arrow === 'ArrowDown';
  const ahead = isForward ? to[start] - from[end] : from[start] - to[end];
  // Boxes of a grid may touch, or overlap by a rounded pixel.
  if (ahead < -1) return undefined;
  const aside = Math.max(0, to[low] - from[high], from[low] - to[high]);
  // Left and right stay in their row.
  if (isSideways && aside > 0) return undefined;
  const offCentre = Math.abs(to[low] + to[high] - from[low] - from[high]) / 2;
  return ahead + 8 * aside + offCentre / 8;
}

/** The index of the box that an arrow key leads to, or -1 at the edge. */
export function neighbourOf(from: Box, boxes: Box[], arrow: ArrowKey): number {
  let best = -1;
  let least = Infinity;
  boxes.forEach((box, index) => {
    const length = distance(from, box, arrow);
    if (length === undefined || length >= least) return;
    [best, least] = [index, length];
  });
  return best;
}

/**
 * Makes a field of buttons one tab stop, in which the arrow keys move. The buttons carry their key of `keys`
 * as `data-key` and take their `tabindexOf`; their container takes the `arrowListeners`. Until one of them has had
 * the focus, it goes to the `chosen` one, if there is any.
 */
export function useArrowFocus(keys: () => string[], chosen?: () => string | undefined) {
  const focused = ref<string>();
  const tabStop = computed(() => {
    const all = keys();
    return [focused.value, chosen?.()].find((key) => key !== undefined && all.includes(key)) ?? all[0];
  });
  const tabindexOf = (key: string) => (key === tabStop.value ? 0 : -1);

  const itemOf = (event: Event) => (event.target as Element).closest<HTMLElement>('[data-key]');

  function onKeydown(event: KeyboardEvent) {
    const item = itemOf(event);
    if (!item || !isArrow(event.key) || event.ctrlKey || event.altKey || event.metaKey) return;
    event.preventDefault();
    const container = event.currentTarget as Element;
    const items = [...container.querySelectorAll<HTMLElement>('[data-key]')].filter(
      (other) => other !== item && keys().includes(other.dataset.key!),
    );
    const boxes = items.map((other) => other.getBoundingClientRect());
    items[neighbourOf(item.getBoundingClientRect(), boxes, event.key)]?.focus();
  }

  const arrowListeners = {
    onFocusin: (event: FocusEvent) => (focused.value = itemOf(event)?.dataset.key ?? focused.value),
    onKeydown,
  };
  return { tabindexOf, arrowListeners };
}
