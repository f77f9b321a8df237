import { useLongWork } from '@/composables/animations/useLongWork';
import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';
import { chooseFile, getImageSize } from '@/shell/files';
import { MAX_SIDE, readGifSize } from '@/utils/gif/readGif';
import type { LongWork } from '@/utils/gif/askWorker';
import { importGifToTftFrames, importImageToTftFrame, type TftPictures } from '@/utils/gif/tftFrames';
import type { TftFrameData } from './library';
import type { TftScreen } from './tftScreen';
import { importVideoToTftFrames, TooLargeError } from './video';

/** Lets the user choose pictures, GIFs and videos, and hands over their frames in the screen's size. */
export function useTftImport(
  screen: TftScreen,
  maxFrames: number,
  take: (frameData: TftFrameData[]) => Promise<boolean>,
) {
  const { width, height } = screen;
  const { isBusy: isImporting, percent: importProgress, run, cancel: cancelImport } = useLongWork();

  async function importFile(
    read: (work: LongWork) => Promise<TftPictures>,
    failure: 'screen_text9' | 'screen_text23',
  ) {
    try {
      const pictures = await run((signal, onProgress) => read({ signal, onProgress }));
      if (!pictures) return;
      if (pictures.frames === 0) $message.error(t('screen_text7'));
      else if (await take(pictures.frameData))
        $message.success(joinTexts(t('screen_text8'), pictures.frames, t('screen_text3')));
    } catch (error) {
      console.warn("The file can't be imported", error);
      $message.error(error instanceof TooLargeError ? t('led_text59', [MAX_SIDE]) : t(failure));
    }
  }

  const importPicture = (file: File) =>
    importFile(async (work) => {
      const isGif = file.type === 'image/gif' || /\.gif$/i.test(file.name);
      const size = await (isGif ? readGifSize(file) : getImageSize(file));
      if (Math.max(size.width, size.height) > MAX_SIDE) throw new TooLargeError();
      return isGif
        ? importGifToTftFrames(file, width, height, { maxFrames, ...work })
        : importImageToTftFrame(file, width, height);
    }, 'screen_text9');

  const importVideo = (file: File) =>
    importFile(
      (work) => importVideoToTftFrames(file, width, height, MAX_SIDE, maxFrames, work),
      'screen_text23',
    );

  return {
    isImporting,
    importProgress,
    cancelImport,
    chooseImage: () => chooseFile('image/*', (file) => file && importPicture(file)),
    chooseVideo: () => chooseFile('video/*', (file) => file && importVideo(file)),
  };
}
