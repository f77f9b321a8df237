import { GifWriter } from 'omggif';
import { medianCutPalette, type Histogram } from './palette';

export interface GifOptions {
  width: number;
  height: number;
  /** How often it repeats; 0 for ever. */
  loop?: number;
}

const colorAt = (pixels: Uint8ClampedArray, at: number) =>
  (pixels[at]! << 16) | (pixels[at + 1]! << 8) | pixels[at + 2]!;

/** Adds the colours of a picture (RGBA) to a histogram; alpha is ignored. */
export function countColors(histogram: Histogram, pixels: Uint8ClampedArray) {
  for (let at = 0; at < pixels.length; at += 4) {
    const color = colorAt(pixels, at);
    histogram.set(color, (histogram.get(color) ?? 0) + 1);
  }
}

/** Starts a GIF whose frames have the colours of the histogram; delays are hundredths of a second. */
export function startGif(histogram: Histogram, frameCount: number, { width, height, loop = 0 }: GifOptions) {
  const { palette, colorMap } = medianCutPalette(histogram);
  while (palette.length < 2 || palette.length & (palette.length - 1)) palette.push(0);
  // A pixel takes 12 bits at worst; the rest is for heads and block lengths.
  const bytes = new Uint8Array(2048 + frameCount * (Math.ceil(width * height * 1.6) + 64));
  const writer = new GifWriter(bytes, width, height, { palette, loop });
  return {
    addFrame(pixels: Uint8ClampedArray, delay: number) {
      const indexes = Array.from(
        { length: width * height },
        (_, pixel) => colorMap.get(colorAt(pixels, pixel * 4)) ?? 0,
      );
      writer.addFrame(0, 0, width, height, indexes, { delay, disposal: 2 });
    },
    finish: () => new Blob([bytes.subarray(0, writer.end())], { type: 'image/gif' }),
  };
}
