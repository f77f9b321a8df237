import { onUnmounted, ref, type Ref } from 'vue';
import type { UserKey } from '@/records/deviceRecord';
import { readDroppedAction } from './droppedAction';

/** Takes the actions that are dropped on keys, and marks the key under a drag. */
export function useKeyDrop<Target>(
  isEnabled: (target: Target) => boolean,
  take: (target: Target, action: UserKey) => void,
) {
  const isDragOver = ref(false);
  const activeKey = ref() as Ref<Target | undefined>;
  let leaving: ReturnType<typeof setTimeout> | undefined;

  function onDragOver(event: DragEvent, target: Target) {
    event.preventDefault();
    clearTimeout(leaving);
    isDragOver.value = isEnabled(target);
    activeKey.value = target;
  }

  /** Waits a moment, so that moving across the gap between two keys doesn't flicker. */
  function onDragLeave() {
    clearTimeout(leaving);
    leaving = setTimeout(() => (isDragOver.value = false), 50);
  }

  function onDrop(event: DragEvent, target: Target) {
    event.preventDefault();
    clearTimeout(leaving);
    isDragOver.value = false;
    const action = isEnabled(target) && readDroppedAction(event);
    if (action) take(target, action);
  }

  onUnmounted(() => clearTimeout(leaving));

  return { isDragOver, activeKey, onDragOver, onDragLeave, onDrop };
}
