import type { LayoutKey } from '@/records/deviceRecord';
import { caseSize, placeKeys } from '@/components/keyboard/geometry';

/** Pixels of a layout unit in a keyboard that isn't shrunk. */
export const FULL_UNIT = 4;
/** How far a keyboard may shrink. */
export const LEAST_ZOOM = 0.6;
export const SIDE_BAR_WIDTH = 328;
export const RAIL_WIDTH = 60;
/** The column of buttons beside the keys. */
export const KEY_COLUMN_WIDTH = 168;
export const COLUMN_GAP = 16;

/** Between the frame, the keys and their column. */
const GAPS = 2 * 24 + COLUMN_GAP;

/**
 * What becomes of the frame in a window of that width. Only the window and the model decide, never what is drawn:
 * a side bar that gives way, or a keyboard that shrinks, can't change the answer.
 */
export function fitFrame(windowWidth: number, keyList: LayoutKey[][]) {
  const keysWidth = caseSize(placeKeys(keyList)).width * FULL_UNIT;
  const besideKeys = KEY_COLUMN_WIDTH + GAPS;
  return {
    isCollapsed: windowWidth < SIDE_BAR_WIDTH + keysWidth + besideKeys,
    isTooSmall: windowWidth < RAIL_WIDTH + keysWidth * LEAST_ZOOM + besideKeys,
  };
}
