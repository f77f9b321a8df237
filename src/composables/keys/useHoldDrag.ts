import { ref } from 'vue';
import { HOLD } from './keystrokePoints';

/** Pixels that a pointer may tremble in a click. */
const CLICK_RANGE = 10;

/** The stretches over which an action is held, each from its first point to the one where it ends. */
export function heldStretches(states: number[]) {
  const stretches: { start: number; length: number }[] = [];
  states.forEach((state, point) => {
    if (state !== HOLD) return;
    const last = stretches.at(-1);
    if (last && last.start + last.length === point) last.length++;
    else stretches.push({ start: point, length: 1 });
  });
  return stretches;
}

/** A drag to the right from a point of an action: it is held as far as the drag reaches. A click is length 0. */
export function useHoldDrag(change: (action: number, start: number, length: number) => void) {
  const drag = ref<{ action: number; start: number; from: number; step: number; distance: number }>();

  function startDrag(event: PointerEvent, action: number, start: number) {
    if (event.button !== 0) return;
    const cell = event.currentTarget as HTMLElement;
    cell.setPointerCapture(event.pointerId);
    drag.value = { action, start, from: event.clientX, step: cell.offsetWidth, distance: 0 };
  }

  function moveDrag(event: PointerEvent) {
    if (!drag.value) return;
    const { from, step, start } = drag.value;
    drag.value.distance = Math.min(Math.max(event.clientX - from, 0), (3 - start) * step);
  }

  function endDrag() {
    if (!drag.value) return;
    const { action, start, step, distance } = drag.value;
    drag.value = undefined;
    const length = Math.round(distance / step);
    if (length > 0 || distance < CLICK_RANGE) change(action, start, length);
  }

  return { drag, startDrag, moveDrag, endDrag, cancelDrag: () => (drag.value = undefined) };
}
