/*
 * Brings a chosen file into an animation in two passes: it is measured first, and its pictures are
 * read only once size and frame count are accepted. Pictures, GIFs and videos differ just in the
 * two functions they give to `importFile`, which keeps the order and shows the messages. The
 * finished frames go to `take`, which tells whether they were kept.
 */
import { useLongWork } from '@/composables/animations/useLongWork';
import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';
import { chooseFile, getImageSize } from '@/shell/files';
import { countGifFrames, MAX_SIDE, readGifSize } from '@/utils/gif/readGif';
import type { LongWork } from '@/utils/gif/askWorker';
import { importGifToTftFrames, importImageToTftFrame, type TftPictures } from '@/utils/gif/tftFrames';
import type { TftFrameData } from './library';
import type { TftScreen } from './tftScreen';
import { mayCutTftFrames } from './upload';
import { importVideoToTftFrames, measureVideo } from './video';

/** What is known of a file before its pictures are read. */
interface Measure {
  /**
   * In pixels of the file, not of the screen.
   */
  width: number;
  height: number;
  count: number;
}

/** Lets the user choose pictures, GIFs and videos, and hands over their frames in the screen's size. */
export function useTftImport(
  { width, height }: TftScreen,
  maxFrames: number,
  take: (frameData: TftFrameData[]) => Promise<boolean>,
) {
  const { isBusy: isImporting, percent: importProgress, run, cancel: cancelImport } = useLongWork();
  /** Done in a moment, so that no progress is shown; but the page may be left meanwhile. */
  const measuring = useLongWork();

  async function importFile(
    measure: (signal: AbortSignal) => Promise<Measure>,
    read: (count: number, work: LongWork) => Promise<TftPictures>,
    failure: 'screen_text9' | 'screen_text23',
  ) {
    try {
      const file = await measuring.run(measure);
      if (!file) return;
      // Refused before any frame is read; the longer side decides.
      if (Math.max(file.width, file.height) > MAX_SIDE) {
        $message.error(t('led_text59', [MAX_SIDE]));
        return;
      }
      if (!(await mayCutTftFrames(file.count, maxFrames))) return;
      // The user has agreed to lose the rest: of 300 frames with a limit of 255, the first pass
      // counts 300 and the second is asked for 255.
      const count = Math.min(file.count, maxFrames);
      const pictures = await run((signal, onProgress) => read(count, { signal, onProgress }));
      if (!pictures) return;
      // If `take` answers false, no success is claimed, and nothing else is shown here.
      if (pictures.frames === 0) $message.error(t('screen_text7'));
      else if (await take(pictures.frameData))
        $message.success(joinTexts(t('screen_text8'), pictures.frames, t('screen_text3')));
    } catch (error) {
      // Errors of measuring, reading and keeping all end here, so the caller gets no rejection
      // from them.
      console.warn("The file can't be imported", error);
      $message.error(t(failure));
    }
  }

  const importGif = (file: File) =>
    importFile(
      async () => ({ ...(await readGifSize(file)), count: await countGifFrames(file) }),
      (count, work) => importGifToTftFrames(file, width, height, { maxFrames: count, ...work }),
      'screen_text9',
    );

  // A still picture counts as one frame to go the same way as the others. Its reading takes no
  // `work`, so it neither reports progress nor hears of a cancel.
  const importPicture = (file: File) =>
    importFile(
      async () => ({ ...(await getImageSize(file)), count: 1 }),
      () => importImageToTftFrame(file, width, height),
      'screen_text9',
    );

  const importVideo = (file: File) =>
    importFile(
      (signal) => measureVideo(file, signal),
      (count, work) => importVideoToTftFrames(file, width, height, count, work),
      'screen_text23',
    );

  // The name is looked at too, as a browser leaves the type empty when it can't tell it.
  const isGif = (file: File) => file.type === 'image/gif' || /\.gif$/i.test(file.name);

  return {
    isImporting,
    importProgress,
    cancelImport,
    chooseImage: () =>
      chooseFile('image/*', (file) => file && (isGif(file) ? importGif(file) : importPicture(file))),
    chooseVideo: () => chooseFile('video/*', (file) => file && importVideo(file)),
  };
}
