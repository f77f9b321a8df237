import { get } from 'idb-keyval';
import { createLibrary } from '@/composables/animations/createLibrary';
import type { KeyRows } from '@/records/deviceRecord';
import { getAssetUrl } from '@/utils/assets';
import { readAnimation, type GifLightingItem } from './animation';

const itemKey = (gifId: string) => `gifLightingItem_${gifId}`;

/** Keyboards whose rows are equally long share their animations. */
const libraryOf = (keyList: KeyRows) =>
  createLibrary({
    listKey: `gifLightingList_${keyList.map(({ length }) => length).join('_')}`,
    itemKey,
    read: readAnimation,
  });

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

export const loadAnimations = (keyList: KeyRows) => libraryOf(keyList).load();

export const loadAnimation = async (gifId: string) => readAnimation(await get(itemKey(gifId)));

/** Keeps an animation, and lists it if it is new. */
export const saveAnimation = (keyList: KeyRows, item: GifLightingItem) =>
  libraryOf(keyList).save(item.gifId, item);

/**
 * Adds an animation from elsewhere; false when it is there already. Where a keyboard of another layout has one of its
 * id, that one stays, and the new one gets another.
 */
export async function addAnimation(keyList: KeyRows, item: GifLightingItem) {
  const library = libraryOf(keyList);
  if ((await library.listIds()).includes(item.gifId)) return false;
  const isTaken = (await get(itemKey(item.gifId))) !== undefined;
  const gifId = isTaken ? crypto.randomUUID() : item.gifId;
  return library.add(gifId, { ...item, gifId });
}

export const deleteAnimation = (keyList: KeyRows, gifId: string) => libraryOf(keyList).remove(gifId);
