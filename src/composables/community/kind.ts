import type { OnProgress } from '@/composables/animations/useLongWork';
import type { KeyboardConfig } from '@/config/deviceConfig';
import type { TextKey } from '@/locales/textKey';
import type { DeviceInfo } from '@/records/deviceRecord';
import type { SharedItem } from '@/services/api/community';

/** What has to fit the keyboard on which it is looked at, taken over or shared. */
export interface SharingKeyboard {
  config: KeyboardConfig;
  info: Partial<DeviceInfo>;
}

/**
 * One kind of thing that players share. To add one: a file here and a row in `kinds.ts`, and
 * `<name>.vue` among the previews in `src/components/community/`.
 */
export interface CommunityKind<T = unknown> {
  /** As a model's record names it. */
  name: 'led' | 'tft' | 'gif';
  /** Key of its text. */
  label: TextKey;
  /** The service's number for it. */
  type: number;
  /** The name of the file in which it is shared. */
  fileName: string;
  /** No file of this kind is larger. */
  maxBytes: (keyboard: SharingKeyboard) => number;
  /** Checks what a stranger shared, whole; nothing of it is shown, stored or sent before. */
  read: (content: unknown, keyboard: SharingKeyboard) => T | undefined;
  /** Takes it into the user's own library, never over anything there; false when it is there already. */
  keep: (content: T, item: SharedItem, keyboard: SharingKeyboard) => Promise<boolean>;
  /** As much of it as the keyboard holds, if need be after asking; nothing when the user would rather not. */
  fit: (content: T, keyboard: SharingKeyboard) => Promise<T | undefined>;
  /** Shows what fits on the keyboard at once, and keeps nothing. */
  apply: (
    content: T,
    deviceId: string,
    keyboard: SharingKeyboard,
    onProgress: OnProgress,
  ) => Promise<boolean>;
}
