import { get, update } from 'idb-keyval';
import * as v from 'valibot';
import { getSupplierAssetUrl } from '@/utils/assets';
import { plainCopy } from '@/utils/plainCopy';
import { createQueue } from '@/utils/queue';
import type { TftScreen } from './tftScreen';

const size = v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(4096));

const tftAnimation = v.object({
  width: size,
  height: size,
  frames: v.number(),
  /** Pictures of the screen's size, and hundredths of a second that each is shown. */
  frameData: v.pipe(
    v.array(
      v.object({
        dataUrl: v.pipe(v.string(), v.regex(/^data:image\/png;base64,[\w+/=]+$/)),
        delay: v.pipe(
          v.number(),
          v.transform((delay) => Math.min(Math.max(Math.round(delay), 1), 0xffff)),
        ),
      }),
    ),
    v.minLength(1),
  ),
  /** It came with the screen, and stays as it is. */
  tftId: v.optional(v.union([v.string(), v.number(), v.boolean()])),
});

export type TftAnimation = v.InferOutput<typeof tftAnimation>;
export type TftFrameData = TftAnimation['frameData'][number];

/** Checks an animation from a file, from others or from the store. */
export function readTftAnimation(value: unknown): TftAnimation | undefined {
  const { success, output } = v.safeParse(tftAnimation, value);
  return success ? { ...output, frames: output.frameData.length } : undefined;
}

const readList = (list: unknown) =>
  Array.isArray(list) ? list.flatMap((item) => readTftAnimation(item) ?? []) : [];

const keyOf = ({ screenKey }: TftScreen) => `gif_files_${screenKey}`;
const inTurn = createQueue();

/** Replaces the whole library of a screen. */
export const saveTftLibrary = (screen: TftScreen, animations: TftAnimation[]) =>
  inTurn(() => update(keyOf(screen), () => plainCopy(animations)));

export const appendToTftLibrary = (screen: TftScreen, animation: TftAnimation) =>
  inTurn(() => update(keyOf(screen), (list) => [...readList(list), plainCopy(animation)]));

async function loadDefault(screen: TftScreen, number: number) {
  const path = `gif/${screen.name}/defaultGif${number > 1 ? number : ''}.json`;
  try {
    return readTftAnimation(await (await fetch(getSupplierAssetUrl(path))).json());
  } catch (error) {
    console.warn(`The screen's own animation ${number} can't be had`, error);
    return undefined;
  }
}

/** What the user keeps for a screen; at first, what comes with it. */
export async function loadTftLibrary(screen: TftScreen): Promise<TftAnimation[]> {
  const stored = readList(await inTurn(() => get<unknown>(keyOf(screen))));
  if (stored.length > 0) return stored;
  const numbers = Array.from({ length: screen.defaultAnimationCount ?? 1 }, (_, index) => index + 1);
  const defaults = await Promise.all(numbers.map((number) => loadDefault(screen, number)));
  const found = defaults.filter((animation) => animation !== undefined);
  if (found.length > 0) await saveTftLibrary(screen, found);
  return found;
}
