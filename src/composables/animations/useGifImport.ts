import { t } from '@/i18n';
import { chooseFile } from '@/shell/files';
import { importGifToLedFrames } from '@/utils/gif/ledFrames';
import { MAX_SIDE, readGifSize } from '@/utils/gif/readGif';
import { useLongWork } from './useLongWork';

/** Lets the user choose a GIF and hands over its frames in a grid of colours. What can't be read changes nothing. */
export function useGifImport(cols: number, rows: number, take: (frames: string[][]) => void) {
  const { isBusy: isImporting, percent: importProgress, run, cancel: cancelImport } = useLongWork();

  async function importGif(file: File) {
    try {
      const { width, height } = await readGifSize(file);
      if (Math.max(width, height) > MAX_SIDE) {
        $message.error(t('led_text59', [MAX_SIDE]));
        return;
      }
      const gif = await run((signal, onProgress) =>
        importGifToLedFrames(file, cols, rows, { signal, onProgress }),
      );
      if (!gif) return;
      take(gif.frames);
      $message.success(t('macro_success'));
    } catch (error) {
      console.warn(`"${file.name}" can't be imported`, error);
      $message.error(t('screen_text7'));
    }
  }

  const chooseGif = () => chooseFile('.gif', (file) => file && importGif(file));

  return { isImporting, importProgress, cancelImport, chooseGif };
}
