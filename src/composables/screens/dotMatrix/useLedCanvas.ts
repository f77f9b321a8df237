import { useElementVisibility, useIntervalFn } from '@vueuse/core';
import { computed, onMounted, watch, type Ref } from 'vue';
import { splitFrames } from '@/composables/animations/frames';
import { ledFrameTimeOf } from './ledAnimation';
import { ledPainterOf } from './ledPainter';

export interface LedCanvasProps {
  /** Colours of all frames, each row by row. */
  colors: string[];
  cols: number;
  rows: number;
  speed: number;
  /** Pixels of the canvas from one light to the next; the page scales it to its place. */
  pitch: number;
}

/** Plays an animation of a dot-matrix screen on a canvas. */
export function useLedCanvas(
  props: LedCanvasProps,
  emit: (event: 'frame-change', frame: number) => void,
  canvas: Ref<HTMLCanvasElement | null | undefined>,
) {
  const frames = computed(() => splitFrames(props.colors, props.cols * props.rows));
  const isVisible = useElementVisibility(canvas);
  let frame = 0;

  function show(next: number) {
    const context = canvas.value?.getContext('2d');
    if (!context) return;
    frame = next;
    ledPainterOf(props.cols, props.rows, props.pitch)(context, frames.value[frame] ?? []);
    emit('frame-change', frame);
  }

  const { pause, resume } = useIntervalFn(
    () => isVisible.value && show((frame + 1) % frames.value.length),
    () => ledFrameTimeOf(props.speed),
    { immediate: false },
  );

  function restart() {
    show(0);
    if (frames.value.length > 1) resume();
    else pause();
  }

  onMounted(restart);
  watch(frames, restart, { flush: 'post' });
}
