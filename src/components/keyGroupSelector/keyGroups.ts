import type { KeyGroup } from '@/composables/keys/useKeySelection';
import { t } from '@/i18n';

export const groupNames: Record<KeyGroup, () => string> = {
  wasd: () => 'WASD',
  numbers: () => t('number_key'),
  arrows: () => t('direction_key'),
};

/** Keys that stand for a group, in the rows in which they lie. */
export const groupPictures: Record<KeyGroup, string[][]> = {
  wasd: [['W'], ['A', 'S', 'D']],
  numbers: [['1', '2', '3']],
  arrows: [['↑'], ['←', '↓', '→']],
};
