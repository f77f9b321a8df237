import { tryOnScopeDispose } from '@vueuse/core';
import { ref } from 'vue';

export type OnProgress = (percent: number) => void;

/** Work that takes a while: shows how far it is, and can be given up. Only one runs at a time. */
export function useLongWork() {
  const isBusy = ref(false);
  const percent = ref(0);
  let running: AbortController | undefined;

  function cancel() {
    running?.abort();
    isBusy.value = false;
  }
  tryOnScopeDispose(cancel);

  /** Gives nothing when the work was cancelled. */
  async function run<T>(work: (signal: AbortSignal, onProgress: OnProgress) => Promise<T>) {
    cancel();
    const current = (running = new AbortController());
    percent.value = 0;
    isBusy.value = true;
    try {
      const result = await work(current.signal, (done) => {
        if (running === current) percent.value = done;
      });
      return current.signal.aborted ? undefined : result;
    } catch (error) {
      if (!current.signal.aborted) throw error;
      return undefined;
    } finally {
      if (running === current) isBusy.value = false;
    }
  }

  return { isBusy, percent, run, cancel };
}
