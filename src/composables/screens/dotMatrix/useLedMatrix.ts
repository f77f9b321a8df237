import { useEventListener } from '@vueuse/core';
import { computed, ref } from 'vue';
import { BLACK } from '@/composables/animations/frames';

export interface LedMatrixProps {
  /** The frame's colours, row by row; missing ones are black. */
  matrix: string[];
  cols: number;
  rows: number;
  selectedColor: string;
}

/** Paints on a frame with strokes of the pointer, or with the arrow keys and the space bar. */
export function useLedMatrix(props: LedMatrixProps, emit: (event: 'change', frame: string[]) => void) {
  const displayMatrix = computed(() =>
    Array.from({ length: props.rows * props.cols }, (_, place) => props.matrix[place] || BLACK),
  );
  /** The place painted last in this stroke. */
  let last: number | undefined;
  /** Where the arrow keys are. */
  const cursor = ref(0);

  /** The places on the way from one to another, so that a quick stroke has no gaps. */
  function line(from: number, to: number) {
    const { cols } = props;
    const [fromRow, fromCol] = [Math.floor(from / cols), from % cols];
    const [down, right] = [Math.floor(to / cols) - fromRow, (to % cols) - fromCol];
    const steps = Math.max(Math.abs(down), Math.abs(right), 1);
    return Array.from(
      { length: steps },
      (_, step) =>
        Math.round(fromRow + (down * (step + 1)) / steps) * cols +
        Math.round(fromCol + (right * (step + 1)) / steps),
    );
  }

  function paint(place: number) {
    if (place === last) return;
    const painted = new Set(line(last ?? place, place));
    last = cursor.value = place;
    emit(
      'change',
      displayMatrix.value.map((color, at) => (painted.has(at) ? props.selectedColor : color)),
    );
  }

  function startDraw(place: number) {
    stopDraw();
    paint(place);
  }
  const continueDraw = (place: number) => last !== undefined && paint(place);
  const stopDraw = () => void (last = undefined);
  useEventListener(window, 'pointerup', stopDraw);

  const steps = { ArrowLeft: [-1, 0], ArrowRight: [1, 0], ArrowUp: [0, -1], ArrowDown: [0, 1] } as const;
  function handleKeydown(event: KeyboardEvent) {
    const { cols, rows } = props;
    if (event.key === ' ') startDraw(cursor.value);
    else if (event.key in steps) {
      const [right, down] = steps[event.key as keyof typeof steps];
      const col = Math.min(cols - 1, Math.max(0, (cursor.value % cols) + right));
      const row = Math.min(rows - 1, Math.max(0, Math.floor(cursor.value / cols) + down));
      cursor.value = row * cols + col;
    } else return;
    event.preventDefault();
  }
  const handleKeyup = stopDraw;

  return { displayMatrix, cursor, startDraw, continueDraw, stopDraw, handleKeydown, handleKeyup };
}
