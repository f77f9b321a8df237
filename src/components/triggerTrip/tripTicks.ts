/** Millimetres between two ticks. */
const STEP = 0.5;

/** The ticks of a travel scale that runs from `min`, at the top, to `max`. */
export function tripTicks(min: number, max: number) {
  const first = Math.ceil(min / STEP);
  const count = max > min ? Math.max(Math.floor(max / STEP) - first + 1, 0) : 0;
  return Array.from({ length: count }, (_, index) => {
    const value = (first + index) * STEP;
    return { label: value.toFixed(2), topPercent: (100 * (value - min)) / (max - min) };
  });
}
