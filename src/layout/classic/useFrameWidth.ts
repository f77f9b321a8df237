import { useEventListener } from '@vueuse/core';
import { computed, ref } from 'vue';
import type { DeviceEntry } from '@/store/deviceTable';

/** How far below the needed width the frame still works, with its side bar collapsed. */
const SPARE_WIDTH = 350;
/** The program's own window can't be made narrower, so it is never too small. */
const MIN_WINDOW_WIDTH = 1280;

function requiredWidth(entry: DeviceEntry | undefined): number {
  const rows = entry?.keyboardConfig?.keyList;
  if (rows?.length) return 800 + 10 * rows.flat().length;
  return entry?.deviceType === 'mouse' ? 1400 : 800;
}

/** The side bar follows the window's width; within what fits, the user's own choice stays. */
export function useFrameWidth(entry: DeviceEntry | undefined) {
  const required = requiredWidth(entry);
  const width = ref(window.innerWidth);
  const chosen = ref<boolean>();
  const isForced = computed(() => width.value < required);
  const isTooSmall = computed(() => width.value < Math.min(required - SPARE_WIDTH, MIN_WINDOW_WIDTH));
  const isCollapsed = computed(() => isForced.value || (chosen.value ?? false));

  useEventListener(window, 'resize', () => {
    width.value = window.innerWidth;
    if (isForced.value) chosen.value = undefined;
  });

  function toggle() {
    if (!isForced.value) chosen.value = !isCollapsed.value;
  }

  return { isForced, isTooSmall, isCollapsed, toggle };
}
