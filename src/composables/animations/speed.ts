export const MIN_SPEED = 50;
export const MAX_SPEED = 104;
export const DEFAULT_SPEED = 100;

/** How long a frame is shown, in the unit of devices. A stored speed may lie outside the range. */
export const durationOf = (speed: number) =>
  Math.ceil(106 - Math.min(MAX_SPEED, Math.max(MIN_SPEED, speed || DEFAULT_SPEED)));

const word = (value: number) => [value & 0xff, value >> 8];

/** The four bytes that open the upload of an animation. */
export const headOf = (frameCount: number, speed: number) => [
  ...word(frameCount),
  ...word(durationOf(speed)),
];
