import type { KeyboardConfig } from '@/config/deviceConfig';
import type { Rgb } from '@/records/deviceRecord';
import { BLACK, columnsOfRow, createKeyColorGrid, type KeyColorGrid } from './keyColorGrid';

type Picture = Pick<ImageData, 'width' | 'height' | 'data'>;
type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

/** A key that lies over a canvas, with its place in the model's rows. */
export interface KeyOverCanvas {
  row: number;
  /** Position in the row, from 0. */
  position: number;
  element: Element;
}

/** The mean colour of a part of a picture; what lies beside the picture doesn't count. */
export function sampleColor({ width, height, data }: Picture, box: Box): Rgb {
  const left = Math.max(0, box.left);
  const top = Math.max(0, box.top);
  const right = Math.min(width, box.left + box.width);
  const bottom = Math.min(height, box.top + box.height);
  if (right <= left || bottom <= top) return BLACK;

  const [firstX, firstY] = [Math.floor(left), Math.floor(top)];
  const endX = Math.min(width, firstX + Math.ceil(right - left));
  const endY = Math.min(height, firstY + Math.ceil(bottom - top));
  let [r, g, b] = [0, 0, 0];
  for (let y = firstY; y < endY; y++) {
    for (let at = (y * width + firstX) * 4; at < (y * width + endX) * 4; at += 4) {
      r += data[at]!;
      g += data[at + 1]!;
      b += data[at + 2]!;
    }
  }
  const count = (endX - firstX) * (endY - firstY);
  return { r: Math.round(r / count), g: Math.round(g / count), b: Math.round(b / count) };
}

/**
 * The colours that a canvas shows under the keys that lie over it, as both stand on the screen now. Ask the canvas
 * for its context with `willReadFrequently`. Nothing comes back while there is no picture or no key.
 */
export function sampleKeyColors(
  config: Pick<KeyboardConfig, 'keyList' | 'musicConfig'>,
  context: CanvasRenderingContext2D,
  keys: KeyOverCanvas[],
): KeyColorGrid | undefined {
  const { canvas } = context;
  const frame = canvas.getBoundingClientRect();
  if (!keys.length || !frame.width || !frame.height || !canvas.width || !canvas.height) return undefined;
  const picture = context.getImageData(0, 0, canvas.width, canvas.height);
  const scaleX = canvas.width / frame.width;
  const scaleY = canvas.height / frame.height;
  const columns = config.keyList.map((_, row) => columnsOfRow(config, row));
  const grid = createKeyColorGrid(config);
  for (const { row, position, element } of keys) {
    const col = columns[row]?.[position];
    if (col === undefined || !grid[row]?.[col]) continue;
    const key = element.getBoundingClientRect();
    grid[row][col] = sampleColor(picture, {
      left: (key.left - frame.left) * scaleX,
      top: (key.top - frame.top) * scaleY,
      width: key.width * scaleX,
      height: key.height * scaleY,
    });
  }
  return grid;
}
