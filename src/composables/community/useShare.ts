import { ref, shallowRef, watch } from 'vue';
import { showLoginModal } from '@/composables/account/askService';
import { useServiceWork } from '@/composables/account/useServiceWork';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { t } from '@/i18n';
import { addFileInfo, uploadCommunityFile } from '@/services/api/community';
import { hasApi } from '@/services/api/request';
import { isSignedIn } from '@/store/session';
import type { CommunityKind, SharingKeyboard } from './kind';

/** The model as the community knows it: several models can share one library. */
export const sharedDeviceOf = ({ communityConfig, productId, name }: KeyboardConfig) =>
  communityConfig?.communityDeviceInfo ?? { deviceProductId: productId, deviceName: name };

interface ShareOptions<T> {
  kind: Pick<CommunityKind, 'name' | 'type' | 'fileName' | 'read'>;
  keyboard: SharingKeyboard;
  nameOf: (item: T) => string;
  /** What others get of it; nothing when the user, asked about something, says no. */
  contentOf: (item: T) => Promise<object | undefined>;
}

/** Publishes something of the user's own to the community: sign in if need be, describe it, send it. */
export function useShare<T>({ kind, keyboard, nameOf, contentOf }: ShareOptions<T>) {
  const { config } = keyboard;
  const isShowShare = hasApi() && (config.communityConfig?.communityList ?? []).includes(kind.name);
  const isShare = ref(false);
  const { isBusy: shareLoading, start, cancel } = useServiceWork();
  const shareDescription = ref('');
  const sharedItem = shallowRef<T>();

  watch(isShare, (isOpen) => !isOpen && cancel(), { flush: 'sync' });

  function openDialog() {
    // One that waited for a new sign-in keeps its text.
    if (sharedItem.value === undefined || isShare.value) return;
    shareDescription.value = '';
    isShare.value = true;
  }

  function handleShare(item: T) {
    sharedItem.value = item;
    if (isSignedIn.value) openDialog();
    else showLoginModal.value = true;
  }

  /** The file that others get. What they couldn't open again isn't sent. */
  async function fileOf(item: T) {
    const content = await contentOf(item);
    if (!content) return undefined;
    const readable = kind.read(content, keyboard);
    if (!readable) throw new Error('Nobody could open it');
    return new File([JSON.stringify({ ...content, ...readable })], kind.fileName, {
      type: 'application/json',
    });
  }

  /** Sends what the dialog was opened for; after a failure it stays, with its text. */
  async function handleAddShare() {
    const item = sharedItem.value;
    if (item === undefined) return;
    const description = shareDescription.value.trim();
    if (!description) {
      $message.warning(t('share_description_missing'));
      return;
    }
    await start(async (ask) => {
      const file = await fileOf(item);
      if (!file) return;
      const stored = await ask((signal) => uploadCommunityFile(file, signal), 'screen_text14');
      if (!stored?.data) return;
      const { deviceProductId, deviceName } = sharedDeviceOf(config);
      const shared = {
        file_name: nameOf(item),
        file_description: description,
        file_json: [stored.data.fullurl],
        device_id: deviceProductId,
        device_model: deviceName,
        sensitive: 0 as const,
        type: kind.type,
      };
      if (!(await ask((signal) => addFileInfo(shared, signal), 'screen_text14'))) return;
      isShare.value = false;
      $message.success(t('macro_success'));
    }).catch((error: unknown) => {
      console.error("It can't be shared", error);
      $message.error(t('screen_text14'));
    });
  }

  return {
    isShowShare,
    isShare,
    shareLoading,
    shareDescription,
    showLoginModal,
    handleShare,
    handleLoginSuccess: openDialog,
    handleAddShare,
  };
}

export type Share = Pick<
  ReturnType<typeof useShare>,
  'isShare' | 'shareLoading' | 'shareDescription' | 'showLoginModal' | 'handleLoginSuccess' | 'handleAddShare'
>;
