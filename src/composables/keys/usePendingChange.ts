import { shallowRef } from 'vue';
import { useLatestWrite } from '@/composables/useLatestWrite';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { inTurn } from '@/store/changeQueue';

/**
 * A change that the view shows before the device has it. It ends when the device has taken it, and also when the
 * device refused it: then the view shows again what the device holds.
 */
export function usePendingChange<T>(write: (change: T) => Promise<boolean>) {
  const pending = shallowRef<T>();
  let isRefused = false;

  const writer = useLatestWrite((newest: T) =>
    inTurn(async () => {
      isRefused = true;
      try {
        isRefused = !(await write(newest));
      } finally {
        if (isRefused || pending.value === newest) pending.value = undefined;
      }
    }),
  );

  function change(next: T) {
    if (profileSwitchBus.isSwitching.value) return;
    pending.value = next;
    writer.soon(next);
  }

  /** Writes what waits now; false when the device refused it. */
  async function flush() {
    isRefused = false;
    await writer.flush();
    return !isRefused;
  }

  return { pending, change, flush };
}
