import { useIntervalFn } from '@vueuse/core';
import { computed, onMounted, watch, type Ref } from 'vue';

export interface LedCanvasProps {
  /** Edge of one light in pixels. */
  cellSize: number;
  /** Colours of all frames, each row by row. */
  colors: string[];
  cols: number;
  rows: number;
  /** 50 to 104; higher is faster. */
  speed: number;
}

/**
 * Plays an animation of a grid of lights on a canvas. All frames are drawn once, one below the other, on a surface
 * out of sight, so that showing the next one is a single copy.
 */
export function useLedCanvas(
  props: LedCanvasProps,
  emit: (event: 'frame-change', frame: number) => void,
  canvas: Ref<HTMLCanvasElement | null | undefined>,
) {
  const canvasWidth = computed(() => props.cols * (props.cellSize + 1) - 1);
  const canvasHeight = computed(() => props.rows * (props.cellSize + 1) - 1);
  let drawn: HTMLCanvasElement | undefined;
  let frameCount = 1;
  let frame = 0;

  function show(next: number) {
    const [width, height] = [canvasWidth.value, canvasHeight.value];
    const context = canvas.value?.getContext('2d');
    if (!context || !drawn) return;
    frame = next;
    context.clearRect(0, 0, width, height);
    context.drawImage(drawn, 0, frame * height, width, height, 0, 0, width, height);
    emit('frame-change', frame);
  }

  const { pause, resume } = useIntervalFn(
    () => show((frame + 1) % frameCount),
    () => Math.ceil((106 - props.speed) * 10),
    { immediate: false },
  );

  function restart() {
    pause();
    show(0);
    if (frameCount > 1) resume();
  }

  function drawFrames() {
    const { cellSize, colors, cols, rows } = props;
    if (!canvas.value) return;
    Object.assign(canvas.value, { width: canvasWidth.value, height: canvasHeight.value });
    frameCount = Math.max(1, Math.floor(colors.length / (rows * cols)));
    drawn = Object.assign(document.createElement('canvas'), {
      width: canvasWidth.value,
      height: canvasHeight.value * frameCount,
    });
    const context = drawn.getContext('2d');
    if (!context) return;
    for (let cell = 0; cell < frameCount * rows * cols; cell++) {
      const row = Math.floor(cell / cols);
      const top = Math.floor(row / rows) * canvasHeight.value + (row % rows) * (cellSize + 1);
      context.fillStyle = colors[cell] ?? '#000';
      context.fillRect((cell % cols) * (cellSize + 1), top, cellSize, cellSize);
    }
    restart();
  }

  onMounted(drawFrames);
  watch(() => [props.cellSize, props.cols, props.rows, ...props.colors], drawFrames, { flush: 'post' });
  watch(() => props.speed, restart);

  return { canvasWidth, canvasHeight };
}
