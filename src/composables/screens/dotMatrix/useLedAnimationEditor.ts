/*
 * Fits the general animation editor to a dot-matrix screen and adds the recording of text to it.
 * Both work on the same editor, brush colour and frame limit.
 */
import { useAnimationEditor, type AnimationPlace } from '@/composables/animations/useAnimationEditor';
import type { DeviceInfo } from '@/records/deviceRecord';
import { ledFrameLimitOf, ledFrameTimeOf, type LedAnimation, type LedScreen } from './ledAnimation';
import { useTextRecording } from './useTextRecording';

interface LedAnimationEditorOptions extends AnimationPlace<LedAnimation> {
  screen: LedScreen;
  deviceInfo: () => Partial<DeviceInfo>;
}

/** Draws an animation of a dot-matrix screen, or writes one. */
export function useLedAnimationEditor(
  item: LedAnimation,
  { screen, deviceInfo, ...place }: LedAnimationEditorOptions,
) {
  // A function rather than a number, so that the limit follows the device info as it is when asked
  // for.
  const frameLimit = () => ledFrameLimitOf(deviceInfo());
  const editor = useAnimationEditor({
    item,
    rowLengths: Array.from({ length: screen.rows }, () => screen.cols),
    defaultName: 'led',
    frameLimit,
    frameTimeOf: ledFrameTimeOf,
    ...place,
  });

  return {
    screen,
    ...editor,
    ...useTextRecording(editor, screen, editor.brushColor, frameLimit),
    // The matrix hands over a whole painted frame, which replaces the current one whatever it
    // held.
    handleMatrixChange: (frame: string[]) => editor.changeFrame(() => frame),
  };
}

export type LedAnimationEditor = ReturnType<typeof useLedAnimationEditor>;
