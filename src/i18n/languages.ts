/*
 * Maps each language key to a name, a browser tag and, for some, a loader of the interface kit's
 * texts. The key type, the guard, the picker's options and the rows searched by the detection are
 * all derived from that one table, so a new row reaches them without further changes. Row order
 * counts twice: in the picker, and where several rows fit a system tag equally well. Importing the
 * table loads none of the kit's language packs, as their imports sit inside functions.
 */
import type { NDateLocale, NLocale } from 'naive-ui';

/** The interface kit's own texts and dates in one language; loaded when the language is first used. */
type ToolkitLoader = () => Promise<[{ default: NLocale }, { default: NDateLocale }]>;

interface Language {
  /** Its name in the language itself. */
  label: string;
  /** Tag used to match the system's language and for the document. */
  browser: string;
  /**
   * Yields the texts first and the dates second; each call asks for both packs at once and fails
   * if either can't be loaded.
   */
  toolkit?: ToolkitLoader;
}

/**
 * Shared by the `pt` and `pt-BR` rows, so both get the kit's Brazilian texts and dates.
 */
const portuguese: ToolkitLoader = () =>
  Promise.all([import('naive-ui/es/locales/common/ptBR'), import('naive-ui/es/locales/date/ptBR')]);

/** In the order of the picker; the first row that fits is the system's. Without `toolkit`, the kit speaks English. */
export const languageTable = {
  zh: {
    label: '简体中文',
    browser: 'zh-CN',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/zhCN'), import('naive-ui/es/locales/date/zhCN')]),
  },
  'zh-TW': {
    label: '繁體中文',
    browser: 'zh-TW',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/zhTW'), import('naive-ui/es/locales/date/zhTW')]),
  },
  ja: {
    label: '日本語',
    browser: 'ja-JP',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/jaJP'), import('naive-ui/es/locales/date/jaJP')]),
  },
  ko: {
    label: '한국어',
    browser: 'ko-KR',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/koKR'), import('naive-ui/es/locales/date/koKR')]),
  },
  en: { label: 'English', browser: 'en-US' },
  es: {
    label: 'Español',
    browser: 'es-ES',
    // The kit's pack is the one for `esAR`, although the browser tag is `es-ES`; the two needn't
    // name the same region.
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/esAR'), import('naive-ui/es/locales/date/esAR')]),
  },
  fr: {
    label: 'Français',
    browser: 'fr-FR',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/frFR'), import('naive-ui/es/locales/date/frFR')]),
  },
  pt: { label: 'Português', browser: 'pt-PT', toolkit: portuguese },
  it: {
    label: 'Italiano',
    browser: 'it-IT',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/itIT'), import('naive-ui/es/locales/date/itIT')]),
  },
  de: {
    label: 'Deutsch',
    browser: 'de-DE',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/deDE'), import('naive-ui/es/locales/date/deDE')]),
  },
  ru: {
    label: 'Русский',
    browser: 'ru-RU',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/ruRU'), import('naive-ui/es/locales/date/ruRU')]),
  },
  uk: {
    label: 'Українська',
    browser: 'uk-UA',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/ukUA'), import('naive-ui/es/locales/date/ukUA')]),
  },
  ar: {
    label: 'العربية',
    browser: 'ar-SA',
    // As with Spanish, the regions differ: the pack is `arDZ`, the tag `ar-SA`.
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/arDZ'), import('naive-ui/es/locales/date/arDZ')]),
  },
  vi: {
    label: 'Tiếng Việt',
    browser: 'vi-VN',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/viVN'), import('naive-ui/es/locales/date/viVN')]),
  },
  id: {
    label: 'Bahasa Indonesia',
    browser: 'id-ID',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/idID'), import('naive-ui/es/locales/date/idID')]),
  },
  th: {
    label: 'ไทย',
    browser: 'th-TH',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/thTH'), import('naive-ui/es/locales/date/thTH')]),
  },
  'pt-BR': { label: 'Português (BR)', browser: 'pt-BR', toolkit: portuguese },
  pl: {
    label: 'Polski',
    browser: 'pl-PL',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/plPL'), import('naive-ui/es/locales/date/plPL')]),
  },
  hu: { label: 'Magyar', browser: 'hu-HU' },
  tr: {
    label: 'Türkçe',
    browser: 'tr-TR',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/trTR'), import('naive-ui/es/locales/date/trTR')]),
  },
  sr: { label: 'Српски', browser: 'sr-RS' },
  hr: { label: 'Hrvatski', browser: 'hr-HR' },
  sl: { label: 'Slovenščina', browser: 'sl-SI' },
  mk: { label: 'Македонски', browser: 'mk-MK' },
  sq: { label: 'Shqip', browser: 'sq-AL' },
  ro: { label: 'Română', browser: 'ro-RO' },
  cs: {
    label: 'Čeština',
    browser: 'cs-CZ',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/csCZ'), import('naive-ui/es/locales/date/csCZ')]),
  },
} satisfies Record<string, Language>;

/**
 * The exact keys survive because the table is checked with `satisfies`; annotated as a
 * Record<string, Language>, it would make this type a plain string.
 */
export type LanguageKey = keyof typeof languageTable;

/**
 * Looks at own keys only, so an inherited name such as "toString" is refused, which `in` would
 * accept. Letter case counts: "zh-TW" is a key, "zh-tw" is not.
 */
export const isLanguageKey = (key: string): key is LanguageKey => Object.hasOwn(languageTable, key);

/**
 * The wider return type lets callers read `toolkit` on any row, also on those that leave it out,
 * such as `en`.
 */
export const getLanguage = (key: LanguageKey): Language => languageTable[key];

/**
 * Object.entries keeps the order in which these keys are written, but types them as plain strings,
 * hence the cast.
 */
const rows = Object.entries(languageTable) as [LanguageKey, Language][];

/**
 * Drops tag and loader; the value is the table's key, such as "pt-BR", not the browser tag.
 */
export const languageOptions = rows.map(([value, { label }]) => ({ value, label }));

/** The language of the system as the page sees it: exact tag, then any letter case, then its first part. */
export function detectBrowserLanguage(tag = navigator.language): LanguageKey | undefined {
  // An empty or missing tag is compared with nothing; the caller picks the fallback, as
  // `defaultLocale` does with "en".
  if (!tag) return undefined;
  // "pt-BR" and "PT" both give "pt"; a tag without a hyphen is its own first part.
  const firstPart = (text: string) => text.split('-')[0]?.toLowerCase();
  // Strictest rule first; the order of this list decides which kind of match wins.
  const matches: ((browser: string) => boolean)[] = [
    (browser) => browser === tag,
    (browser) => browser.toLowerCase() === tag.toLowerCase(),
    (browser) => firstPart(browser) === firstPart(tag),
  ];
  // Every row is tried with one rule before the next, looser rule begins. With the loops swapped,
  // "pt-BR" would stop at the earlier `pt` row, whose first part fits, and never reach its own.
  for (const match of matches) {
    // Among equals the upper row wins: "zh-HK" fits no whole tag, and by its first part it gets
    // `zh`, which stands above `zh-TW`.
    const row = rows.find(([, { browser }]) => match(browser));
    if (row) return row[0];
  }
  // Reached by a tag such as "nl-NL", whose first part no row shares.
  return undefined;
}
