/** Three depths of one key, in millimetres, each at least a step below the one before it. */
export type Depths = [number, number, number];

export const initialDepths: Depths = [0.6, 2, 3];

/** Moves one depth; the deeper and the shallower ones make room. */
export function moveDepth(depths: Depths, moved: number, value: number, step: number, deepest: number) {
  const perMillimetre = Math.round(1 / step);
  const steps = depths.map((depth) => Math.round(depth * perMillimetre));
  const bottom = Math.round(deepest * perMillimetre);
  const roomBelow = (at: number) => bottom - (depths.length - 1 - at);
  const wanted = Math.round(value * perMillimetre);
  const least = moved === 0 ? 1 : steps[moved - 1]! + 1;
  steps[moved] = Math.min(Math.max(wanted, least), roomBelow(moved));
  for (let at = moved + 1; at < steps.length; at++)
    steps[at] = Math.min(Math.max(steps[at]!, steps[at - 1]! + 1), roomBelow(at));
  for (let at = moved - 1; at >= 0; at--) steps[at] = Math.min(steps[at]!, steps[at + 1]! - 1);
  return steps.map((count) => count / perMillimetre) as Depths;
}
