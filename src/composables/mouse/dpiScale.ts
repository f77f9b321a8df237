/** Nobody plays below it; mice that can go there would leave half of the scale to it. */
const START = 50;

/** Places of sensitivities between slow (0) and fast (1): each doubling takes the same way. */
export function dpiScale(min: number, max: number) {
  const start = Math.max(min, START);
  const placeOf = (dpi: number) => Math.min(1, Math.max(0, Math.log(dpi / start) / Math.log(max / start)));
  const dpiAt = (place: number) => (place > 0 ? start * (max / start) ** place : min);
  return { placeOf, dpiAt };
}
