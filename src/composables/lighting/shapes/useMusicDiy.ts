/*
 * Keeps the player's shapes in the device record and turns them, together with the sound level,
 * into key colours. Edits go through `save`, which writes a normalized list; `shapes` is computed
 * from the record again, so the record stays the one source. For each frame the stream samples the
 * sound, paints the shapes on the canvas and reads the colours under the keys back from it.
 * Nothing can be painted until `surface` has been set from outside. Being shared, the composable
 * takes its `page` from the call that creates it.
 */
import { createSharedComposable } from '@vueuse/core';
import { computed, ref, shallowRef, watch } from 'vue';
import { t } from '@/i18n';
import { downloadCompanionInstaller } from '@/services/companion';
import { sampleKeyColors, type KeyOverCanvas } from '../streams/sampleKeyColors';
import { useAudioLevel } from '../streams/useAudioLevel';
import { useKeyColorStream } from '../streams/useKeyColorStream';
import { useRefresh } from '../streams/useRefresh';
import type { LightingPage } from '../useLighting';
import { drawMusicDiyShape, type SoundLevels } from './drawMusicDiyShape';
import {
  createMusicDiyShape,
  defaultShapes,
  MUSIC_DIY_MAX_SHAPES,
  normalizeMusicDiyShapes,
  type MusicDiyShape,
  type ShapePatch,
  type ShapeTransform,
  type ShapeType,
} from './musicDiyShape';

/** What the shapes are drawn on, and the keys that lie over it. */
interface ShapeSurface {
  context: CanvasRenderingContext2D;
  keys: KeyOverCanvas[];
}

const SILENCE: SoundLevels = { amplitude: 0, low: 0, mid: 0, high: 0 };
/** Shapes are arranged without music too: then the screen shows them as they'd stand at such a sound. */
const STILL: SoundLevels = { amplitude: 0.7, low: 0.9, mid: 0.6, high: 0.4 };
/** The loudest level that travels with a frame. */
const MAX_LEVEL = 7;

