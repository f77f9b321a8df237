/*
 * Holds one table of what can be attached and derives from it the judgement of a file, its slice
 * size and the list of extensions. A new extension or limit is therefore a change to `kinds`
 * alone.
 */
import type { TextKey } from '@/locales/textKey';

const MB = 2 ** 20;

/** What can be attached. */
const kinds = {
  image: {
    extensions: ['jpg', 'jpeg', 'png'],
    maxMegabytes: 10,
    tooLarge: 'feedback_upload_image_size_error',
    /** Always in one piece. */
    sliceSize: 10 * MB + 1,
  },
  video: {
    extensions: ['mp4', 'mov', 'avi'],
    maxMegabytes: 100,
    tooLarge: 'feedback_upload_video_size_error',
    sliceSize: 5 * MB,
  },
} as const satisfies Record<string, { tooLarge: TextKey; [rule: string]: unknown }>;

export type AttachmentKind = keyof typeof kinds;

export const largest = (kind: AttachmentKind) => `${kinds[kind].maxMegabytes}MB`;
export const sliceSizeOf = (kind: AttachmentKind) => kinds[kind].sliceSize;
export const attachable = Object.values(kinds)
  .flatMap(({ extensions }) => extensions.map((extension) => `.${extension}`))
  .join();

/**
 * `clip.v2.avi` gives `avi`. Without a dot the index is -1 and the slice starts at 0, so `notes`
 * gives `notes`, which no kind lists.
 */
export const extensionOf = ({ name }: File) => name.slice(name.lastIndexOf('.') + 1).toLowerCase();

/** The kind of a file that can be attached; of any other, why not. */
export function judgeAttachment(file: File): { kind: AttachmentKind } | { refusal: TextKey; limit?: string } {
  const kind = (Object.keys(kinds) as AttachmentKind[]).find((each) =>
    (kinds[each].extensions as readonly string[]).includes(extensionOf(file)),
  );
  if (!kind) return { refusal: 'feedback_upload_type_error' };
  const { maxMegabytes, tooLarge } = kinds[kind];
  // Exactly the limit still passes: a picture of 10,485,760 bytes is taken, one byte more is
  // refused.
  return file.size > maxMegabytes * MB ? { refusal: tooLarge, limit: largest(kind) } : { kind };
}
