import { del, get, set, setMany, update } from 'idb-keyval';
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

/** What of a stored list names something, once each. */
const idsIn = (stored: unknown) =>
  Array.isArray(stored) ? [...new Set(stored.filter((id): id is string => typeof id === 'string'))] : [];

/** The animations that this computer keeps for one kind of lights or screens. */
export function createLibrary<T>({ listKey, itemKey, read, builtIn = new Map() }: LibraryOptions<T>) {
  /** Built-in records that the list doesn't know yet come last. */
  function complete(stored: unknown) {
    const ids = idsIn(stored);
    return [...ids, ...[...builtIn.keys()].filter((id) => !ids.includes(id))];
  }

  const listIds = async () => complete(await get(listKey));

  const loadItem = async (id: string) => builtIn.get(id) ?? read(await get(itemKey(id)));

  /** One after the other, so that the page gets its turn between large ones; one that can't be read is left out. */
  async function load(): Promise<T[]> {
    const items: T[] = [];
    for (const id of await listIds()) {
      const item = await loadItem(id);
      if (item !== undefined) items.push(item);
    }
    return items;
  }

  /** Keeps a record, and lists it if it is new. */
  function save(id: string, item: T, place: 'first' | 'last' = 'last') {
    const copy = plainCopy(item);
    return inTurn(async () => {
      await set(itemKey(id), copy);
      await update<unknown>(listKey, (stored) => {
        const ids = complete(stored);
        if (ids.includes(id)) return ids;
        return place === 'first' ? [id, ...ids] : [...ids, id];
      });
    });
  }

  /** Keeps a record that isn't listed yet; false when one of its id is. */
  async function add(id: string, item: T) {
    if ((await listIds()).includes(id)) return false;
    await save(id, item);
    return true;
  }

  /** Adds what `find` gives, all of it or nothing; the values of other keys change in the same moment. */
  const addAll = (find: () => Promise<{ items: Map<string, T>; others?: [key: string, value: unknown][] }>) =>
    inTurn(async () => {
      const { items, others = [] } = await find();
      if (items.size === 0) return;
      const stored = [...items].map(([id, item]): [string, T] => [itemKey(id), item]);
      await setMany([...stored, [listKey, [...(await listIds()), ...items.keys()]], ...others]);
    });

  const remove = (id: string) =>
    inTurn(async () => {
      await update<unknown>(listKey, (stored) => idsIn(stored).filter((each) => each !== id));
      await del(itemKey(id));
    });

  return { listIds, load, loadItem, save, add, addAll, remove };
}
