import { shallowRef } from 'vue';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { useLatestWrite } from './useLatestWrite';

/**
 * A change that the view shows before the device has it. It ends with its write, also with a refused one: then the
 * view shows again what the device holds. `createWriter` is for writes that others have to know of.
 */
export function usePendingChange<T>(
  write: (change: T) => Promise<boolean>,
  createWriter: typeof useLatestWrite = useLatestWrite,
) {
  const pending = shallowRef<T>();
  let isTaken = true;

  const writer = createWriter(async (newest: T) => {
    isTaken = false;
    try {
      isTaken = await write(newest);
    } finally {
      if (pending.value === newest) pending.value = undefined;
    }
  });

  /** Writes at once, or when the changes come to rest. */
  function change(next: T, when: 'now' | 'soon' = 'soon') {
    if (profileSwitchBus.isSwitching.value) return;
    pending.value = next;
    writer[when](next);
  }

  /** Writes what waits now; false when the device refused it. */
  async function flush() {
    isTaken = true;
    await writer.flush();
    return isTaken;
  }

  return { pending, change, flush, isBusy: writer.isBusy };
}
