import * as v from 'valibot';
import { BLACK } from '@/composables/animations/frames';
import { DEFAULT_SPEED, durationOf, headOf, MAX_SPEED, MIN_SPEED } from '@/composables/animations/speed';
import type { KeyRows, Rgb } from '@/records/deviceRecord';
import type { TextKey } from '@/locales/textKey';
import { hexToRgb } from '@/utils/colors';

const animation = v.object({
  gifId: v.string(),
  name: v.fallback(v.string(), ''),
  /** Catalogue key of a built-in animation's name. */
  text: v.fallback(v.optional(v.string() as v.GenericSchema<TextKey>), undefined),
  speed: v.fallback(v.pipe(v.number(), v.minValue(MIN_SPEED), v.maxValue(MAX_SPEED)), DEFAULT_SPEED),
  /** A colour for each key of the layout, lit or not, frame after frame. */
  data: v.array(v.fallback(v.string(), BLACK)),
  /** The row lengths of the layout that it was made for. */
  cols: v.fallback(v.optional(v.array(v.number())), undefined),
});
/** An animation that the keyboard plays on its keys. */
export type GifLightingItem = v.InferOutput<typeof animation>;

/** Checks an animation from a file or the store; damaged details are mended. */
export function readAnimation(value: unknown): GifLightingItem | undefined {
  const { success, output } = v.safeParse(animation, value);
  return success ? output : undefined;
}

/** What the keyboard holds; it may not tell, which is no limit. */
export const frameLimitOf = ({ gifMaxFrames }: { gifMaxFrames?: number }) => gifMaxFrames || Infinity;

/** Milliseconds that a frame is shown. */
export const frameTimeOf = (speed: number) => durationOf(speed) * 20;

/** The head and the colours of an upload; keys without a light are left out. */
export function encodeAnimation(speed: number, frames: string[][], keyList: KeyRows) {
  const keys = keyList.flat();
  const colors: Rgb[] = frames.flatMap((frame) =>
    keys.flatMap(({ disabledLight }, index) => (disabledLight ? [] : hexToRgb(frame[index] ?? BLACK))),
  );
  return { head: headOf(frames.length, speed), colors };
}
