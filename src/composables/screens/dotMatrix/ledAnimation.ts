import * as v from 'valibot';
import { BLACK, splitFrames } from '@/composables/animations/frames';
import { DEFAULT_SPEED, durationOf, headOf } from '@/composables/animations/speed';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';
import type { TextKey } from '@/locales/textKey';
import { hexToRgb, reorderByLedIndex } from '@/utils/colors';

const ledAnimation = v.object({
  ledId: v.string(),
  name: v.fallback(v.string(), ''),
  speed: v.fallback(v.number(), DEFAULT_SPEED),
  /** Colours of all frames, each row by row. */
  data: v.array(v.fallback(v.string(), BLACK)),
  /** The number of a mode that the device plays by itself. */
  type: v.fallback(v.optional(v.number()), undefined),
});

/** An animation of a dot-matrix screen. */
export interface LedAnimation extends v.InferOutput<typeof ledAnimation> {
  /** Catalogue key of the name, where the animation comes with the program. */
  text?: TextKey;
}

/** Checks a stored record; damaged details are mended. */
export function readLedAnimation(stored: unknown): LedAnimation | undefined {
  const { success, output } = v.safeParse(ledAnimation, stored);
  return success ? output : undefined;
}

export const ledNameOf = ({ text, name }: Pick<LedAnimation, 'text' | 'name'>) => (text ? t(text) : name);

export interface LedScreen {
  cols: number;
  rows: number;
  /** Names the screen's library. */
  screenKey: string;
}

export const ledScreenOf = ({ ledConfig }: KeyboardConfig): LedScreen => ({
  cols: ledConfig?.cols ?? 63,
  rows: ledConfig?.rows ?? 5,
  screenKey: ledConfig?.screenKey ?? '',
});

/** The frames that a screen holds; a device may not tell. */
export const ledFrameLimitOf = ({ ledMaxFrames }: { ledMaxFrames?: number }) => ledMaxFrames || 260;

/** Asked before the frames beyond that limit are left out. */
export const ledLimitQuestion = ({ ledMaxFrames }: { ledMaxFrames?: number }) =>
  ledMaxFrames ? joinTexts(t('led_text30'), ledMaxFrames) : t('led_text31');

/** Milliseconds that a frame is shown. */
export const ledFrameTimeOf = (speed: number) => durationOf(speed) * 10;

const [STRIP_WIDTH, STRIPED_COLS, STRIPED_ROWS] = [14, 63, 5];

/** Screens of 63 columns are wired in strips of 14 columns, each row by row: where the colour of a place goes. */
export const stripOrder = Array.from({ length: STRIPED_COLS * STRIPED_ROWS }, (_, place) => {
  const [row, col] = [Math.floor(place / STRIPED_COLS), place % STRIPED_COLS];
  const start = col - (col % STRIP_WIDTH);
  const width = Math.min(STRIP_WIDTH, STRIPED_COLS - start);
  return start * STRIPED_ROWS + row * width + (col - start);
});

const stripedScreens = new Set(['r5c63', 'r5c63_ivok']);

/** The head and the colours of an upload. */
export function encodeLedAnimation({ speed, data }: LedAnimation, screen: LedScreen, maxFrames = Infinity) {
  const frames = splitFrames(data, screen.cols * screen.rows).slice(0, maxFrames);
  const wired = stripedScreens.has(screen.screenKey)
    ? frames.map((frame) => reorderByLedIndex(frame, stripOrder))
    : frames;
  return { head: headOf(frames.length, speed), colors: wired.flat().map(hexToRgb) };
}
