import { ref } from 'vue';
import { shiftFrame, type Direction } from './shiftFrame';
import type { PickedColor } from '@/composables/lighting/useColorPicker';
import { t } from '@/i18n';
import { confirm } from '@/shell/confirm';
import { mayLeave, useUnsavedWork } from '@/shell/unsavedWork';
import { BLACK, splitFrames } from './frames';
import { tellStoreFailure } from './tellStoreFailure';
import { useFrameEditing } from './useFrameEditing';
import { useGifImport } from './useGifImport';

interface Animation {
  name: string;
  speed: number;
  data: string[];
}

/** Where an animation comes from and goes to. */
export interface AnimationPlace<T> {
  save: (item: T) => Promise<unknown>;
  /** The animation as it was last saved. */
  load: () => Promise<T | undefined>;
  upload: (item: T) => unknown;
  close: () => void;
}

interface AnimationEditorOptions<T extends Animation> extends AnimationPlace<T> {
  item: T;
  /** How many lights each row has. */
  rowLengths: number[];
  /** For an animation whose name was left empty. */
  defaultName: string;
  frameLimit: () => number;
  /** Milliseconds that a frame is shown at a speed. */
  frameTimeOf: (speed: number) => number;
}

/** Edits an animation of lights frame by frame. Nothing is kept before it is saved. */
export function useAnimationEditor<T extends Animation>(options: AnimationEditorOptions<T>) {
  const { item, rowLengths, defaultName, frameLimit, frameTimeOf } = options;
  const lights = rowLengths.reduce((sum, length) => sum + length, 0);
  const blankFrame = () => Array.from({ length: lights }, () => BLACK);

  const name = ref('');
  const speed = ref(0);
  const brushColor = ref('#ffffff');
  const editing = useFrameEditing({ blankFrame, frameLimit, frameTime: () => frameTimeOf(speed.value) });
  const { frames, setFrames, changeFrame, stopPreview } = editing;
  const drawing = () => [name.value, speed.value, frames.value];
  const { markSaved } = useUnsavedWork(drawing);

  function show(shown: T) {
    name.value = shown.name;
    speed.value = shown.speed;
    setFrames(splitFrames(shown.data, lights));
    markSaved();
  }
  show(item);

  function handleColorChange({ hexString }: Pick<PickedColor, 'hexString'>) {
    brushColor.value = hexString;
  }

  const move = (direction: Direction) => () =>
    changeFrame((frame) => shiftFrame(frame, rowLengths, direction));

  const cols = Math.max(...rowLengths);
  const gifImport = useGifImport(cols, rowLengths.length, (grids) =>
    setFrames(
      grids.map((grid) => rowLengths.flatMap((length, row) => grid.slice(row * cols, row * cols + length))),
    ),
  );
  function handleImportGIF() {
    stopPreview();
    gifImport.chooseGif();
  }

  /** Tells whether the store took it. */
  async function save() {
    const saved = drawing();
    const edited: T = {
      ...item,
      name: name.value || defaultName,
      speed: speed.value,
      data: frames.value.flat(),
    };
    const isSaved = await options.save(edited).then(() => true, tellStoreFailure);
    if (isSaved) markSaved(saved);
    return { edited, isSaved };
  }

  async function handleSave() {
    if ((await save()).isSaved) $message.success(t('macro_success'));
  }

  async function handleUpload() {
    stopPreview();
    options.upload((await save()).edited);
  }

  async function handleReset() {
    stopPreview();
    if (!(await confirm(t('led_text47')))) return;
    const stored = await options.load().catch(tellStoreFailure);
    if (stored) show(stored);
  }

  async function handleBack() {
    stopPreview();
    if (await mayLeave()) options.close();
  }

  return {
    ...editing,
    ...gifImport,
    name,
    speed,
    brushColor,
    handleColorChange,
    handleMoveLeft: move('left'),
    handleMoveRight: move('right'),
    handleMoveUp: move('up'),
    handleMoveDown: move('down'),
    handleClearData: () => changeFrame(blankFrame),
    handleImportGIF,
    handleSave,
    handleUpload,
    handleReset,
    handleBack,
  };
}

export type AnimationEditor = ReturnType<typeof useAnimationEditor>;
