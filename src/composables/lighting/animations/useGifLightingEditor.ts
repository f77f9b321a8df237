import { computed, ref, watch } from 'vue';
import { BLACK, splitFrames } from '@/composables/animations/frames';
import { useFrameEditing } from '@/composables/animations/useFrameEditing';
import { useGifImport } from '@/composables/animations/useGifImport';
import { useUnsaved } from '@/composables/animations/useUnsaved';
import type { KeyPosition } from '@/composables/keys/keyBindings';
import { useKeySelection } from '@/composables/keys/useKeySelection';
import type { PickedColor } from '@/composables/lighting/useColorPicker';
import type { KeyRows } from '@/config/deviceConfig';
import type { DeviceInfo } from '@/config/protocols/records';
import { t } from '@/i18n';
import { confirm } from '@/utils/confirm';
import { frameLimitOf, frameTimeOf, type GifLightingItem } from './animation';
import { loadAnimation, saveAnimation } from './library';
import { shiftFrame, type Direction } from './shiftFrame';

export interface GifLightingEditorProps {
  /** The layout that the animation is for. */
  keyList: KeyRows;
  editGif: GifLightingItem;
  deviceInfo: Partial<DeviceInfo>;
}

export interface GifLightingEditorEvents {
  (event: 'back'): void;
  (event: 'save' | 'upload', item: GifLightingItem): void;
}

/** Edits an animation frame by frame. Nothing is kept before it is saved. */
export function useGifLightingEditor(props: GifLightingEditorProps, emit: GifLightingEditorEvents) {
  const { keyList } = props;
  const keys = keyList.flat();
  const rowLengths = keyList.map(({ length }) => length);
  const indexOf = ({ row, col }: KeyPosition) => keys.indexOf(keyList[row]![col]!);
  const blackFrame = () => keys.map(() => BLACK);

  const gifLightingName = ref('');
  const gifLightingSpeed = ref(0);
  const editing = useFrameEditing({
    blankFrame: blackFrame,
    frameLimit: () => frameLimitOf(props.deviceInfo),
    frameTime: () => frameTimeOf(gifLightingSpeed.value),
  });
  const { frames, shownFrame, setFrames, changeFrame, stopPreview } = editing;
  const drawing = () => [gifLightingName.value, gifLightingSpeed.value, frames.value];
  const { markSaved, confirmLeaving } = useUnsaved(drawing);

  function show({ name, speed, data }: GifLightingItem) {
    gifLightingName.value = name;
    gifLightingSpeed.value = speed;
    setFrames(splitFrames(data, keys.length));
    markSaved();
  }
  show(props.editGif);

  const bgColorKeyList = computed<KeyRows>(() => {
    let index = 0;
    return keyList.map((row) =>
      row.map((key) => {
        const bgColor = shownFrame.value[index++]!;
        return {
          ...key,
          name: '',
          text: undefined,
          ...(key.disabledLight ? { disabled: true } : { bgColor }),
        };
      }),
    );
  });

  // --- Colours -------------------------------------------------------------------------------------------------
  const selection = useKeySelection(() => bgColorKeyList.value);
  const brushColor = ref('#ffffff');

  function handlePaintKeys(positions: readonly KeyPosition[], color = brushColor.value) {
    const painted = new Set(positions.map(indexOf).filter((index) => !keys[index]?.disabledLight));
    if (painted.size > 0)
      changeFrame((frame) => frame.map((before, index) => (painted.has(index) ? color : before)));
  }

  /** Chosen keys take the colour of the brush, and follow it while it changes. */
  watch(selection.selectedKeys, (positions) => handlePaintKeys(positions));

  function handleColorChange({ hexString }: Pick<PickedColor, 'hexString'>) {
    brushColor.value = hexString;
    handlePaintKeys(selection.selectedKeys.value);
  }

  const move = (direction: Direction) => () =>
    changeFrame((frame) => shiftFrame(frame, rowLengths, direction));
  const handleClearData = () => changeFrame(blackFrame);

  // --- Files ---------------------------------------------------------------------------------------------------
  const cols = Math.max(...rowLengths);
  const gifImport = useGifImport(cols, keyList.length, (grids) =>
    setFrames(
      grids.map((grid) => rowLengths.flatMap((length, row) => grid.slice(row * cols, row * cols + length))),
    ),
  );
  function handleImportGIF() {
    stopPreview();
    gifImport.chooseGif();
  }

  // --- Keeping -------------------------------------------------------------------------------------------------
  const edited = (): GifLightingItem => ({
    ...props.editGif,
    name: gifLightingName.value || 'gif',
    speed: gifLightingSpeed.value,
    data: frames.value.flat(),
  });

  function tellFailure(error: unknown) {
    console.error('The store of this computer refused the animation', error);
    $message.error(t('error'));
  }

  /** Tells whether the store took it. */
  async function save() {
    const item = edited();
    const saved = drawing();
    try {
      await saveAnimation(keyList, item);
    } catch (error) {
      tellFailure(error);
      return false;
    }
    markSaved(saved);
    emit('save', item);
    return true;
  }

  async function handleSave() {
    if (await save()) $message.success(t('macro_success'));
  }

  /** Whether this succeeds, the upload itself tells. */
  function handleUpload() {
    stopPreview();
    void save();
    emit('upload', edited());
  }

  async function handleReset() {
    stopPreview();
    if (!(await confirm(t('led_text47')))) return;
    const stored = await loadAnimation(props.editGif.gifId).catch(tellFailure);
    if (stored) show(stored);
  }

  async function handleBack() {
    stopPreview();
    if (!(await confirmLeaving())) return;
    emit('back');
  }

  return {
    ...editing,
    ...gifImport,
    gifLightingName,
    gifLightingSpeed,
    bgColorKeyList,
    brushColor,
    confirmLeaving,
    handleBack,
    handleMoveLeft: move('left'),
    handleMoveRight: move('right'),
    handleMoveUp: move('up'),
    handleMoveDown: move('down'),
    handleClearData,
    handleUpload,
    handleReset,
    handleColorChange,
    selection,
    handlePaintKeys,
    handleSave,
    handleImportGIF,
  };
}
