import type { ShapeTransform } from './musicDiyShape';

/** The least side of a shape, as part of the keyboard's. */
export const MUSIC_DIY_MIN_SHAPE_SIZE = 0.04;

/** The sides and corners by which a shape is resized. */
export const resizeModes = [
  'resize-nw',
  'resize-n',
  'resize-ne',
  'resize-e',
  'resize-se',
  'resize-s',
  'resize-sw',
  'resize-w',
] as const;
export type GestureMode = 'drag' | (typeof resizeModes)[number];

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));

/** One direction of a resize: the edge that is held moves, the other one stays. */
function resizeSide(centre: number, size: number, by: number, isStart: boolean, isEnd: boolean) {
  let start = centre - size / 2;
  let end = centre + size / 2;
  if (isStart) start = clamp(start + by, 0, end - MUSIC_DIY_MIN_SHAPE_SIZE);
  if (isEnd) end = clamp(end + by, start + MUSIC_DIY_MIN_SHAPE_SIZE, 1);
  return { centre: (start + end) / 2, size: end - start };
}

/** Where a shape lies after it was moved or resized by parts of the keyboard's size. It stays on the keyboard. */
export function transformBy(
  mode: GestureMode,
  { x, y, width, height }: ShapeTransform,
  dx: number,
  dy: number,
): Partial<ShapeTransform> {
  if (mode === 'drag')
    return {
      x: clamp(x + dx, width / 2, 1 - width / 2),
      y: clamp(y + dy, height / 2, 1 - height / 2),
    };
  const sides = mode.slice('resize-'.length);
  const across = resizeSide(x, width, dx, sides.includes('w'), sides.includes('e'));
  const down = resizeSide(y, height, dy, sides.includes('n'), sides.includes('s'));
  return { x: across.centre, y: down.centre, width: across.size, height: down.size };
}

export interface Placed {
  id: string;
  transform: ShapeTransform;
}

export type UpdateTransform = (id: string, changes: Partial<ShapeTransform>) => void;

const KEY_STEP = 0.02;
const arrows: Record<string, [number, number]> = {
  ArrowLeft: [-KEY_STEP, 0],
  ArrowRight: [KEY_STEP, 0],
  ArrowUp: [0, -KEY_STEP],
  ArrowDown: [0, KEY_STEP],
};

/** Moves a shape with the arrow keys; with Shift they move its lower right corner. Tells whether the key did. */
export function transformByKey(
  event: KeyboardEvent,
  { id, transform }: Placed,
  updateTransform: UpdateTransform,
) {
  const step = arrows[event.key];
  if (!step || event.ctrlKey || event.altKey || event.metaKey) return false;
  event.preventDefault();
  updateTransform(id, transformBy(event.shiftKey ? 'resize-se' : 'drag', transform, ...step));
  return true;
}
