import { BLACK } from '@/composables/animations/frames';
import type { Rgb } from '@/records/deviceRecord';
import { convertHsvToRgb, rgbToHex } from '@/utils/colors';
import { TEXT_GLYPHS } from './glyphs';
import type { LedScreen } from './ledAnimation';

const frameOf = ({ cols, rows }: LedScreen, colorOf: (row: number, col: number) => string) =>
  Array.from({ length: rows * cols }, (_, place) => colorOf(Math.floor(place / cols), place % cols));

/** A letter in the middle of the screen. */
export function letterFrame(screen: LedScreen, text: Rgb, background: Rgb) {
  const [top, left] = [Math.floor((screen.rows - 5) / 2), Math.floor((screen.cols - 5) / 2)];
  return frameOf(screen, (row, col) =>
    rgbToHex(TEXT_GLYPHS.A![row - top]?.[col - left] === '#' ? text : background),
  );
}

const random = (end: number) => Math.floor(Math.random() * end);
const randomColor = () => rgbToHex(convertHsvToRgb(random(360), 1, 1));

/** Milliseconds from one frame of a screen that listens to music to the next. */
export const SOUND_PERIOD = 100;

/** What a screen that listens to music may show at a moment, by its style: rings, rows or columns. */
export function soundFrame(screen: LedScreen, style: number) {
  const { cols, rows } = screen;
  if (style === 1) {
    const rings = Array.from({ length: Math.ceil(Math.max(rows, cols) / 2) }, randomColor);
    const reach = random(rings.length + 1);
    const [middleRow, middleCol] = [Math.floor(rows / 2), Math.floor(cols / 2)];
    return frameOf(screen, (row, col) => {
      const ring = Math.max(Math.abs(row - middleRow), Math.abs(col - middleCol));
      return ring < reach ? rings[ring]! : BLACK;
    });
  }
  if (style !== 2 && style !== 3) return frameOf(screen, () => BLACK);
  const isByRow = style === 3;
  const bars = Array.from({ length: isByRow ? rows : cols }, () => ({
    color: randomColor(),
    length: random((isByRow ? cols : rows) + 1),
  }));
  return frameOf(screen, (row, col) => {
    const { color, length } = bars[isByRow ? row : col]!;
    return (isByRow ? col : rows - 1 - row) < length ? color : BLACK;
  });
}
