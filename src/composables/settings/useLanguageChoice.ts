import { build } from '@/config/build';
import { shownLocale } from '@/i18n';
import { languageOptions, type LanguageKey } from '@/i18n/languages';
import { useAppStore } from './appStore';

const selectable = build.selectableLanguages.split(',');

export function useLanguageChoice() {
  const app = useAppStore();
  return {
    currentLanguage: shownLocale,
    filterLanguageOptions: languageOptions.filter(({ value }) => selectable.includes(value)),
    /** A first start may take the system's language, which this edition doesn't offer to choose. */
    languageOptionOf: (key: string | number) => languageOptions.find(({ value }) => value === key)!,
    handleChangeLanguage: (key: LanguageKey) => app.setLocale(key),
  };
}
