import type { MacroStep } from './deviceMacros';

interface LaneMark {
  lane: number;
  kind: 'start' | 'through' | 'end' | 'alone';
}

export interface LanedStep {
  /** The lines that run through the step's row. */
  marks: LaneMark[];
  /** Index of the release that ends a press, or of the press that a release ends. */
  partner?: number;
}

/** Joins each press with its release by a line, as far left as the keys that are down at the same time allow. */
export function laneSteps(steps: MacroStep[]): LanedStep[] {
  const laned: LanedStep[] = steps.map(() => ({ marks: [] }));
  const isSameKey = (a: MacroStep, b: MacroStep) => a.value === b.value && a.actionType === b.actionType;
  const isFree = (lane: number, from: number, to: number) =>
    laned.slice(from, to + 1).every(({ marks }) => marks.every((mark) => mark.lane !== lane));

  steps.forEach((step, from) => {
    if (laned[from]!.partner !== undefined) return;
    const next = step.isPress ? steps.findIndex((other, at) => at > from && isSameKey(step, other)) : -1;
    // A key that is pressed again before its release has none of its own.
    const to = next >= 0 && !steps[next]!.isPress ? next : from;
    let lane = 0;
    while (!isFree(lane, from, to)) lane++;
    if (to === from) {
      laned[from]!.marks.push({ lane, kind: 'alone' });
      return;
    }
    laned[from]!.partner = to;
    laned[to]!.partner = from;
    for (let at = from; at <= to; at++) {
      laned[at]!.marks.push({ lane, kind: at === from ? 'start' : at === to ? 'end' : 'through' });
    }
  });
  return laned;
}
