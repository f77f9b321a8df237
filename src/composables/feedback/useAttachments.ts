/*
 * Keeps the list of attachments and uploads them as they are added. `attach` lists the accepted
 * files at once, then sends them one after another, each with a permit of its own. An attachment
 * is complete when it has its `key`, and `isUploading` watches for that. Each carries its own
 * abort, so removing one leaves the uploads of the others alone.
 */
import { tryOnScopeDispose } from '@vueuse/core';
import { computed, reactive, ref } from 'vue';
import { build } from '@/config/build';
import { t } from '@/i18n';
import { getUploadCredentials } from '@/services/api/feedback';
import { dataOf } from '@/services/api/request';
import { storeObject } from '@/services/objectStorage';
import { extensionOf, judgeAttachment, sliceSizeOf, type AttachmentKind } from './attachmentRules';

export interface Attachment {
  id: string;
  name: string;
  kind: AttachmentKind;
  previewUrl: string;
  /** How much of it has arrived. */
  percent: number;
  /** Its name in the storage, once it is there. */
  key?: string;
  /** Ends its upload. */
  giveUp: () => void;
}

export const MAX_ATTACHMENTS = 5;

/** Pictures and videos that go to the maker's storage as soon as they are chosen. */
export function useAttachments() {
  const attachments = ref<Attachment[]>([]);
  // An attachment that waits for its turn has no key either, so it counts as uploading.
  const isUploading = computed(() => attachments.value.some(({ key }) => key === undefined));

  function remove(attachment: Attachment) {
    attachment.giveUp();
    // An object URL keeps its file alive until it is revoked.
    URL.revokeObjectURL(attachment.previewUrl);
    attachments.value = attachments.value.filter(({ id }) => id !== attachment.id);
  }
  // `remove` replaces the array instead of shortening it, so this loop still meets each entry of
  // the old one.
  const removeAll = () => attachments.value.forEach(remove);
  tryOnScopeDispose(removeAll);

  async function upload(file: File, attachment: Attachment, signal: AbortSignal) {
    // Removed while it waited for its turn: no permit is asked for.
    if (signal.aborted) return;
    try {
      const query = { ext: extensionOf(file), supplier_name: build.supplier };
      const permit = dataOf(await getUploadCredentials(query));
      await storeObject(file, permit, {
        sliceSize: sliceSizeOf(attachment.kind),
        signal,
        // A fraction of 1 shows as 99, since the end is marked by `key`, which is set after
        // `storeObject` has finished.
        onProgress: (fraction) => (attachment.percent = Math.min(99, Math.round(fraction * 100))),
      });
      attachment.key = permit.key;
    } catch (error) {
      if (signal.aborted) return;
      console.error(`"${file.name}" can't be uploaded`, error);
      $message.error(t('feedback_upload_fail'));
      remove(attachment);
    }
  }

  /** Each file that fits has its place from now on, however long those before it take. */
  async function attach(files: File[]) {
    // With 3 attached and 4 chosen there is room for 2, and the last 2 are dropped with a warning.
    const room = MAX_ATTACHMENTS - attachments.value.length;
    if (files.length > room) $message.warning(t('feedback_upload_limit', [MAX_ATTACHMENTS]));
    const uploads = files.slice(0, room).flatMap((file) => {
      const judgement = judgeAttachment(file);
      if ('refusal' in judgement) {
        $message.error(t(judgement.refusal, [judgement.limit]));
        return [];
      }
      const sending = new AbortController();
      // Reactive from the start, because `upload` writes `percent` and `key` through this object
      // and not through the list.
      const attachment = reactive<Attachment>({
        id: crypto.randomUUID(),
        name: file.name,
        kind: judgement.kind,
        previewUrl: URL.createObjectURL(file),
        percent: 0,
        giveUp: () => sending.abort(),
      });
      return { file, attachment, signal: sending.signal };
    });
    attachments.value.push(...uploads.map(({ attachment }) => attachment));
    // `upload` handles its own failures, so one of them doesn't keep the next file from being
    // sent.
    for (const { file, attachment, signal } of uploads) await upload(file, attachment, signal);
  }

  return { attachments, isUploading, attach, remove, removeAll };
}
