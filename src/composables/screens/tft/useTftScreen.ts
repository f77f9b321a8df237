/*
 * Joins what the page of a colour screen needs: the library, the frame editor, imports, the
 * preview and the uploads. All of it is built for the device held at the time of the call. Actions
 * that would leave the current drawing first ask mayLeave, while both uploads take their pictures
 * from the editor's drawnImage. The uploads share one useUpload, whose dialog state keeps a second
 * one from starting.
 */
import { computed, ref, watch } from 'vue';
import { useUpload } from '@/composables/animations/useUpload';
import { sendReport } from '@/protocol/sendReport';
import { setClock } from '@/devices/clock';
import { t } from '@/i18n';
import { holdDevice } from '@/store/heldDevice';
import { mayLeave } from '@/shell/unsavedWork';
import { mayReachTwin } from '../mayReachTwin';
import { tftScreenOf } from './tftScreen';
import { encodeTftFrames, mayCutTftFrames, tftFrameLimitOf, uploadTftAnimation } from './upload';
import { useFrameEditor } from './useFrameEditor';
import { useTftImport } from './useTftImport';
import { useTftLibrary } from './useTftLibrary';
import { useTftPlayer } from './useTftPlayer';

/** The number under which a screen keeps its wallpaper. */
const WALLPAPER = 0;

/** The colour screen of the current keyboard: its library, and what is sent to it. */
export function useTftScreen() {
  const { deviceId, record, keyboardConfig } = holdDevice();
  const deviceInfo = record.value.deviceInfo;
  const tftConfig = tftScreenOf(keyboardConfig!.tftConfig!, deviceInfo);

  const library = useTftLibrary(tftConfig);
  const { frames } = library;
  const editor = useFrameEditor(tftConfig, library);
  const imports = useTftImport(tftConfig, tftFrameLimitOf(deviceInfo), library.add);

  // --- Ways out of the drawing -----------------------------------------------------------------------------
  const whenLeft = (go: () => unknown) => async () => {
    // The wrapped action runs after a yes; otherwise the click has no effect.
    if (await mayLeave()) await go();
  };
  async function chooseImage(index: number) {
    // Choosing the animation that is already chosen asks nothing and keeps the chosen frame.
    if (index !== library.current.value && (await mayLeave())) library.selectGif(index);
  }
  async function chooseFrame(index: number) {
    if (index !== library.frameIndex.value && (await mayLeave())) library.frameIndex.value = index;
  }

  const previewOpen = ref(false);
  const playedFrame = useTftPlayer(frames, previewOpen);
  // Comparing the frame arrays, not the animations, keeps the preview open when an animation is
  // replaced but its frames are the same. Deleting a frame makes a new array and closes it.
  watch(library.currentImage, (image, before) => {
    if (image?.frameData !== before?.frameData) previewOpen.value = false;
  });
  // A closed preview shows the first frame; without frames the picture is undefined.
  const previewPicture = computed(() => (previewOpen.value ? playedFrame.value : frames.value[0])?.dataUrl);

  // --- Sending -----------------------------------------------------------------------------------------------
  const builtInCount = tftConfig.builtInCount ?? 1;
  /** Which of the screen's places an animation goes to. */
  const currentBuiltIn = ref(1);
  const { syncDialogVisible, syncProgress, upload } = useUpload();

  async function saveGif() {
    const all = editor.drawnImage()?.frameData;
    // While the dialog of a running upload shows, another click is ignored.
    if (syncDialogVisible.value || !all) return;
    const limit = tftFrameLimitOf(deviceInfo);
    if (!(await mayCutTftFrames(all.length, limit))) return;
    // The first frames are kept and the rest is dropped from what is sent: with a limit of 100, an
    // animation of 120 loses its last 20. The library keeps them all.
    const sent = all.slice(0, limit);
    const isTaken = await upload((onProgress) =>
      uploadTftAnimation(deviceId, sent, tftConfig, deviceInfo, onProgress, currentBuiltIn.value),
    );
    if (isTaken) $message.success(t('macro_success'));
  }

  // The model must list number 0 among its materials; a missing list counts as no wallpaper.
  const hasWallpaper = tftConfig.materialIds?.includes(WALLPAPER) === true;

  async function uploadWallpaper() {
    if (syncDialogVisible.value || frames.value.length === 0) return;
    // A wallpaper is a single picture, so a longer animation is refused with a warning instead of
    // being cut to its first frame.
    if (frames.value.length > 1) {
      $message.warning(t('tft_wallpaper_one_frame'));
      return;
    }
    // Here a true answer stops the upload, unlike mayLeave and mayCutTftFrames, where true lets it
    // go on.
    if (await mayReachTwin(deviceId)) return;
    const [picture] = editor.drawnImage()!.frameData;
    const isTaken = await upload(async (onProgress) =>
      sendReport(
        'setTftMaterial',
        deviceId,
        WALLPAPER,
        await encodeTftFrames([picture!], tftConfig, deviceInfo),
        onProgress,
      ),
    );
    if (isTaken) $message.success(t('macro_success'));
  }

  // Nothing waits for the result, so the handler returns at once.
  const handleTimeCalibration = () => void setClock('setTftDateTime', deviceId);

  return {
    tftConfig,
    /** Of every picture of the screen, as style. */
    aspectRatio: `${tftConfig.width} / ${tftConfig.height}`,
    keyboardConfig: keyboardConfig!,
    deviceInfo,
    library,
    editor,
    imports,
    chooseImage,
    chooseFrame,
    copyImage: whenLeft(library.copyGif),
    importImage: whenLeft(imports.chooseImage),
    importVideo: whenLeft(imports.chooseVideo),
    previewOpen,
    previewPicture,
    builtInCount,
    currentBuiltIn,
    syncDialogVisible,
    syncProgress,
    saveGif,
    hasWallpaper,
    uploadWallpaper,
    handleTimeCalibration,
  };
}

export type TftPage = ReturnType<typeof useTftScreen>;
