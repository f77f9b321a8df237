/*
 * Turns key presses into frames while recording is on. The whole text is rebuilt at each key and
 * put in place of the frames of the previous text, which reach from `startFrame` to the current
 * frame.
 */
import { useEventListener } from '@vueuse/core';
import { computed, ref, shallowRef, type Ref } from 'vue';
import type { useFrameEditing } from '@/composables/animations/useFrameEditing';
import { t } from '@/i18n';
import { TEXT_GLYPHS } from './glyphs';
import type { LedScreen } from './ledAnimation';
import { buildTextFrames, textFrameCount, type TypedCharacter } from './textFrames';

type Editing = Pick<
  ReturnType<typeof useFrameEditing>,
  'frames' | 'currentFrame' | 'allFrame' | 'setFrames' | 'stopPreview'
>;

/** While it runs, what is typed becomes frames, in place of the frame at which it began. */
export function useTextRecording(
  { frames, currentFrame, allFrame, setFrames, stopPreview }: Editing,
  { cols, rows }: LedScreen,
  color: Ref<string>,
  frameLimit: () => number,
) {
  const isTextRecording = ref(false);
  const typed = shallowRef<TypedCharacter[]>([]);
  const recordedText = computed(() => typed.value.map(({ character }) => character).join(''));
  let startFrame = 1;

  function write(text: TypedCharacter[]) {
    // Begun at frame 3, the first key replaces one frame. If four are built, the current frame
    // becomes 6, and the next key replaces 6 - 3 + 1 = 4.
    const replaced = currentFrame.value - startFrame + 1;
    const limit = frameLimit();
    // Checked before `typed` changes, so a character that does not fit is dropped and the text
    // stays in step with the frames.
    if (allFrame.value - replaced + textFrameCount(text.length, cols) > limit) {
      $message.destroyAll();
      $message.error(t('led-max-frame-limit', [limit]));
      return;
    }
    typed.value = text;
    const built = buildTextFrames(text, cols, rows);
    setFrames(frames.value.toSpliced(startFrame - 1, replaced, ...built), startFrame + built.length - 1);
  }

  function onKeydown(event: KeyboardEvent) {
    if (!isTextRecording.value) return;
    event.preventDefault();
    event.stopPropagation();
    const character = event.key.toUpperCase();
    if (event.key === 'Backspace') {
      const rest = typed.value.slice(0, -1);
      // The last frames stay: there is nothing to write any more.
      if (rest.length > 0) write(rest);
      else typed.value = rest;
    } else if (character in TEXT_GLYPHS) write([...typed.value, { character, color: color.value }]);
  }
  // Listens in the capture phase, so that shortcuts further down do not see the keys; those
  // without a glyph are swallowed too.
  useEventListener(document, 'keydown', onKeydown, { capture: true });

  function handleToggleTextRecording() {
    stopPreview();
    isTextRecording.value = !isTextRecording.value;
    typed.value = [];
    startFrame = currentFrame.value;
  }

  return { isTextRecording, recordedText, handleToggleTextRecording };
}
