/*
 * Takes a row through fetching, fitting and sending, one at a time, and keeps nothing in the
 * library. Whatever stops it on the way leads to no message of success.
 */
import { ref } from 'vue';
import { useUpload } from '@/composables/animations/useUpload';
import { t } from '@/i18n';
import type { Community } from './useCommunity';
import type { CommunityRow } from './useSharedContents';

/** Shows shared things on the keyboard without taking them over first. */
export function useCommunityApply({ deviceId, keyboard, contentOf }: Community) {
  const { syncDialogVisible, syncProgress, upload } = useUpload();
  // Also covers the fetch and the question about cutting, before the upload's dialog opens.
  const applying = ref(false);

  async function handleApply(row: CommunityRow) {
    if (applying.value) return;
    applying.value = true;
    const shared = await contentOf(row);
    if (shared) {
      const { kind } = shared;
      const content = await kind.fit(shared.content, keyboard);
      // When the user would rather not cut, nothing is sent and no dialog appears.
      const isTaken =
        content !== undefined &&
        (await upload((onProgress) => kind.apply(content, deviceId, keyboard, onProgress)));
      if (isTaken) $message.success(t('macro_success'));
    }
    applying.value = false;
  }

  return { syncDialogVisible, syncProgress, applying, handleApply };
}
