import { BLACK } from '@/composables/animations/frames';
import type { TextKey } from '@/locales/textKey';
import type { CompanionColor, HardwareInfo } from '@/services/companion';
import { SMALL_DIGITS, type Glyph } from '../glyphs';

/** What widgets draw from; the companion service may not have told its part yet. */
export interface WidgetFeed {
  now: Date;
  hardware?: Partial<HardwareInfo> | undefined;
  music?: CompanionColor[] | undefined;
}

/** A picture that is drawn anew again and again and streamed to the screen. */
export interface LiveWidget {
  ledId: string;
  /** Catalogue key of its name. */
  text: TextKey;
  cols: number;
  /** What it needs of the companion service. */
  source?: 'hardware' | 'music';
  draw: (feed: WidgetFeed) => string[];
}

export const WIDGET_ROWS = 5;

export const blankFrame = (cols: number) => Array.from({ length: cols * WIDGET_ROWS }, () => BLACK);

const inks: Record<string, string> = { '#': '#00FFFF', g: '#32FF00', y: '#FFD800', r: '#FF0000' };

/** Draws a sign onto a frame; its dots stay as they were. */
export function stamp(frame: string[], cols: number, sign: Glyph, left: number) {
  sign.forEach((line, row) =>
    [...line].forEach((mark, col) => {
      if (inks[mark]) frame[row * cols + left + col] = inks[mark];
    }),
  );
}

const WIDE = 63;
/** The battery at the right edge. */
const emblem = ['.##.', '#gg#', '#yy#', '#rr#', '####'];

/** A widget of the wide screens: a sign with the emblem beside it. */
export function drawSign(draw: (frame: string[], cols: number) => void) {
  const frame = blankFrame(WIDE);
  draw(frame, WIDE);
  stamp(frame, WIDE, emblem, WIDE - 4);
  return frame;
}

/** A sign with numbers in it, each of two digits and at its column. */
export const drawFigures = (sign: Glyph, figures: [left: number, value: number | undefined][]) =>
  drawSign((frame, cols) => {
    for (const [left, value] of figures) {
      const shown = Math.min(99, Math.max(0, Math.floor(value || 0)));
      [...String(shown).padStart(2, '0')].forEach((digit, at) =>
        stamp(frame, cols, SMALL_DIGITS[digit]!, left + at * 4),
      );
    }
    stamp(frame, cols, sign, 0);
  });
