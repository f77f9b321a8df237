/*
 * Fits the general animation editor to a keyboard layout, where a frame is a flat list with one
 * colour per key in reading order. Positions from the selection become indexes into that list,
 * changeFrame replaces the colours there, and shownFrame flows back into rows of keys for display.
 */
import { computed, ref, watch } from 'vue';
import { useAnimationEditor, type AnimationPlace } from '@/composables/animations/useAnimationEditor';
import type { KeyPosition } from '@/composables/keys/keyBindings';
import { useKeySelection } from '@/composables/keys/useKeySelection';
import type { PickedColor } from '@/composables/lighting/useColorPicker';
import type { DeviceInfo, KeyRows } from '@/records/deviceRecord';
import { frameLimitOf, frameTimeOf, type GifLightingItem } from './animation';

interface GifLightingEditorOptions extends AnimationPlace<GifLightingItem> {
  /** The layout that the animation is for. */
  keyList: KeyRows;
  deviceInfo: () => Partial<DeviceInfo>;
}

/** Draws an animation of the key lights on the keys themselves. */
export function useGifLightingEditor(
  item: GifLightingItem,
  { keyList, deviceInfo, ...place }: GifLightingEditorOptions,
) {
  const keys = keyList.flat();
  // Finds the key by object identity, so the same key object must not stand twice in the layout.
  const indexOf = ({ row, col }: KeyPosition) => keys.indexOf(keyList[row]![col]!);

  const editor = useAnimationEditor({
    item,
    rowLengths: keyList.map(({ length }) => length),
    defaultName: 'gif',
    frameLimit: () => frameLimitOf(deviceInfo()),
    frameTimeOf,
    ...place,
  });
  const { brushColor, shownFrame, changeFrame } = editor;

  const bgColorKeyList = computed<KeyRows>(() => {
    // Starts again with each computation and also counts keys without a light, which keeps colours
    // and keys aligned.
    let index = 0;
    return keyList.map((row) =>
      row.map((key) => {
        const bgColor = shownFrame.value[index++]!;
        return { ...key, ...(key.disabledLight ? { disabled: true } : { bgColor }) };
      }),
    );
  });
  const selection = useKeySelection(() => bgColorKeyList.value);
  const isBrushOn = ref(true);

  function handlePaintKeys(positions: readonly KeyPosition[], color = brushColor.value) {
    const painted = new Set(positions.map(indexOf).filter((index) => !keys[index]?.disabledLight));
    // An empty selection, or one of unlit keys only, does not count as a change to the frame.
    if (painted.size > 0)
      changeFrame((frame) => frame.map((before, index) => (painted.has(index) ? color : before)));
  }

  /** Chosen keys take the colour of the brush, and follow it while it changes. */
  watch(selection.selectedKeys, (positions) => handlePaintKeys(positions));

  function handleColorChange(color: Pick<PickedColor, 'hexString'>) {
    // The brush must change first, since painting takes its colour from there by default.
    editor.handleColorChange(color);
    handlePaintKeys(selection.selectedKeys.value);
  }

  // The spread comes first, so that the local handleColorChange replaces the editor's.
  return { ...editor, bgColorKeyList, selection, isBrushOn, handlePaintKeys, handleColorChange };
}

export type GifLightingEditor = ReturnType<typeof useGifLightingEditor>;
