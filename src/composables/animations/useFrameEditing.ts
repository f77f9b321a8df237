import { useIntervalFn } from '@vueuse/core';
import { computed, ref, shallowRef } from 'vue';
import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';

interface FrameEditingOptions {
  blankFrame: () => string[];
  /** As many frames as the device holds. */
  frameLimit: () => number;
  /** Milliseconds that the preview shows a frame. */
  frameTime: () => number;
}

/** The frames of an animation that is being drawn. Every change makes new lists; a preview ends with the first one. */
export function useFrameEditing({ blankFrame, frameLimit, frameTime }: FrameEditingOptions) {
  const frames = shallowRef([blankFrame()]);
  /** Counts from 1. */
  const currentFrame = ref(1);
  const allFrame = computed(() => frames.value.length);
  const shownFrame = computed(() => frames.value[currentFrame.value - 1]!);

  const {
    isActive: isPreviewing,
    pause: stopPreview,
    resume: startPreview,
  } = useIntervalFn(() => (currentFrame.value = (currentFrame.value % allFrame.value) + 1), frameTime, {
    immediate: false,
  });

  function handlePreview() {
    if (isPreviewing.value) stopPreview();
    else if (allFrame.value > 1) startPreview();
  }

  function setFrames(next: string[][], current = 1) {
    stopPreview();
    frames.value = next.length > 0 ? next : [blankFrame()];
    currentFrame.value = Math.min(current, frames.value.length);
  }

  const changeFrame = (change: (frame: string[]) => string[]) =>
    setFrames(frames.value.with(currentFrame.value - 1, change(shownFrame.value)), currentFrame.value);

  function handleCurrentFrameChange(step: number) {
    stopPreview();
    const next = currentFrame.value + step;
    if (next >= 1 && next <= allFrame.value) currentFrame.value = next;
  }

  function handleSubtractFrame() {
    stopPreview();
    if (allFrame.value > 1) setFrames(frames.value.toSpliced(currentFrame.value - 1, 1), currentFrame.value);
  }

  function insert(frame: string[]) {
    stopPreview();
    const limit = frameLimit();
    if (allFrame.value < limit)
      setFrames(frames.value.toSpliced(currentFrame.value, 0, frame), currentFrame.value + 1);
    else $message.warning(joinTexts(t('led_text30'), limit));
  }

  return {
    frames,
    currentFrame,
    allFrame,
    shownFrame,
    isPreviewing,
    stopPreview,
    handlePreview,
    setFrames,
    changeFrame,
    handleCurrentFrameChange,
    handleSubtractFrame,
    handleAddFrame: () => insert(blankFrame()),
    handleCopyFrame: () => insert(shownFrame.value),
  };
}
