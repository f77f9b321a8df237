import { useAnimationEditor, type AnimationEditorEvents } from '@/composables/animations/useAnimationEditor';
import type { DeviceInfo } from '@/records/deviceRecord';
import { ledFrameLimitOf, ledFrameTimeOf, type LedAnimation, type LedScreen } from './ledAnimation';
import type { LedLibrary } from './ledLibrary';
import { useTextRecording } from './useTextRecording';

export interface LedAnimationEditorProps {
  editLed: LedAnimation;
  screen: LedScreen;
  library: LedLibrary;
  deviceInfo: Partial<DeviceInfo>;
}

export type LedAnimationEditorEvents = AnimationEditorEvents<LedAnimation>;

/** Draws an animation of a dot-matrix screen, or writes one. */
export function useLedAnimationEditor(props: LedAnimationEditorProps, emit: LedAnimationEditorEvents) {
  const { editLed, screen, library } = props;
  const frameLimit = () => ledFrameLimitOf(props.deviceInfo);
  const editor = useAnimationEditor({
    item: editLed,
    rowLengths: Array.from({ length: screen.rows }, () => screen.cols),
    defaultName: 'led',
    frameLimit,
    frameTimeOf: ledFrameTimeOf,
    save: (item) => library.save(item.ledId, item),
    load: () => library.loadItem(editLed.ledId),
    emit,
  });

  return {
    ...editor,
    ...useTextRecording(editor, screen, editor.brushColor, frameLimit),
    handleMatrixChange: (frame: string[]) => editor.changeFrame(() => frame),
  };
}
