import { BLACK } from '@/composables/animations/frames';
import { TEXT_GLYPHS } from './glyphs';

export interface TypedCharacter {
  character: string;
  color: string;
}

const GLYPH_WIDTH = 5;

const widthOf = (length: number) => length * (GLYPH_WIDTH + 1) - 1;

/** The frames that a text takes: one where it fits, else as many as it needs to run across the screen. */
export const textFrameCount = (length: number, cols: number) =>
  widthOf(length) <= cols ? 1 : widthOf(length) + cols;

/** Writes a text onto a screen; one that is too long runs from right to left. */
export function buildTextFrames(text: TypedCharacter[], cols: number, rows: number) {
  const strip = text.flatMap(({ character, color }, index) => [
    ...(index > 0 ? [[]] : []),
    ...Array.from({ length: GLYPH_WIDTH }, (_, col) =>
      TEXT_GLYPHS[character]!.map((line) => (line[col] === '#' ? color : BLACK)),
    ),
  ]);
  const top = Math.floor((rows - GLYPH_WIDTH) / 2);
  const count = textFrameCount(text.length, cols);
  // A dark column stays at the left edge where there is room for it.
  const margin = strip.length < cols ? 1 : 0;
  return Array.from({ length: count }, (_, frame) => {
    const offset = count === 1 ? -margin : frame - cols + 1;
    return Array.from(
      { length: rows * cols },
      (_, place) => strip[(place % cols) + offset]?.[Math.floor(place / cols) - top] ?? BLACK,
    );
  });
}
