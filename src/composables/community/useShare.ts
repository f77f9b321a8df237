import { ref, shallowRef } from 'vue';
import { askService } from '@/composables/account/askService';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { t } from '@/i18n';
import { addFileInfo, uploadCommunityFile } from '@/services/api/community';
import { hasApi } from '@/services/api/request';
import { isSignedIn } from '@/store/session';
import type { CommunityKind } from './kind';

/** The model as the community knows it: several models can share one library. */
export const sharedDeviceOf = ({ communityConfig, productId, name }: KeyboardConfig) =>
  communityConfig?.communityDeviceInfo ?? { deviceProductId: productId, deviceName: name };

interface ShareOptions<T> {
  kind: Pick<CommunityKind, 'name' | 'type' | 'fileName'>;
  config: KeyboardConfig;
  nameOf: (item: T) => string;
  /** What others get of it; nothing when the user, asked about something, says no. */
  contentOf: (item: T) => Promise<object | undefined>;
}

/** Publishes something of the user's own to the community: sign in if need be, describe it, send it. */
export function useShare<T>({ kind, config, nameOf, contentOf }: ShareOptions<T>) {
  const isShowShare = hasApi() && (config.communityConfig?.communityList ?? []).includes(kind.name);
  const isShare = ref(false);
  const shareLoading = ref(false);
  const shareDescription = ref('');
  const showLoginModal = ref(false);
  const sharedItem = shallowRef<T>();

  function openDialog() {
    if (sharedItem.value === undefined) return;
    shareDescription.value = '';
    isShare.value = true;
  }

  function handleShare(item: T) {
    sharedItem.value = item;
    if (isSignedIn.value) openDialog();
    else showLoginModal.value = true;
  }

  async function publish(item: T, description: string) {
    const content = await contentOf(item);
    if (!content) return false;
    const file = new File([JSON.stringify(content)], kind.fileName, { type: 'application/json' });
    const stored = await askService(() => uploadCommunityFile(file), 'screen_text14');
    const address = stored?.data?.fullurl;
    if (!address) return false;
    const { deviceProductId, deviceName } = sharedDeviceOf(config);
    const published = await askService(
      () =>
        addFileInfo({
          file_name: nameOf(item),
          file_description: description,
          file_json: [address],
          device_id: deviceProductId,
          device_model: deviceName,
          sensitive: 0,
          type: kind.type,
        }),
      'screen_text14',
    );
    return published !== undefined;
  }

  /** Sends what the dialog was opened for; after a failure it stays, with its text. */
  async function handleAddShare() {
    const item = sharedItem.value;
    if (item === undefined || shareLoading.value) return;
    const description = shareDescription.value.trim();
    if (!description) {
      $message.warning(t('share_description_missing'));
      return;
    }
    shareLoading.value = true;
    try {
      if (!(await publish(item, description))) return;
      isShare.value = false;
      $message.success(t('macro_success'));
    } catch (error) {
      console.error("It can't be shared", error);
      $message.error(t('screen_text14'));
    } finally {
      shareLoading.value = false;
    }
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
