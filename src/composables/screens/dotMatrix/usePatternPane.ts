/*
 * Brings together a screen's stored animations, their editor, the import, the live widgets and the
 * upload. `list` is the copy in memory: a change is written to the library first and then replaces
 * the whole array, which a shallow ref needs in order to notice it. `currentledId` names the
 * animation that the preview, copying, editing and deleting refer to. `handleApply` leads to the
 * screen: it settles questions of length, stops a running widget, and then uploads frames or
 * starts another widget. Adding, saving and deleting need the library to be open, which `isLoaded`
 * tells.
 */
import { computed, ref, shallowRef, watchEffect } from 'vue';
import { BLACK } from '@/composables/animations/frames';
import { mayCutFrames } from '@/composables/animations/mayCutFrames';
import { DEFAULT_SPEED } from '@/composables/animations/speed';
import { tellStoreFailure } from '@/composables/animations/tellStoreFailure';
import { useOpenEditor } from '@/composables/animations/useOpenEditor';
import { useUpload } from '@/composables/animations/useUpload';
import { sendReport, sendStep } from '@/protocol/sendReport';
import { t } from '@/i18n';
import { downloadCompanionInstaller, hasCompanionInstaller } from '@/services/companion';
import { confirm } from '@/shell/confirm';
import { waitMs } from '@/utils/timing';
import { ledFrameLimitOf, ledLimitQuestion, ledNameOf, type LedAnimation } from './ledAnimation';
import { isOwnLed, openLedLibrary, type LedLibrary } from './ledLibrary';
import type { DotMatrixPage } from './useDotMatrix';
import { useLedAnimationEditor } from './useLedAnimationEditor';
import { useLedImport } from './useLedImport';
import { useLiveWidget } from './useLiveWidget';
import { clearForUpload, uploadLedAnimation } from './upload';
import { useWidgetFeed } from './useWidgetFeed';
import { widgetsOf } from './widgets';

/** What the keyboard shows while it starts may be no longer than this. */
const BOOT_FRAMES = 200;
/**
 * Above `BOOT_FRAMES` these get a question of their own; up to it they are held to the screen's
 * limit like the others.
 */
const bootIds = new Set(['startup', 'PRANIX_DMV52']);

/** The user reads why before the download begins. */
const READING_TIME = 2000;

