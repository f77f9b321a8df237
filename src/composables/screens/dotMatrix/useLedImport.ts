/*
 * Turns pasted JSON into an animation for the screen. The text is parsed, its shape checked, its
 * length compared with the screen and the device's frame limit, and only then is it handed to the
 * caller's add function.
 */
import * as v from 'valibot';
import { computed, ref } from 'vue';
import type { DeviceInfo } from '@/records/deviceRecord';
import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';
import { getAssetUrl } from '@/utils/assets';
import { ledFrameLimitOf, type LedAnimation, type LedScreen } from './ledAnimation';

/**
 * Keys not named here are left out of the result. The name is trimmed before the test for
 * emptiness, so a name of spaces is refused.
 */
const pastedAnimation = v.object({
  name: v.pipe(v.string(), v.trim(), v.nonEmpty()),
  speed: v.number(),
  data: v.pipe(v.array(v.pipe(v.string(), v.regex(/^#[0-9a-f]{6}$/i))), v.minLength(1)),
});

/** Checks an animation from elsewhere against the screen; what is wrong with it is given as a text for the user. */
export function validateLedAnimationImport(value: unknown, { cols, rows }: LedScreen, maxFrames: number) {
  const { success, output: item } = v.safeParse(pastedAnimation, value);
  if (!success) return { error: t('ai_lighting_import_invalid') };
  const [cells, length] = [cols * rows, item.data.length];
  // Whole frames are checked first, so the division below is exact: on 7 by 7 lights, 100 colours
  // leave a remainder of 2, while 196 give 4 frames.
  if (length % cells) return { error: t('led_import_data_length_mismatch', [length, rows, cols, cells]) };
  if (length / cells > maxFrames) return { error: joinTexts(t('led_text30'), maxFrames) };
  return { item };
}

/** Takes animations that an AI chat wrote and the user pasted. */
export function useLedImport(
  screen: LedScreen,
  deviceInfo: () => Partial<DeviceInfo>,
  add: (item: Omit<LedAnimation, 'ledId'>) => Promise<void>,
) {
  const showImportModal = ref(false);
  const importCode = ref('');
  const importing = ref(false);
  const frameLimit = () => ledFrameLimitOf(deviceInfo());

  async function handleImportLedAnimation(code: string) {
    importing.value = true;
    try {
      // Text that isn't JSON throws here and ends in the catch below; a wrong shape or length
      // comes back as an error text.
      const { error, item } = validateLedAnimationImport(JSON.parse(code), screen, frameLimit());
      if (item) {
        // The dialog closes and the code is cleared only after the adding has succeeded; if it
        // fails, the user keeps the text.
        await add(item);
        $message.success(t('ai_lighting_import_success'));
        showImportModal.value = false;
        importCode.value = '';
      } else $message.error(error);
    } catch (error) {
      console.warn("The pasted animation can't be imported", error);
      $message.error(t('ai_lighting_import_failed'));
    } finally {
      importing.value = false;
    }
  }

  return {
    showImportModal,
    importCode,
    importing,
    importGuideUrl: getAssetUrl('markdown/AI_LED_GUIDE.md'),
    importPromptText: computed(() => t('ai_led_prompt', [screen.rows, screen.cols, frameLimit()])),
    handleImportLedAnimation,
  };
}
