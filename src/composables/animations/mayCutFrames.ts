import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';
import { confirm } from '@/shell/confirm';

/** Asks before frames are left out that the device doesn't hold. */
export const mayCutFrames = async (
  count: number,
  limit: number,
  question = joinTexts(t('led_text30'), limit),
) => count <= limit || confirm(question);
