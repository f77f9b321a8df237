/*
 * Keeps the reactive list of stored animations for one screen, together with the chosen animation
 * and frame. The store is opened once, as soon as the composable is called, and writes wait for
 * that one promise. Edits go through change, which puts the new list on show at once, then writes
 * it, and puts the former list back when the write fails. Because of this, callers can adjust the
 * choice right after starting a change and wait for its result later.
 */
import { computed, ref, shallowRef } from 'vue';
import { tellStoreFailure } from '@/composables/animations/tellStoreFailure';
import { t } from '@/i18n';
import { confirm } from '@/shell/confirm';
import { openTftLibrary, withId, type KeptTftAnimation, type TftFrameData, type TftStore } from './library';
import type { TftScreen } from './tftScreen';

/** The animations that the user keeps for a screen, and which of them and of its frames is chosen. */
export function useTftLibrary(screen: TftScreen) {
  // Being shallow, it notices a new array but not a change inside one, so edits build a fresh
  // list.
  const images = shallowRef<KeptTftAnimation[]>([]);
  // Until the first load ends, -1 matches no entry: currentImage is undefined and frames is empty.
  const current = ref(-1);
  const frameIndex = ref(0);
  const currentImage = computed(() => images.value[current.value]);
  const frames = computed(() => currentImage.value?.frameData ?? []);
  /** What came with the screen stays as it is. */
  const isLocked = computed(() => Boolean(currentImage.value?.tftId));
  const isLoading = ref(true);

  async function load() {
    try {
      const library = await openTftLibrary(screen);
      images.value = await library.load();
      selectGif(0);
      return library;
    } catch (error) {
      tellStoreFailure(error);
      return undefined;
    } finally {
      isLoading.value = false;
    }
  }
  // This promise doesn't reject, since load catches its errors; it gives undefined when opening or
  // reading failed.
  const loaded = load();

  function selectGif(index: number) {
    // With an empty list the length minus one is -1, so selectGif(0) gives -1, which again means
    // nothing chosen.
    current.value = Math.min(index, images.value.length - 1);
    frameIndex.value = 0;
  }

  /** Shows a changed list and keeps the change; where that fails, the list stays as it was. Tells whether it was kept. */
  async function change(next: KeptTftAnimation[], keep: (library: TftStore) => Promise<unknown>) {
    const before = images.value;
    images.value = next;
    try {
      await keep((await loaded)!);
      return true;
    } catch (error) {
      tellStoreFailure(error);
      // If a later change has put in its own list meanwhile, that list is left alone.
      if (images.value === next) images.value = before;
      // When adding a fourth animation fails, index 3 is past the three that remain, and the
      // choice moves to index 2.
      if (current.value >= images.value.length) selectGif(images.value.length - 1);
      return false;
    }
  }

  async function add(frameData: TftFrameData[]) {
    if (!(await loaded)) {
      $message.error(t('error'));
      return false;
    }
    const { width, height } = screen;
    const added = withId({ width, height, frames: frameData.length, frameData });
    // Not awaited here: change replaces the list before its first wait, so the next line already
    // finds the new animation at the end.
    const saved = change([...images.value, added], (library) => library.save(added.id, added));
    selectGif(images.value.length - 1);
    return saved;
  }

  async function copyGif() {
    if (currentImage.value && (await add(currentImage.value.frameData))) $message.success(t('macro_success'));
  }

  async function deleteGif() {
    const deleted = currentImage.value;
    if (!deleted || isLocked.value || !(await confirm(t('screen_text15')))) return;
    const isDeleted = change(
      images.value.filter(({ id }) => id !== deleted.id),
      (library) => library.remove(deleted.id),
    );
    selectGif(0);
    if (await isDeleted) $message.success(t('macro_success'));
  }

  /** Changes the frames of an animation, whichever one is chosen by then. */
  function changeFrames(of: KeptTftAnimation, changeList: (frameData: TftFrameData[]) => TftFrameData[]) {
    // The entry is found by identity, so the animation passed in must still be the object in the
    // list; a replaced one would match nothing, yet would be saved.
    const frameData = changeList(of.frameData);
    const changed = { ...of, frameData, frames: frameData.length };
    return change(
      images.value.map((image) => (image === of ? changed : image)),
      (library) => library.save(changed.id, changed),
    );
  }

  async function deleteFrame() {
    const image = currentImage.value;
    const index = frameIndex.value;
    if (!image || isLocked.value) return;
    if (image.frameData.length <= 1) {
      $message.warning(t('screen_text16'));
      return;
    }
    // The list may have changed while the question was open, so the animation is looked for again.
    if (!(await confirm(t('screen_text17'))) || !images.value.includes(image)) return;
    const isDeleted = changeFrames(image, (frameData) => frameData.toSpliced(index, 1));
    // The shortened list is already in place: after deleting index 4 of five frames, the choice
    // moves to 3.
    frameIndex.value = Math.min(frameIndex.value, frames.value.length - 1);
    if (await isDeleted) $message.success(t('macro_success'));
  }

  return {
    images,
    current,
    currentImage,
    frames,
    frameIndex,
    isLocked,
    isLoading,
    selectGif,
    add,
    copyGif,
    deleteGif,
    changeFrames,
    deleteFrame,
  };
}

export type TftLibrary = ReturnType<typeof useTftLibrary>;
