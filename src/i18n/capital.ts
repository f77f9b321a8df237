import type { TextKey } from '@/locales/textKey';

/** Texts that follow a value or another text in the middle of a sentence. */
const goingOn = new Set<string>([
  'ai_lighting_import_copy_prompt',
  'ai_lighting_import_guide_link',
  'ai_lighting_import_send_ai',
  'ai_lighting_import_tell_ai',
  'gif_text14',
  'login_input4',
  'macro_repeat_select4',
  'mouse_fire_unit_count',
  'screen_text3',
  'screen_text12',
  'show_time',
] satisfies TextKey[]);

/**
 * A small letter at the start, but not that of a name or an address ("macOS", "you@example"), nor one in a script
 * that has no capitals, where it belongs to a foreign word.
 */
const SMALL_START = /^\s*\p{Ll}(?!\S*[\p{Lu}@])(?!.*\p{Lo})/su;

/** A text that stands alone begins with a capital, however its catalogue writes it. */
export const withCapital = (text: string, key: string, locale: string) =>
  goingOn.has(key) ? text : text.replace(SMALL_START, (start) => start.toLocaleUpperCase(locale));
