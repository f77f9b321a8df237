import { tryOnScopeDispose } from '@vueuse/core';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { waitMs } from '@/utils/timing';

export interface LatestWriteOptions {
  /** Milliseconds that the device rests after each write. */
  pause?: number;
  /** Milliseconds without a further request before `soon` writes. */
  delay?: number;
  /** Runs when nothing is being written and nothing waits. */
  onIdle?: () => void;
}

/**
 * Writes something that changes faster than a device takes it: one write in flight, and however often it changed
 * meanwhile, one more behind it, of the newest state.
 *
 * A profile brings a state of its own: what waits when a switch starts is dropped, and nothing is written until
 * it has finished. When the view closes, a change that still waits for its delay is written at once.
 */
export function useLatestWrite<T>(write: (state: T) => Promise<unknown>, options: LatestWriteOptions = {}) {
  const { pause = 0, delay = 300, onIdle } = options;
  let newest: T;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isWriting = false;
  let isWaiting = false;
  let isSwitching = false;

  function stopTimer() {
    clearTimeout(timer);
    timer = undefined;
  }

  async function run() {
    isWriting = true;
    while (isWaiting) {
      isWaiting = false;
      try {
        await write(newest);
      } catch (error) {
        console.error('A change could not be written', error);
      }
      await waitMs(pause);
    }
    isWriting = false;
    if (timer === undefined) onIdle?.();
  }

  function request() {
    stopTimer();
    isWaiting = true;
    if (!isWriting) void run();
  }

  /** Writes at once, or right after the write in flight. */
  function now(state: T) {
    if (isSwitching) return;
    newest = state;
    request();
  }

  /** Writes when the changes come to rest. */
  function soon(state: T) {
    if (isSwitching) return;
    newest = state;
    stopTimer();
    timer = setTimeout(request, delay);
  }

  const unsubscribe = profileSwitchBus.on(({ type }) => {
    isSwitching = type === 'start';
    if (!isSwitching) return;
    stopTimer();
    isWaiting = false;
  });
  tryOnScopeDispose(() => {
    if (timer !== undefined) request();
    unsubscribe();
  });

  return { now, soon };
}
