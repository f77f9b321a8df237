import type { TextKey } from '@/locales/textKey';
import type { KeyboardConfig } from '@/config/deviceConfig';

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
  /** Checks what a stranger shared, whole; nothing of it is shown, stored or sent before. */
  read: (content: unknown, itemId: string, config: KeyboardConfig) => T | undefined;
  /** Takes it into the user's own library; false when it is there already. */
  keep: (content: T, config: KeyboardConfig, deviceId: string) => Promise<boolean>;
}
