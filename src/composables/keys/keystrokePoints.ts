import type { DksRecord } from '@/records/deviceRecord';

/**
 * The four points of a stroke, in tenths of a millimetre: two on the way down, and the same two depths on the way
 * up. The lower one lies at least a tenth below the upper one.
 */
export type StrokePoints = Pick<DksRecord, 'makeValue1' | 'makeValue2' | 'breakValue1' | 'breakValue2'>;

export const pointNames = ['makeValue1', 'makeValue2', 'breakValue1', 'breakValue2'] as const;

/** How the points are told, in the same order. */
export const strokeStations = [
  { text: 'mask_dks_icon1', icon: 'i-carbon:arrow-down' },
  { text: 'mask_dks_icon2', icon: 'i-carbon:arrow-down' },
  { text: 'mask_dks_icon3', icon: 'i-carbon:arrow-up' },
  { text: 'mask_dks_icon4', icon: 'i-carbon:arrow-up' },
] as const;

const pointsAt = (upper: number, lower: number): StrokePoints => ({
  makeValue1: upper,
  makeValue2: lower,
  breakValue1: lower,
  breakValue2: upper,
});

export const initialPoints = pointsAt(16, 30);

/** Moves a point with its partner on the other way; the other two make room. `deepest` is in tenths too. */
export function movePoint(
  points: StrokePoints,
  name: keyof StrokePoints,
  depth: number,
  deepest: number,
): StrokePoints {
  if (name === 'makeValue1' || name === 'breakValue2') {
    const upper = Math.min(Math.max(depth, 1), deepest - 1);
    return pointsAt(upper, Math.max(points.makeValue2, upper + 1));
  }
  const lower = Math.min(Math.max(depth, 2), deepest);
  return pointsAt(Math.min(points.makeValue1, lower - 1), lower);
}

/** What an action does at a point. */
const NOTHING = 0;
export const TAP = 1;
export const HOLD = 2;

/** The states of an action once it is held from a point over `length` further ones; 0 taps there, or ends it. */
export function holdFrom(states: number[], start: number, length: number): number[] {
  if (length === 0)
    return states.map((state, point) => (point === start ? (state === NOTHING ? TAP : NOTHING) : state));
  const end = Math.min(start + length, states.length - 1);
  // What was held here before ends with the new stretch.
  let next = end;
  while (states[next] === HOLD) next++;
  return states.map((state, point) => {
    if (point >= start && point < end) return HOLD;
    return point >= end && point < next ? NOTHING : state;
  });
}
