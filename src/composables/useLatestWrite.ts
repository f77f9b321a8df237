import { tryOnScopeDispose } from '@vueuse/core';
import { readonly, ref } from 'vue';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { waitMs } from '@/utils/timing';
import { waitingWrites, whilePageStands } from '@/store/changeQueue';

export interface LatestWriteOptions {
  /** Milliseconds that the device rests after each write. */
  pause?: number;
  /** Milliseconds without a further request before `soon` writes. */
  delay?: number;
}

/**
 * Writes something that changes faster than a device takes it: one write in flight, and however often it changed
 * meanwhile, one more behind it, of the newest state.
 *
 * What waits is written before a profile switch and when the view closes. During the switch nothing is written:
 * the new profile brings a state of its own.
 */
export function useLatestWrite<T>(
  write: (state: T) => Promise<unknown>,
  { pause = 0, delay = 300 }: LatestWriteOptions = {},
) {
  let newest: T;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isWaiting = false;
  let running: Promise<void> | undefined;
  /** From the first request until the device has rested after the last write. */
  const isBusy = ref(false);

  function stopTimer() {
    clearTimeout(timer);
    timer = undefined;
  }

  async function run() {
    while (isWaiting) {
      isWaiting = false;
      try {
        await write(newest);
      } catch (error) {
        console.error('A change could not be written', error);
      }
      await whilePageStands(waitMs(pause), () => {});
    }
    running = undefined;
    isBusy.value = timer !== undefined;
  }

  function request() {
    stopTimer();
    isWaiting = true;
    running ??= run();
  }

  /** Writes at once, or right after the write in flight. */
  function now(state: T) {
    if (profileSwitchBus.isSwitching.value) return;
    newest = state;
    isBusy.value = true;
    request();
  }

  /** Writes when the changes come to rest. */
  function soon(state: T) {
    if (profileSwitchBus.isSwitching.value) return;
    newest = state;
    isBusy.value = true;
    stopTimer();
    timer = setTimeout(request, delay);
  }

  /** Writes what waits now; ends when the device has taken it. */
  async function flush() {
    if (timer !== undefined) request();
    await running;
  }

  waitingWrites.add(flush);
  tryOnScopeDispose(() => void flush().finally(() => waitingWrites.delete(flush)));

  return { now, soon, flush, isBusy: readonly(isBusy) };
}
