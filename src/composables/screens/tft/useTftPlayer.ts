/*
 * Steps through the frames on a timer and goes back to the first when the list or the playing
 * state changes.
 */
import { useTimeoutFn } from '@vueuse/core';
import { computed, ref, watch, type Ref } from 'vue';
import type { TftFrameData } from './library';

/** Plays pictures one after the other, each for its time, from the first on. */
export function useTftPlayer(frames: Readonly<Ref<TftFrameData[]>>, isPlaying: Readonly<Ref<boolean>>) {
  const index = ref(0);
  const frame = computed(() => frames.value[index.value]);
  // Delays count hundredths of a second: 10 becomes 100 ms. The delay is read at each start, after
  // the index has moved.
  const { start, stop } = useTimeoutFn(
    () => {
      index.value = (index.value + 1) % frames.value.length;
      if (frames.value.length > 1) start();
    },
    () => (frame.value?.delay ?? 0) * 10,
    { immediate: false },
  );
  watch(
    [frames, isPlaying],
    () => {
      stop();
      index.value = 0;
      if (isPlaying.value && frames.value.length > 1) start();
    },
    { immediate: true },
  );
  return frame;
}
