import type { Rgb } from '@/records/deviceRecord';
import type { TextKey } from '@/locales/textKey';
import { convertHsvToRgb, rgbToHex } from '@/utils/colors';
import type { Glyph } from '../glyphs';

/** An animation that comes with the program. It is drawn for any size of screen, and ends where it begins. */
export interface Scene {
  ledId: string;
  /** Catalogue key of its name. */
  text: TextKey;
  speed: number;
  frames: number;
  /** Narrower screens can't show it. */
  minCols?: number;
  /** Draws one moment; `time` runs from 0 to 1. */
  draw: (canvas: Canvas, time: number) => void;
}

export const TURN = 2 * Math.PI;
export const fraction = (value: number) => value - Math.floor(value);
export const limit = (value: number, low = 0, high = 1) => Math.min(high, Math.max(low, value));
/** 1 at `value` 0, falling to 0 at a distance of `reach`. */
export const falloff = (value: number, reach: number) => limit(1 - Math.abs(value) / reach);
/** The same number from 0 to 1 for the same seed. */
export const chance = (seed: number) => fraction(Math.sin(seed * 127.1 + 11.7) * 43758.5453);

export const rgb = (r: number, g: number, b: number): Rgb => ({ r, g, b });
export const hue = (turn: number, saturation = 1, value = 1) =>
  convertHsvToRgb(fraction(turn) * 360, saturation, value);
export const mix = (from: Rgb, to: Rgb, part: number): Rgb => ({
  r: from.r + (to.r - from.r) * part,
  g: from.g + (to.g - from.g) * part,
  b: from.b + (to.b - from.b) * part,
});

/** Lights that are added to each other, as light is. */
export class Canvas {
  /** Red, green and blue of each light, row by row. */
  readonly #light: Float32Array;

  constructor(
    readonly cols: number,
    readonly rows: number,
  ) {
    this.#light = new Float32Array(cols * rows * 3);
  }

  #isOnScreen = (x: number, y: number) => x >= 0 && x < this.cols && y >= 0 && y < this.rows;

  #set(x: number, y: number, { r, g, b }: Rgb) {
    const at = (y * this.cols + x) * 3;
    this.#light[at] = r;
    this.#light[at + 1] = g;
    this.#light[at + 2] = b;
  }

  /** Adds light at a place, which may lie between the lights or beside the screen. */
  add(x: number, y: number, { r, g, b }: Rgb, strength = 1) {
    const [left, top] = [Math.floor(x), Math.floor(y)];
    for (let col = left; col <= left + 1; col++)
      for (let row = top; row <= top + 1; row++) {
        const part = strength * (1 - Math.abs(x - col)) * (1 - Math.abs(y - row));
        if (part <= 0 || !this.#isOnScreen(col, row)) continue;
        const at = (row * this.cols + col) * 3;
        this.#light[at]! += r * part;
        this.#light[at + 1]! += g * part;
        this.#light[at + 2]! += b * part;
      }
  }

  /** Gives every light the colour that a function tells. */
  fill(colorOf: (x: number, y: number) => Rgb) {
    for (let y = 0; y < this.rows; y++) for (let x = 0; x < this.cols; x++) this.#set(x, y, colorOf(x, y));
  }

  /** Puts a picture over what is there, each mark in its ink; marks without one are transparent. */
  stamp(sign: Glyph, left: number, top: number, inks: Record<string, Rgb>) {
    const [startX, startY] = [Math.round(left), Math.round(top)];
    sign.forEach((line, row) =>
      [...line].forEach((mark, col) => {
        const ink = inks[mark];
        if (ink && this.#isOnScreen(startX + col, startY + row)) this.#set(startX + col, startY + row, ink);
      }),
    );
  }

  toColors() {
    const channel = (at: number) => Math.round(limit(this.#light[at]!, 0, 255));
    return Array.from({ length: this.cols * this.rows }, (_, place) =>
      rgbToHex(rgb(channel(place * 3), channel(place * 3 + 1), channel(place * 3 + 2))),
    );
  }
}
