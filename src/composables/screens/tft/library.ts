import { get } from 'idb-keyval';
import * as v from 'valibot';
import { createLibrary } from '@/composables/animations/createLibrary';
import { getSupplierAssetUrl } from '@/utils/assets';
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
  tftId: v.nullish(v.union([v.string(), v.number(), v.boolean()])),
});

export type TftAnimation = v.InferOutput<typeof tftAnimation>;
/** One that this computer keeps. */
export type KeptTftAnimation = TftAnimation & { id: string };
export type TftFrameData = TftAnimation['frameData'][number];

/** Checks an animation from a file, from others or from the store. */
export function readTftAnimation(value: unknown): TftAnimation | undefined {
  const { success, output } = v.safeParse(tftAnimation, value);
  return success ? { ...output, frames: output.frameData.length } : undefined;
}

function readKept(value: unknown): KeptTftAnimation | undefined {
  const animation = readTftAnimation(value);
  const { id } = (value ?? {}) as { id?: unknown };
  return animation && typeof id === 'string' ? { ...animation, id } : undefined;
}

export const withId = (animation: TftAnimation): KeptTftAnimation => ({
  ...animation,
  id: crypto.randomUUID(),
});

const withIds = (animations: (TftAnimation | undefined)[]) =>
  new Map(
    animations.flatMap((animation) => {
      const kept = animation && withId(animation);
      return kept ? [[kept.id, kept]] : [];
    }),
  );

async function loadDefault(screen: TftScreen, number: number) {
  const path = `gif/${screen.name}/defaultGif${number > 1 ? number : ''}.json`;
  try {
    return readTftAnimation(await (await fetch(getSupplierAssetUrl(path))).json());
  } catch (error) {
    console.warn(`The screen's own animation ${number} can't be had`, error);
    return undefined;
  }
}

async function loadDefaults(screen: TftScreen) {
  const numbers = Array.from({ length: screen.defaultAnimationCount ?? 1 }, (_, index) => index + 1);
  const defaults = await Promise.all(numbers.map((number) => loadDefault(screen, number)));
  return withIds(defaults);
}

/** What the user keeps for a screen; at first, what comes with it. */
export async function openTftLibrary(screen: TftScreen) {
  const { screenKey } = screen;
  const library = createLibrary<KeptTftAnimation>({
    listKey: `tft_list_${screenKey}`,
    itemKey: (id) => `tft_item_${screenKey}_${id}`,
    read: readKept,
  });

  // All animations once were one value, which grew until it could not be written any more.
  const oldKey = `gif_files_${screenKey}`;
  await library.addAll(async () => {
    const old = await get<unknown>(oldKey);
    const list: unknown[] = Array.isArray(old) ? old : [];
    const animations = list.map(readTftAnimation);
    const unreadable = list.filter((_, index) => !animations[index]);
    return { items: withIds(animations), others: [[oldKey, unreadable]] };
  });

  if ((await library.listIds()).length === 0) {
    const defaults = await loadDefaults(screen);
    await library.addAll(async () => ({
      items: (await library.listIds()).length === 0 ? defaults : new Map(),
    }));
  }
  return library;
}

export type TftStore = Awaited<ReturnType<typeof openTftLibrary>>;
