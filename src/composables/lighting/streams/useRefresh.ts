import { useDocumentVisibility } from '@vueuse/core';
import { watch } from 'vue';
import { workerClearInterval, workerSetInterval } from '@/utils/workerTimers';

const HIDDEN_PERIOD = 50;

/** Calls at every refresh of the screen; a hidden window has none, and gets a slower pace of its own. */
export function useRefresh(onRefresh: (now: number) => void) {
  watch(
    useDocumentVisibility(),
    (visibility, _, onCleanup) => {
      if (visibility === 'hidden') {
        const timer = workerSetInterval(() => onRefresh(performance.now()), HIDDEN_PERIOD);
        return onCleanup(() => workerClearInterval(timer));
      }
      let request = requestAnimationFrame(function next(now) {
        request = requestAnimationFrame(next);
        onRefresh(now);
      });
      onCleanup(() => cancelAnimationFrame(request));
    },
    { immediate: true },
  );
}
