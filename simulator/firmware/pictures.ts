/** What the keyboard makes of the pictures, clocks and figures that it was sent. */
import { u16 } from './memory';

interface ColourAnimation {
  /** Hundredths of a second between two frames. */
  delay: number;
  /** Red, green and blue of each light or pixel, frame by frame. */
  frames: Uint8Array[];
}

/** An animation of the key lights or of the dot-matrix screen with so many lights. */
export function colourAnimation(upload: Uint8Array, lights: number): ColourAnimation {
  const frameSize = lights * 3;
  const frames = Array.from({ length: u16(upload, 0) }, (_, index) =>
    upload.slice(4 + index * frameSize, 4 + (index + 1) * frameSize),
  );
  return { delay: u16(upload, 2), frames };
}

const DELAY_TABLE = 256;

/** An animation of the colour screen: two bytes a pixel. */
export function screenAnimation(upload: Uint8Array, pixels: number): Uint8Array[] {
  const frameSize = pixels * 2;
  return Array.from({ length: upload[0] ?? 0 }, (_, index) =>
    upload.slice(DELAY_TABLE + index * frameSize, DELAY_TABLE + (index + 1) * frameSize),
  );
}

export interface ScreenClock {
  /** Year (of the century), month, day, hour, minute, second. */
  time: number[];
  /** 0 is Sunday. */
  weekday: number;
}

const clockMarks: Record<number, 'dotMatrix' | 'tft'> = { 0x3a: 'dotMatrix', 0x5a: 'tft' };

/** The clock that a temporary command sets; undefined when it brings something else. */
export function clockIn(
  content: Uint8Array,
): { screen: 'dotMatrix' | 'tft'; clock: ScreenClock } | undefined {
  const screen = clockMarks[content[0] ?? 0];
  if (!screen || content[1] !== 1) return undefined;
  return { screen, clock: { time: [...content.subarray(3, 9)], weekday: content[9] ?? 0 } };
}
