import { hexToRgb, rgbToHex } from '@/utils/colors';
import { askWorker, type LongWork } from './askWorker';
import type { Histogram } from './palette';
import { openGif } from './readGif';
import { countColors, startGif, type GifOptions } from './writeGif';

interface GridFrame {
  /** One colour a cell, row by row. */
  colors: string[];
  cols: number;
  rows: number;
}

interface LedFrames {
  /** The colours of each frame, row by row. */
  frames: string[][];
  frameCount: number;
  /** Of the GIF. */
  width: number;
  height: number;
}

const BLACK = '#000000';

/** Reads a GIF as frames of `cols` × `rows` colours: each cell has the colour under its centre. */
export function readLedFrames(
  bytes: ArrayBuffer,
  cols: number,
  rows: number,
  onProgress?: (percent: number) => void,
): LedFrames {
  const { width, height, frameCount, compose } = openGif(bytes);
  const centre = (cell: number, cells: number, side: number) => Math.floor(((cell + 0.5) * side) / cells);
  const places = Array.from(
    { length: rows * cols },
    (_, cell) =>
      4 * (centre(Math.floor(cell / cols), rows, height) * width + centre(cell % cols, cols, width)),
  );
  const frames = Array.from(compose(), ({ pixels }, index) => {
    onProgress?.(Math.floor((index / frameCount) * 100));
    return places.map((at) =>
      pixels[at + 3]! < 128
        ? BLACK
        : rgbToHex({ r: pixels[at]!, g: pixels[at + 1]!, b: pixels[at + 2]! }).toUpperCase(),
    );
  });
  return { frames, frameCount, width, height };
}

/** Reads a GIF in a worker: a long one takes seconds, in which the page has to stay usable. */
export async function importGifToLedFrames(
  file: Blob,
  cols: number,
  rows: number,
  work: LongWork = {},
): Promise<LedFrames> {
  const worker = new Worker(new URL('./ledFrames.worker.ts', import.meta.url), { type: 'module' });
  return askWorker<LedFrames>(worker, { bytes: await file.arrayBuffer(), cols, rows }, work);
}

/** Draws frames of coloured cells and writes them as one GIF; all cells are as large as those of the first frame. */
export function exportLedFramesGif(
  frames: GridFrame[],
  { delay, ...options }: GifOptions & { delay: number },
) {
  const [first] = frames;
  if (!first) throw new Error('An animation needs a frame');
  const { width, height } = options;
  const cellWidth = Math.floor(width / first.cols);
  const cellHeight = Math.floor(height / first.rows);

  function draw({ colors, cols, rows }: GridFrame) {
    const pixels = new Uint8ClampedArray(width * height * 4);
    const cells = colors.map(hexToRgb);
    for (let y = 0; y < Math.min(height, rows * cellHeight); y++) {
      for (let x = 0; x < Math.min(width, cols * cellWidth); x++) {
        const cell = cells[Math.floor(y / cellHeight) * cols + Math.floor(x / cellWidth)];
        if (cell) pixels.set([cell.r, cell.g, cell.b], (y * width + x) * 4);
      }
    }
    return pixels;
  }

  const histogram: Histogram = new Map();
  for (const frame of frames) countColors(histogram, draw(frame));
  const gif = startGif(histogram, frames.length, options);
  for (const frame of frames) gif.addFrame(draw(frame), delay);
  return gif.finish();
}
