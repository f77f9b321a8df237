/*
 * Derives the current frame from a tick counter that an interval raises at the animation's pace.
 * The interval runs only while there are at least two frames.
 */
import { useIntervalFn } from '@vueuse/core';
import { computed, ref, toValue, watch, type MaybeRefOrGetter } from 'vue';
import { splitFrames } from '@/composables/animations/frames';
import { DEFAULT_SPEED } from '@/composables/animations/speed';
import { frameTimeOf, type GifLightingItem } from './animation';

/** Plays an animation from its first frame on: the colours that the keys have at this moment. */
export function useFramePlayer(animation: MaybeRefOrGetter<GifLightingItem | undefined>, keyCount: number) {
  const frames = computed(() => splitFrames(toValue(animation)?.data ?? [], keyCount));
  const ticks = ref(0);
  const { pause, resume } = useIntervalFn(
    () => void ticks.value++,
    () => frameTimeOf(toValue(animation)?.speed ?? DEFAULT_SPEED),
    { immediate: false },
  );
  // Another animation starts again at frame 0; changing colours or speed within a moving one keeps
  // the count.
  watch(
    [() => toValue(animation)?.gifId, () => frames.value.length > 1],
    ([, isMoving]) => {
      ticks.value = 0;
      if (isMoving) resume();
      else pause();
    },
    { immediate: true },
  );
  // With 9 frames, tick 10 shows frame 1. Without frames the index is NaN and the result
  // undefined.
  return computed(() => frames.value[ticks.value % frames.value.length]);
}
