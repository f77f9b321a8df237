import { del, get, getMany, set, update } from 'idb-keyval';
import type { KeyRows } from '@/config/deviceConfig';
import { getAssetUrl } from '@/utils/assets';
import { plainCopy } from '@/utils/plainCopy';
import { createQueue } from '@/utils/queue';
import { readAnimation, type GifLightingItem } from './animation';

/** Keyboards whose rows are equally long share their animations. */
const listKey = (keyList: KeyRows) => `gifLightingList_${keyList.map(({ length }) => length).join('_')}`;
const itemKey = (gifId: string) => `gifLightingItem_${gifId}`;

/** Changes are carried out in the order in which they were asked for. */
const inTurn = createQueue();

/** Loads the animations that come with the program; one that can't be had is left out. */
export async function loadBuiltInAnimations(ids: string[]) {
  const loaded = await Promise.all(
    ids.map(async (id) => {
      try {
        return readAnimation(await (await fetch(getAssetUrl(`gif-lighting/${id}.json`))).json());
      } catch (error) {
        console.error(`The animation "${id}" can't be loaded`, error);
        return undefined;
      }
    }),
  );
  return loaded.filter((item) => item !== undefined);
}

export async function loadAnimations(keyList: KeyRows) {
  const ids = (await get<string[]>(listKey(keyList))) ?? [];
  return (await getMany<unknown>(ids.map(itemKey))).flatMap((item) => readAnimation(item) ?? []);
}

export const loadAnimation = async (gifId: string) => readAnimation(await get(itemKey(gifId)));

/** Keeps an animation, and lists it if it is new. */
export const saveAnimation = (keyList: KeyRows, item: GifLightingItem) => {
  const copy = plainCopy(item);
  return inTurn(async () => {
    await set(itemKey(copy.gifId), copy);
    await update<string[]>(listKey(keyList), (ids = []) =>
      ids.includes(copy.gifId) ? ids : [...ids, copy.gifId],
    );
  });
};

export const deleteAnimation = (keyList: KeyRows, gifId: string) =>
  inTurn(async () => {
    await update<string[]>(listKey(keyList), (ids = []) => ids.filter((id) => id !== gifId));
    await del(itemKey(gifId));
  });
