/*
 * Converts RGBA pictures to the 16-bit colours of a screen and assembles the bytes of an upload.
 * `encodeTftImage` picks a frame encoder by kind, joins the encoded frames and, for animations,
 * puts the delay table in front. Both encoders write their colours through `writePixel`, so the
 * byte order is decided in one place. `transformRgb565Frames` works on frames already encoded at
 * two bytes a pixel, not on the five-byte alpha groups.
 */
import type { Rgb } from '@/records/deviceRecord';

/** 1 writes a pixel's high byte first, anything else its low byte: the device's `tftColorByteOrder`. */
export type ByteOrder = number;

export interface TftFrame {
  /** RGBA pixels of one screen-sized picture. */
  pixels: ArrayLike<number>;
  delay?: number;
}

export type TftKind = 'gif' | 'gif_alpha' | 'image' | 'image_alpha';

/**
 * Red keeps 5 bits, green 6 and blue 5; the masks drop the low bits before the shifts, so fields
 * cannot overlap. Pure green gives (0xfc << 3) = 0x07e0.
 */
export const rgbToRgb565 = ({ r, g, b }: Rgb) => ((r & 0xf8) << 8) | ((g & 0xfc) << 3) | ((b & 0xf8) >> 3);

/**
 * The dropped low bits come back as zeros, so white returns as 248, 252, 248 rather than 255
 * throughout.
 */
export const rgb565ToRgb = (value: number): Rgb => ({
  r: (value >> 8) & 0xf8,
  g: (value >> 3) & 0xfc,
  b: (value << 3) & 0xf8,
});

export const splitRgb565 = (value: number): [high: number, low: number] => [value >> 8, value & 0xff];

export function writeRgb565Pair(
  buffer: Uint8Array,
  offset: number,
  high: number,
  low: number,
  order: ByteOrder,
) {
  buffer[offset] = order === 1 ? high : low;
  buffer[offset + 1] = order === 1 ? low : high;
}

function writePixel(
  buffer: Uint8Array,
  offset: number,
  pixels: ArrayLike<number>,
  pixel: number,
  order: ByteOrder,
) {
  const at = pixel * 4;
  const value = rgbToRgb565({ r: pixels[at]!, g: pixels[at + 1]!, b: pixels[at + 2]! });
  writeRgb565Pair(buffer, offset, value >> 8, value & 0xff, order);
}

/** Two bytes a pixel; alpha is dropped. */
export function rgbaToRgb565Frame(pixels: ArrayLike<number>, order: ByteOrder = 0) {
  const count = Math.floor(pixels.length / 4);
  const frame = new Uint8Array(count * 2);
  for (let i = 0; i < count; i++) writePixel(frame, i * 2, pixels, i, order);
  return frame;
}

/** Five bytes for two pixels: both colours, then the top halves of both alphas. */
export function rgbaToRgb565AlphaFrame(pixels: ArrayLike<number>, order: ByteOrder = 0) {
  const count = Math.floor(pixels.length / 4);
  // An odd last pixel still takes a whole group of five bytes: three pixels need ten.
  const frame = new Uint8Array(Math.ceil(count / 2) * 5);
  for (let i = 0; i < count; i++) {
    const isSecond = i % 2;
    const group = (i >> 1) * 5;
    const alpha = pixels[i * 4 + 3]! >> 4;
    writePixel(frame, group + isSecond * 2, pixels, i, order);
    // The first pixel of a pair fills the upper half and the second the lower. OR keeps what the
    // first wrote, and relies on the new array being zeroed.
    frame[group + 4]! |= isSecond ? alpha : alpha << 4;
  }
  return frame;
}

/** The 256 bytes that open an animation: the frame count, then the frames' delays. */
export function buildFrameDelayTable(delays: ArrayLike<number>) {
  const table = new Uint8Array(256).fill(0xff);
  const count = delays.length;
  table[0] = count;
  // The cap matters because a byte array would wrap: a delay of 60 gives 300, which would be
  // stored as 44 instead of 255.
  for (let i = 0; i < count - 1; i++) table[i + 1] = Math.min(delays[i]! * 5, 255);
  // The last frame's slot gets 0 instead of its delay, and the slots after it keep 0xff. Delays
  // 10, 60, 100 thus give 3, 50, 255, 0.
  table[count] = 0;
  return table;
}

/** The bytes that a screen upload sends for these frames; a still picture is the first frame alone. */
export function encodeTftImage(kind: TftKind, frames: TftFrame[], order: ByteOrder = 0) {
  const isAnimated = kind === 'gif' || kind === 'gif_alpha';
  const encodeFrame = kind.endsWith('_alpha') ? rgbaToRgb565AlphaFrame : rgbaToRgb565Frame;
  // An empty list gives no bytes for a still picture, but still the 256-byte table for an
  // animation.
  const used = isAnimated ? frames : frames.slice(0, 1);
  const parts = used.map(({ pixels }) => encodeFrame(pixels, order));
  if (isAnimated) parts.unshift(buildFrameDelayTable(used.map(({ delay = 0 }) => delay)));

  const bytes = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let offset = 0;
  for (const part of parts) {
    bytes.set(part, offset);
    offset += part.length;
  }
  return bytes;
}

/** Turns every frame clockwise, then mirrors it left to right. */
export function transformRgb565Frames(
  data: Uint8Array,
  width: number,
  height: number,
  { rotate = 0, flip = false }: { rotate?: 0 | 90 | 180 | 270; flip?: boolean } = {},
) {
  // Callers may get their own array back, here and for unfit lengths, so changing the result can
  // change the input.
  if (!rotate && !flip) return data;
  const frameSize = width * height * 2;
  if (!frameSize || data.length % frameSize) {
    console.warn(`${data.length} bytes are no whole ${width} × ${height} frames; they stay as they are`);
    return data;
  }

  const isUpright = rotate === 0 || rotate === 180;
  // A quarter turn swaps the sides, and rows in the output must be counted with the new width.
  const outputWidth = isUpright ? width : height;
  const output = new Uint8Array(data.length);
  for (let start = 0; start < data.length; start += frameSize) {
    for (let y = 0; y < height; y++) {
      for (let x = 0; x < width; x++) {
        const from = start + (y * width + x) * 2;
        let column = isUpright ? x : y;
        let row = isUpright ? y : x;
        // For a quarter turn of a 3 × 2 frame, the top left pixel starts at column 0, row 0 and
        // moves to column 2 - 1 - 0 = 1: the top right of the 2 × 3 result.
        if (rotate === 90 || rotate === 180) column = outputWidth - 1 - column;
        if (rotate === 180) row = height - 1 - row;
        if (rotate === 270) row = width - 1 - row;
        // Mirroring comes after the turn, so it uses the turned column and the output width; the
        // other order would give a different picture for quarter turns.
        if (flip) column = outputWidth - 1 - column;
        const to = start + (row * outputWidth + column) * 2;
        output[to] = data[from]!;
        output[to + 1] = data[from + 1]!;
      }
    }
  }
  return output;
}