/** The animations of a dot-matrix screen and its live widgets: kept on this computer, shown on the screen. */
export function usePatternPane(page: DotMatrixPage) {
  // Size and device are read once, so `cells` stays the same for the life of the pane: 63 by 5
  // gives 315 colours a frame.
  const { deviceId, deviceStorage, screen } = page;
  const cells = screen.cols * screen.rows;

  // --- Library ---------------------------------------------------------------------------------------------------
  const library = shallowRef<LedLibrary>();
  const list = shallowRef<LedAnimation[]>([]);
  // The `type` alone divides the list. Live widgets have none and therefore stand among the custom
  // ones.
  const builtInList = computed(() => list.value.filter(({ type }) => type !== undefined));
  const customList = computed(() => list.value.filter(({ type }) => type === undefined));
  const currentledId = ref('');
  const current = computed(() => list.value.find(({ ledId }) => ledId === currentledId.value));

  async function loadLedList() {
    library.value = await openLedLibrary(screen);
    list.value = await library.value.load();
    const type = deviceStorage.value.ledData?.type;
    // Prefers the built-in animation whose type is noted for the device, then the first custom
    // one. The `||=` below keeps a choice made while the library was loading.
    const first = builtInList.value.find((item) => item.type === type) ?? customList.value[0];
    currentledId.value ||= first?.ledId ?? '';
  }
  const isLoading = ref(true);
  // Runs without being awaited, so the page appears at once; a failure is told to the user, and
  // `isLoading` ends either way.
  loadLedList()
    .catch(tellStoreFailure)
    .finally(() => (isLoading.value = false));

  /** New records join the list once the store has them, and are selected. */
  async function add(item: Omit<LedAnimation, 'ledId'>, place: 'first' | 'last') {
    const added = { ledId: crypto.randomUUID(), ...item };
    await library.value!.save(added.ledId, added, place);
    // Reads the list after the save, not before it, so that of two additions under way at once
    // neither drops the other. If the save fails, list and selection stay as they were.
    list.value = place === 'first' ? [added, ...list.value] : [...list.value, added];
    currentledId.value = added.ledId;
  }

  const ledImport = useLedImport(
    screen,
    () => deviceStorage.value.deviceInfo,
    (item) => add(item, 'last'),
  );

  const handleAddLedAnimation = () =>
    add(
      { name: t('led_text55'), data: Array.from({ length: cells }, () => BLACK), speed: DEFAULT_SPEED },
      'first',
    ).catch(tellStoreFailure);

  async function handleCopyLedAnimation() {
    if (!current.value) return;
    const { data, speed } = current.value;
    // Leaves out `type` and id: the copy of a built-in animation thus becomes the user's own,
    // under a new id.
    await add({ name: ledNameOf(current.value), data, speed }, 'last').catch(tellStoreFailure);
  }

  async function handleDeleteLedAnimation() {
    // Noted before the question, so the animation that was selected then is the one deleted, even
    // if the selection changes while the dialog is open.
    const ledId = currentledId.value;
    if (!(await confirm(t('led_text28')))) return;
    try {
      await library.value!.remove(ledId);
      list.value = list.value.filter((item) => item.ledId !== ledId);
      // With nothing selected `current` is undefined, and the preview is emptied.
      currentledId.value = '';
    } catch (error) {
      tellStoreFailure(error);
    }
  }

  // --- Editor ----------------------------------------------------------------------------------------------------
  const { openEditor, closeEditor } = useOpenEditor(page.animationEditor, (item: LedAnimation) =>
    useLedAnimationEditor(item, {
      screen,
      deviceInfo: () => deviceStorage.value.deviceInfo,
      // The list takes over the edited record only after the store has it, so a failed save leaves
      // the old one in view.
      save: async (edited) => {
        await library.value!.save(edited.ledId, edited);
        list.value = list.value.map((each) => (each.ledId === edited.ledId ? edited : each));
      },
      load: () => library.value!.loadItem(item.ledId),
      upload: handleApply,
      // `closeEditor` comes out of the very call that receives this function, so it is looked up
      // when the editor closes and not before.
      close: () => closeEditor(),
    }),
  );
  const handleEditLedAnimation = () => current.value && openEditor(current.value);

  // --- Live widgets ----------------------------------------------------------------------------------------------
  const widgets = widgetsOf(screen);
  // Gets just the widgets that fit this screen, so a companion service that none of them needs is
  // not asked.
  const feed = useWidgetFeed(widgets, page.keyboardConfig, screen);
  const live = useLiveWidget(deviceId, feed);
  const widgetOf = ({ ledId }: LedAnimation) => widgets.find((widget) => widget.ledId === ledId);
  /** The colours of an animation, or of a widget at this moment. */
  const colorsOf = (item: LedAnimation) => widgetOf(item)?.draw(feed) ?? item.data;

  // Follows whatever `colorsOf` reads. A clock reads `feed.now` and is redrawn with every tick,
  // while a stored animation is handed over again when the list or the selection changes.
  watchEffect(() => {
    page.setPreviewColors(current.value ? colorsOf(current.value) : [], current.value?.speed);
  });

  // --- Onto the screen -------------------------------------------------------------------------------------------
  const { syncDialogVisible, syncProgress, upload } = useUpload();

  async function confirmLedFrameLimit({ ledId }: LedAnimation, frames: number) {
    const { deviceInfo } = deviceStorage.value;
    // Returns here, so a long boot animation is not asked about a second time for the screen's
    // limit.
    if (bootIds.has(ledId) && frames > BOOT_FRAMES) return confirm(t('led_text29'));
    return mayCutFrames(frames, ledFrameLimitOf(deviceInfo), ledLimitQuestion(deviceInfo));
  }

  /** What others get of an animation: whole frames, as many as the screen holds; nothing if the user says no. */
  async function colorsToShare(item: LedAnimation) {
    const frames = item.data.length / cells;
    if (!(await confirmLedFrameLimit(item, frames))) return undefined;
    // Unlike `handleApply`, which uploads a long boot animation whole after a yes, sharing cuts
    // it: 201 frames of 'startup' become 200, which is 63,000 colours at 315 a frame.
    const isLongBoot = bootIds.has(item.ledId) && frames > BOOT_FRAMES;
    const limit = isLongBoot ? BOOT_FRAMES : ledFrameLimitOf(deviceStorage.value.deviceInfo);
    return item.data.slice(0, limit * cells);
  }

  async function offerCompanion() {
    if (!hasCompanionInstaller()) {
      $message.error(t('music_companion_off'));
      return;
    }
    $message.error(t('music_text'));
    await waitMs(READING_TIME);
    await downloadCompanionInstaller();
  }

  /** Shows an animation or a live widget on the screen, in place of what it showed. */
  async function handleApply(item: LedAnimation) {
    if (syncDialogVisible.value) return;
    currentledId.value = item.ledId;
    const widget = widgetOf(item);
    // Either kind of figures shows that the companion service has answered. This comes before
    // `live.stop`, so a widget already running goes on.
    if (widget?.source && !feed.hardware && !feed.music) return offerCompanion();
    // Widgets are streamed frame by frame and have no length to ask about. After a no the item
    // stays selected, but the screen keeps what it shows.
    if (!widget && !(await confirmLedFrameLimit(item, item.data.length / cells))) return;

    await upload(async (onProgress) => {
      // Waits for the last live frame and a short rest; without it, a late frame could land on top
      // of the upload.
      await live.stop();
      if (!widget)
        return uploadLedAnimation(deviceId, item, screen, deviceStorage.value.deviceInfo, onProgress);
      // The outcome of this step is not looked at, whereas a widget with music starts only if
      // `clearForUpload` agrees.
      if (widget.source !== 'music') await sendStep('clearLedData', deviceId);
      else if (!(await clearForUpload(deviceId))) return false;
      return live.start(widget);
    });
  }

  async function handleChangeBuiltInLed({ ledId, type }: LedAnimation) {
    // Choosing the selected animation again sends nothing and leaves a running widget alone.
    if (ledId === currentledId.value) return;
    currentledId.value = ledId;
    await live.stop();
    await sendReport('setDotMatrixMode', deviceId, { type, dotMatrixMode: 2 });
  }

  return {
    screen,
    isLoading,
    isLoaded: computed(() => library.value !== undefined),
    builtInList,
    customList,
    currentledId,
    canEdit: computed(() => !!current.value && isOwnLed(current.value)),
    current,
    canCopy: computed(() => !!current.value && !widgetOf(current.value)),
    liveLedId: live.liveLedId,
    stopLive: live.stop,
    colorsOf,
    ...ledImport,
    handleAddLedAnimation,
    handleCopyLedAnimation,
    handleDeleteLedAnimation,
    handleEditLedAnimation,
    syncDialogVisible,
    syncProgress,
    colorsToShare,
    handleApply,
    handleChangeBuiltInLed,
  };
}

export type PatternPane = ReturnType<typeof usePatternPane>;