/** The player's own shapes over the keys, which dance to the sound. The tab's panel and its stage share them. */
export const useMusicDiy = createSharedComposable((page: LightingPage) => {
  const { deviceStorage, keyboardConfig } = page;

  // --- Shapes ------------------------------------------------------------------------------------------------
  const shapes = computed(() => {
    // Normalized on reading too, as the record can be replaced from outside. An empty result gives
    // way to the defaults, so the code below may rely on a first shape.
    const stored = normalizeMusicDiyShapes(deviceStorage.value.musicDiyConfig?.shapes);
    return stored.length ? stored : defaultShapes();
  });
  const selectedShapeId = ref(shapes.value[0]!.id);
  const selectedShape = computed(() => shapes.value.find(({ id }) => id === selectedShapeId.value));
  const selectShape = (id: string) => (selectedShapeId.value = id);
  // Another profile has shapes of its own.
  watch(
    shapes,
    ([first]) => {
      // Only an id that has lost its shape is replaced; an empty selection stays empty. The
      // synchronous flush keeps readers from seeing a stale id after the record has changed.
      if (selectedShapeId.value && !selectedShape.value) selectShape(first!.id);
    },
    { flush: 'sync' },
  );

  const save = (list: unknown[]) =>
    (deviceStorage.value.musicDiyConfig = { shapes: normalizeMusicDiyShapes(list) });
  // An unknown id changes no shape, yet the list is still saved.
  const replace = (id: string, change: (shape: MusicDiyShape) => object) =>
    save(shapes.value.map((shape) => (shape.id === id ? change(shape) : shape)));

  function addShape(type: ShapeType) {
    if (shapes.value.length >= MUSIC_DIY_MAX_SHAPES) {
      $message.warning(t('music_diy_limit', [MUSIC_DIY_MAX_SHAPES]));
      return;
    }
    const shape = createMusicDiyShape(type);
    save([...shapes.value, shape]);
    // Selected after saving, so that `selectedShape` finds it at once.
    selectShape(shape.id);
  }

  /** The last one stays. */
  function removeShape(removedId: string) {
    const index = shapes.value.findIndex(({ id }) => id === removedId);
    if (index < 0 || shapes.value.length <= 1) return;
    save(shapes.value.filter(({ id }) => id !== removedId));
    // Selects the neighbour before the gap, whichever shape was selected: removing index 2 selects
    // index 1, removing index 0 selects the new first one. It runs after the save, and so
    // overrides what the watcher may have chosen.
    selectShape(shapes.value[Math.max(0, index - 1)]!.id);
  }

  const updateShape = (id: string, changes: ShapePatch) => replace(id, (shape) => ({ ...shape, ...changes }));
  // `updateShape` merges one level deep; this one merges inside `transform`, so that changing `x`
  // alone keeps the other values.
  const updateShapeTransform = (id: string, changes: Partial<ShapeTransform>) =>
    replace(id, (shape) => ({ ...shape, transform: { ...shape.transform, ...changes } }));
  // The id is kept, so the selection and the place in the list survive the reset.
  const resetShape = (id: string) => replace(id, ({ type }) => createMusicDiyShape(type, id));

  function resetAllShapes() {
    save(defaultShapes());
    selectShape(shapes.value[0]!.id);
  }

  // --- Sound and light -----------------------------------------------------------------------------------------
  const isRetrying = ref(false);
  const levels = shallowRef(SILENCE);
  // By the time this runs the levels are already cleared. It may name `stream`, which is declared
  // further down, because it is called only after setup.
  const audio = useAudioLevel(() => {
    isRetrying.value = false;
    stream.stop();
  });
  // Shallow, so the canvas context isn't wrapped in a proxy; replace the whole object to make a
  // change seen.
  const surface = shallowRef<ShapeSurface>();

  function paint(sound: SoundLevels) {
    if (!surface.value) return;
    const { context } = surface.value;
    const { width, height } = context.canvas;
    if (width && height) drawMusicDiyShape(context, width, height, shapes.value, sound);
  }

  /** While music is heard, the screen shows the very picture that the keys got. */
  useRefresh(() => {
    if (!levels.value.amplitude) paint(STILL);
  });

  const stream = useKeyColorStream(page, {
    draw() {
      // Must come before the check: asking is what brings the first answer, so a check placed
      // first would keep the source unknown for good. The companion answers later, so this frame
      // uses the level taken last.
      audio.sample();
      if (!audio.hasSource.value || !surface.value) return undefined;
      levels.value = { amplitude: audio.level, ...audio.bands };
      paint(levels.value);
      // Reads the pixels just painted, so it has to follow `paint`.
      return sampleKeyColors(keyboardConfig, surface.value.context, surface.value.keys);
    },
    // A level of 0.5 gives 3.5, rounded to 4; the full level gives 7.
    level: () => Math.round(audio.level * MAX_LEVEL),
    onRest() {
      audio.rest();
      // An amplitude of 0 is also what lets the refresh above paint the still picture again.
      levels.value = SILENCE;
    },
  });
  stream.start();

  function startWorker() {
    isRetrying.value = true;
    stream.start();
  }

  async function handleStartSystemAudio() {
    // A refused or failed capture has already been reported by `capture`, and leaves the stream as
    // it was.
    if (await audio.capture()) startWorker();
  }

  // Before the first answer `hasSource` is neither true nor false: `hasDownloadPlugin` then holds
  // already, while `isHeard` doesn't yet.
  return {
    shapes,
    selectedShapeId,
    selectedShape,
    selectShape,
    addShape,
    removeShape,
    updateShape,
    updateShapeTransform,
    resetShape,
    resetAllShapes,
    levels,
    surface,
    hasDownloadPlugin: computed(() => audio.hasSource.value !== false),
    /** Until the first answer nobody knows. */
    isHeard: computed(() => audio.hasSource.value === true),
    isRetrying,
    startWorker,
    handleDownload: downloadCompanionInstaller,
    handleStartSystemAudio,
  };
});

export type MusicDiy = ReturnType<typeof useMusicDiy>;
