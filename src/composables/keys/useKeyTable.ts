import { computed } from 'vue';
import type { LayoutKey } from '@/records/deviceRecord';
import { usePendingChange } from '@/composables/usePendingChange';
import { inTurn } from '@/store/changeQueue';
import { plainCopy } from '@/utils/plainCopy';

/**
 * A table of the device with one record a key, changed for some keys at a time. A change belongs to the keys that
 * were selected when it was made, whatever is selected when it is written.
 */
export function useKeyTable<R extends object>(
  stored: () => R[] | undefined,
  write: (table: R[]) => Promise<boolean>,
) {
  type Changes = Map<number, Partial<R>>;
  const withChanges = (changes?: Changes) =>
    (stored() ?? []).map((record, slot) => ({ ...record, ...changes?.get(slot) }));

  const { pending, change, flush } = usePendingChange<Changes>((changes) =>
    // Without a table to start from, a write would empty the other keys.
    inTurn(async () => (stored() ? write(plainCopy(withChanges(changes))) : false)),
  );

  /** The table as the user has set it. */
  const records = computed(() => withChanges(pending.value));

  function changeKeys(keys: LayoutKey[], changesOf: (key: LayoutKey) => Partial<R>) {
    const changes = new Map(pending.value);
    for (const key of keys) {
      if (key.value in records.value)
        changes.set(key.value, { ...changes.get(key.value), ...changesOf(key) } as Partial<R>);
    }
    if (keys.length > 0) change(changes);
  }

  return { records, changeKeys, flush };
}
