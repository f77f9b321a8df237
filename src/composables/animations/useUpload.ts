import { ref } from 'vue';
import { t } from '@/i18n';
import { waitMs } from '@/utils/timing';
import type { OnProgress } from './useLongWork';

/** How long a finished upload stays in sight. */
const DONE_TIME = 500;

/** Something that goes to a device while a dialog shows how far it is. Failures are told. */
export function useUpload() {
  const syncDialogVisible = ref(false);
  const syncProgress = ref(0);

  /** Tells whether the device took it. */
  async function upload(send: (onProgress: OnProgress) => Promise<boolean>) {
    syncProgress.value = 0;
    syncDialogVisible.value = true;
    let isTaken = false;
    try {
      isTaken = await send((percent) => (syncProgress.value = percent));
    } catch (error) {
      console.error('The upload failed before the device got it', error);
      $message.error(t('screen_text14'));
    }
    if (isTaken) {
      syncProgress.value = 100;
      await waitMs(DONE_TIME);
    }
    syncDialogVisible.value = false;
    return isTaken;
  }

  return { syncDialogVisible, syncProgress, upload };
}
