import { tryOnScopeDispose, useFileDialog, useIntervalFn } from '@vueuse/core';
import { computed, ref, shallowRef, watch } from 'vue';
import type { KeyPosition } from '@/composables/keys/keyBindings';
import { useKeySelection } from '@/composables/keys/useKeySelection';
import type { PickedColor } from '@/composables/lighting/useColorPicker';
import type { KeyRows } from '@/config/deviceConfig';
import type { DeviceInfo } from '@/config/protocols/records';
import { t } from '@/i18n';
import { importGifToLedFrames } from '@/utils/gif/ledFrames';
import { MAX_SIDE, readGifSize } from '@/utils/gif/readGif';
import { BLACK, frameLimitOf, frameTimeOf, splitFrames, type GifLightingItem } from './animation';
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
  const frames = shallowRef<string[][]>([]);
  /** Counts from 1. */
  const currentFrame = ref(1);
  const allFrame = computed(() => frames.value.length);
  const shownFrame = computed(() => frames.value[currentFrame.value - 1]!);

  function show({ name, speed, data }: GifLightingItem) {
    const split = splitFrames(data, keys.length);
    gifLightingName.value = name;
    gifLightingSpeed.value = speed;
    frames.value = split.length > 0 ? split : [blackFrame()];
    currentFrame.value = 1;
  }
  show(props.editGif);

  const bgColorKeyList = computed<KeyRows>(() => {
    let index = 0;
    return keyList.map((row) =>
      row.map((key) => {
        const bgColor = shownFrame.value[index++]!;
        return { ...key, name: '', text: '', ...(key.disabledLight ? { disabled: true } : { bgColor }) };
      }),
    );
  });

  // --- Preview -------------------------------------------------------------------------------------------------
  const {
    isActive: isPreviewing,
    pause: stopPreview,
    resume: startPreview,
  } = useIntervalFn(
    () => (currentFrame.value = (currentFrame.value % allFrame.value) + 1),
    () => frameTimeOf(gifLightingSpeed.value),
    { immediate: false },
  );

  function handlePreview() {
    if (isPreviewing.value) stopPreview();
    else if (allFrame.value > 1) startPreview();
  }

  // --- Colours -------------------------------------------------------------------------------------------------
  const selection = useKeySelection(() => bgColorKeyList.value);
  const brushColor = ref('#ffffff');

  function changeFrame(change: (frame: string[]) => string[]) {
    stopPreview();
    frames.value = frames.value.with(currentFrame.value - 1, change(shownFrame.value));
  }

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

  // --- Frames --------------------------------------------------------------------------------------------------
  function handleCurrentFrameChange(step: number) {
    stopPreview();
    const next = currentFrame.value + step;
    if (next >= 1 && next <= allFrame.value) currentFrame.value = next;
  }

  function handleSubtractFrame() {
    stopPreview();
    if (allFrame.value === 1) return;
    const rest = frames.value.toSpliced(currentFrame.value - 1, 1);
    currentFrame.value = Math.min(currentFrame.value, rest.length);
    frames.value = rest;
  }

  function insert(frame: string[]) {
    stopPreview();
    const limit = frameLimitOf(props.deviceInfo);
    if (allFrame.value >= limit) {
      $message.warning(`${t('led_text30')}${limit}`);
      return;
    }
    frames.value = frames.value.toSpliced(currentFrame.value, 0, frame);
    currentFrame.value++;
  }
  const handleAddFrame = () => insert(blackFrame());
  const handleCopyFrame = () => insert(shownFrame.value);

  // --- Files ---------------------------------------------------------------------------------------------------
  const isImporting = ref(false);
  const closing = new AbortController();
  tryOnScopeDispose(() => closing.abort());

  async function importGif(file: File) {
    isImporting.value = true;
    try {
      const { width, height } = await readGifSize(file);
      if (Math.max(width, height) > MAX_SIDE) {
        $message.error(t('led_text59', [MAX_SIDE]));
        return;
      }
      const cols = Math.max(...rowLengths);
      const { frames: grids } = await importGifToLedFrames(file, cols, keyList.length, closing.signal);
      frames.value = grids.map((grid) =>
        rowLengths.flatMap((length, row) => grid.slice(row * cols, row * cols + length)),
      );
      currentFrame.value = 1;
      $message.success(t('macro_success'));
    } catch (error) {
      if (closing.signal.aborted) return;
      console.warn(`"${file.name}" can't be imported`, error);
      $message.error(t('screen_text7'));
    } finally {
      isImporting.value = false;
    }
  }

  const { open, onChange } = useFileDialog({ accept: '.gif', multiple: false, reset: true });
  onChange((files) => files?.[0] && void importGif(files[0]));
  function handleImportGIF() {
    stopPreview();
    open();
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
    try {
      await saveAnimation(keyList, item);
    } catch (error) {
      tellFailure(error);
      return false;
    }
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

  function handleReset() {
    stopPreview();
    $dialog.warning({
      title: t('update_title'),
      content: t('led_text47'),
      positiveText: t('confirm'),
      negativeText: t('cancel'),
      maskClosable: false,
      onPositiveClick: () =>
        loadAnimation(props.editGif.gifId).then((stored) => stored && show(stored), tellFailure),
    });
  }

  function handleBack() {
    stopPreview();
    emit('back');
  }

  return {
    gifLightingName,
    gifLightingSpeed,
    frames,
    currentFrame,
    allFrame,
    bgColorKeyList,
    brushColor,
    isImporting,
    isPreviewing,
    handleBack,
    handleMoveLeft: move('left'),
    handleMoveRight: move('right'),
    handleMoveUp: move('up'),
    handleMoveDown: move('down'),
    handleClearData,
    handlePreview,
    handleUpload,
    handleCurrentFrameChange,
    handleSubtractFrame,
    handleAddFrame,
    handleCopyFrame,
    handleReset,
    handleColorChange,
    selection,
    handlePaintKeys,
    handleSave,
    handleImportGIF,
  };
}
