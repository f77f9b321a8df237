/*
 * Manages the built-in and custom animations of one keyboard layout, and connects them with the
 * editor, the upload and the keys on the page. The chosen id drives everything: currentGif is
 * looked up from it in both lists, the player turns that into frames, and the upload sends it.
 * Changes to the custom list show at once, while most writes to the store follow in the background
 * and report their failure. Only a save from the editor reaches the store first.
 */
import { computed, ref, shallowRef, watch } from 'vue';
import { BLACK, splitFrames } from '@/composables/animations/frames';
import { mayCutFrames } from '@/composables/animations/mayCutFrames';
import { DEFAULT_SPEED } from '@/composables/animations/speed';
import { tellStoreFailure } from '@/composables/animations/tellStoreFailure';
import { useOpenEditor } from '@/composables/animations/useOpenEditor';
import { useUpload } from '@/composables/animations/useUpload';
import type { LightingPage } from '@/composables/lighting/useLighting';
import { sendReport } from '@/protocol/sendReport';
import { t } from '@/i18n';
import { confirm } from '@/shell/confirm';
import { encodeAnimation, frameLimitOf, type GifLightingItem } from './animation';
import {
  deleteAnimation,
  loadAnimation,
  loadAnimations,
  loadBuiltInAnimations,
  saveAnimation,
} from './library';
import { useFramePlayer } from './useFramePlayer';
import { useGifLightingEditor } from './useGifLightingEditor';

export const displayName = ({ text, name }: GifLightingItem) => (text ? t(text) : name);

/** The animations of a keyboard: those that it brings along and the user's own; the chosen one plays on its keys. */
export function useGifLighting(page: LightingPage) {
  const { deviceId, deviceStorage } = page;
  const { keyList: layout, lightingConfig } = page.keyboardConfig;
  // The flat order of the keys is also the order of the colours within a frame.
  const layoutKeys = layout.flat();

  const builtInGifList = shallowRef<GifLightingItem[]>([]);
  const customGifList = shallowRef<GifLightingItem[]>([]);
  const currentGifId = ref('');
  const currentGif = computed(() =>
    [...builtInGifList.value, ...customGifList.value].find(({ gifId }) => gifId === currentGifId.value),
  );
  const isLoaded = ref(false);

  async function load() {
    // Started before the built-in ones are awaited, so both load side by side. The catch is
    // attached here, so a broken store costs only the user's own list.
    const own = loadAnimations(layout).catch((error) => {
      tellStoreFailure(error);
      return [];
    });
    builtInGifList.value = await loadBuiltInAnimations(lightingConfig?.gifEffectIds ?? []);
    customGifList.value = await own;
    // Keeps a choice that was made while the lists were loading.
    currentGifId.value ||= builtInGifList.value[0]?.gifId ?? '';
    isLoaded.value = true;
  }
  void load();

  const handleClickGifLighting = ({ gifId }: GifLightingItem) => (currentGifId.value = gifId);

  // --- The user's own animations -----------------------------------------------------------------------------
  function add(item: Omit<GifLightingItem, 'gifId'>) {
    // The item is spread last, so a gifId inside it would win over the new one; callers therefore
    // build their items field by field.
    const added = { gifId: crypto.randomUUID(), ...item };
    // A shallowRef doesn't notice a push, so the list is replaced.
    customGifList.value = [...customGifList.value, added];
    saveAnimation(layout, added).catch(tellStoreFailure);
  }

  // Starts as a single black frame with one colour for each key.
  const handleAddGifLighting = () =>
    add({ name: t('led_text55'), data: layoutKeys.map(() => BLACK), speed: DEFAULT_SPEED });

  // The translated label becomes a plain name, and the colours are copied so that the two don't
  // share an array.
  const handleCopyGifLighting = (item: GifLightingItem) =>
    add({ name: displayName(item), data: [...item.data], speed: item.speed });

  async function handleDeleteGifLighting({ gifId }: GifLightingItem) {
    if (!(await confirm(t('gif_text5')))) return;
    customGifList.value = customGifList.value.filter((item) => item.gifId !== gifId);
    // Clears the choice even if another animation was chosen, which also stops the playing.
    currentGifId.value = '';
    deleteAnimation(layout, gifId).catch(tellStoreFailure);
  }

  // --- Editing -------------------------------------------------------------------------------------------------
  const mergeEditorSaveToCustomList = (saved: GifLightingItem) =>
    (customGifList.value = customGifList.value.map((item) => (item.gifId === saved.gifId ? saved : item)));

  const { openEditor, closeEditor } = useOpenEditor(page.animationEditor, (item: GifLightingItem) =>
    useGifLightingEditor(item, {
      keyList: layout,
      // A getter, so the editor sees the device info of the moment and not that of its opening.
      deviceInfo: () => deviceStorage.value.deviceInfo,
      save: async (edited) => {
        // Comes before the merge: if the store refuses, the list keeps the earlier state and the
        // error goes to the editor.
        await saveAnimation(layout, edited);
        mergeEditorSaveToCustomList(edited);
      },
      load: () => loadAnimation(item.gifId),
      upload: handleUploadGifLighting,
      // Wrapped in a function because closeEditor gets its value from this same statement.
      close: () => closeEditor(),
    }),
  );

  // Choosing the animation first matters, because an upload from the editor sends the chosen one.
  function handleEditGifLighting(item: GifLightingItem) {
    handleClickGifLighting(item);
    openEditor(item);
  }

  // --- Upload --------------------------------------------------------------------------------------------------
  const { syncDialogVisible, syncProgress, upload } = useUpload();

  async function handleApplyGifLighting() {
    // The open progress dialog doubles as a lock against a second upload.
    if (!currentGif.value || syncDialogVisible.value) return;
    const { speed, data } = currentGif.value;
    const frames = splitFrames(data, layoutKeys.length);
    const limit = frameLimitOf(deviceStorage.value.deviceInfo);
    // Nine frames with a limit of 8 need consent, and then the first eight are sent; with a limit
    // of Infinity the slice below keeps them all.
    if (!(await mayCutFrames(frames.length, limit))) return;
    const { head, colors } = encodeAnimation(speed, frames.slice(0, limit), layout);
    const isTaken = await upload((onProgress) =>
      sendReport('setGifLighting', deviceId, head, colors, onProgress),
    );
    // The keyboard is switched to the animation only after it has taken the whole upload.
    if (isTaken) page.playAnimation();
  }

  function handleUploadGifLighting(edited: GifLightingItem) {
    // Built-in or deleted animations are ignored.
    if (!customGifList.value.some(({ gifId }) => gifId === edited.gifId)) return;
    // Must come before the upload, which reads currentGif from the merged list. The store isn't
    // written here.
    mergeEditorSaveToCustomList(edited);
    void handleApplyGifLighting();
  }

  // --- The keyboard on the page --------------------------------------------------------------------------------
  const frame = useFramePlayer(
    () => (page.animationEditor.value ? undefined : currentGif.value),
    layoutKeys.length,
  );
  // While an editor is open the player gets no animation, so the frame is undefined and the key
  // colours are cleared; closing it starts the chosen animation from its first frame.
  watch(frame, (colors) => {
    page.keyColors.value = colors && new Map(layoutKeys.map(({ value }, index) => [value, colors[index]!]));
  });

  return {
    builtInGifList,
    customGifList,
    currentGifId,
    currentGif,
    isLoaded,
    syncDialogVisible,
    syncProgress,
    handleClickGifLighting,
    handleAddGifLighting,
    handleCopyGifLighting,
    handleEditGifLighting,
    handleDeleteGifLighting,
    handleApplyGifLighting,
  };
}
