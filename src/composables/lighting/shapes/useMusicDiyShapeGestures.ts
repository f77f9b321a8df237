/*
 * Turns pointer movement into new shape transforms, with one drag at a time. Starting a drag
 * records where it began and listens on the window, so it goes on outside the area; release,
 * cancellation or the end of the scope removes the listeners.
 */
import { tryOnScopeDispose, useEventListener } from '@vueuse/core';
import { transformBy, type GestureMode, type Placed, type UpdateTransform } from './shapeTransform';

/** Moves and resizes shapes with the pointer over `area`, which is as large as the keyboard. */
export function useMusicDiyShapeGestures(
  area: () => HTMLElement | null | undefined,
  updateTransform: UpdateTransform,
) {
  let drag: (Placed & { mode: GestureMode; x: number; y: number; end: () => void }) | undefined;

  function stopInteraction() {
    drag?.end();
    drag = undefined;
  }

  function follow({ clientX, clientY }: PointerEvent) {
    const { width, height } = area()?.getBoundingClientRect() ?? { width: 0, height: 0 };
    if (!drag || !width || !height) return;
    const { mode, id, transform, x, y } = drag;
    // Measured from the start of the drag, not from the last move, so errors don't add up: from
    // 100 to 300 over a width of 800 is 0.25.
    updateTransform(id, transformBy(mode, transform, (clientX - x) / width, (clientY - y) / height));
  }

  function startInteraction(mode: GestureMode, { id, transform }: Placed, event: PointerEvent) {
    if (event.button !== 0) return;
    event.stopPropagation();
    // Ends a drag still running, whose listeners would otherwise stay on the window.
    stopInteraction();
    const ends = [
      useEventListener(window, 'pointermove', follow),
      useEventListener(window, ['pointerup', 'pointercancel'], stopInteraction),
    ];
    drag = {
      id,
      transform: { ...transform },
      mode,
      x: event.clientX,
      y: event.clientY,
      end: () => ends.forEach((end) => end()),
    };
  }

  tryOnScopeDispose(stopInteraction);
  return { startInteraction, stopInteraction };
}
