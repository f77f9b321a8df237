import { del, get, getMany, set, update } from 'idb-keyval';
import { plainCopy } from '@/utils/plainCopy';
import { createQueue } from '@/utils/queue';

interface LibraryOptions<T> {
  /** Where the order of the ids is kept. */
  listKey: string;
  itemKey: (id: string) => string;
  /** Checks a stored record. */
  read: (stored: unknown) => T | undefined;
  /** Records that come with the program: listed in their place, but never stored. */
  builtIn?: Map<string, T>;
}

/** Changes of all libraries are carried out in the order in which they were asked for. */
const inTurn = createQueue();

/** The animations that this computer keeps for one kind of lights or screens. */
export function createLibrary<T>({ listKey, itemKey, read, builtIn = new Map() }: LibraryOptions<T>) {
  /** Built-in records that the list doesn't know yet come last. */
  const complete = (ids: string[] = []) => [...ids, ...[...builtIn.keys()].filter((id) => !ids.includes(id))];

  async function load(): Promise<T[]> {
    const ids = complete(await get<string[]>(listKey));
    const stored = await getMany<unknown>(ids.map(itemKey));
    return ids.flatMap((id, index) => builtIn.get(id) ?? read(stored[index]) ?? []);
  }

  const loadItem = async (id: string) => builtIn.get(id) ?? read(await get(itemKey(id)));

  /** Keeps a record, and lists it if it is new. */
  function save(id: string, item: T, place: 'first' | 'last' = 'last') {
    const copy = plainCopy(item);
    return inTurn(async () => {
      await set(itemKey(id), copy);
      await update<string[]>(listKey, (stored) => {
        const ids = complete(stored);
        if (ids.includes(id)) return ids;
        return place === 'first' ? [id, ...ids] : [...ids, id];
      });
    });
  }

  const remove = (id: string) =>
    inTurn(async () => {
      await update<string[]>(listKey, (ids = []) => ids.filter((each) => each !== id));
      await del(itemKey(id));
    });

  return { load, loadItem, save, remove };
}
