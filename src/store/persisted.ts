import { effectScope, ref, toRaw, watch, type Ref, type WatchHandle } from 'vue';

const values = new Map<string, Ref<unknown>>();
const watchers = new Map<string, WatchHandle>();
const scope = effectScope(true);

function read<T>(key: string, initial: T, isSound: (stored: unknown) => boolean): T {
  const text = localStorage.getItem(key);
  if (text === null) return initial;
  try {
    const stored: unknown = JSON.parse(text);
    // A stored value of another kind than its default would break every reader.
    if (
      typeof stored === typeof initial &&
      Array.isArray(stored) === Array.isArray(initial) &&
      stored !== null &&
      isSound(stored)
    ) {
      return stored as T;
    }
  } catch {
    // fall through to the message below
  }
  console.error(`The stored value of "${key}" can't be read; its default is used.`);
  return initial;
}

let tellUnkept: (() => void) | undefined;
/** Sets how the user is told, once, that changes are no longer stored. */
export const setUnkeptHandler = (handler: () => void) => void (tellUnkept = handler);

/** Writes to the synchronous store; false where it has no room. */
export function storeText(key: string, text: string) {
  try {
    localStorage.setItem(key, text);
    return true;
  } catch (error) {
    console.error(`"${key}" can't be stored`, error);
    tellUnkept?.();
    tellUnkept = undefined;
    return false;
  }
}

/**
 * A value kept in the synchronous store under `key`, shared by every user of that key.
 * `initial` applies only while the key is absent, or holds what `isSound` refuses.
 */
export function usePersistedRef<T>(
  key: string,
  initial: T,
  isSound: (stored: unknown) => boolean = () => true,
): Ref<T> {
  const known = values.get(key);
  if (known) return known as Ref<T>;
  const start = read(key, initial, isSound);
  const value = ref(start) as Ref<T>;
  const write = (content: T) => void storeText(key, JSON.stringify(toRaw(content)));
  if (localStorage.getItem(key) === null) write(start);
  // The default flush writes in the same task, before a page reload can happen.
  watchers.set(
    key,
    scope.run(() => watch(value, write, { deep: true }))!,
  );
  values.set(key, value);
  return value;
}

/** Runs work that changes a value many times, and writes the value once at its end or when the page goes. */
export async function writeOnce<T>(key: string, work: () => Promise<T>): Promise<T> {
  const watcher = watchers.get(key);
  const resume = () => watcher?.resume();
  watcher?.pause();
  addEventListener('pagehide', resume);
  try {
    return await work();
  } finally {
    removeEventListener('pagehide', resume);
    resume();
  }
}

/** Forgets every value held in memory, as a new start of the page would. */
export function forgetPersistedRefs() {
  for (const watcher of watchers.values()) watcher.stop();
  watchers.clear();
  values.clear();
}
