import type { NDateLocale, NLocale } from 'naive-ui';

/** The interface kit's own texts and dates in one language; loaded when the language is first used. */
type ToolkitLoader = () => Promise<[{ default: NLocale }, { default: NDateLocale }]>;

interface Language {
  /** Name of the server copy, without its ending. */
  i18n: string;
  /** Tag used to match the system's language and for the document. */
  browser: string;
  toolkit?: ToolkitLoader;
}

const portuguese: ToolkitLoader = () =>
  Promise.all([import('naive-ui/es/locales/common/ptBR'), import('naive-ui/es/locales/date/ptBR')]);

/** Rows are matched in this order; a row without `toolkit` uses the kit's English texts. */
export const languageTable = {
  en: { i18n: 'en', browser: 'en-US' },
  zh: {
    i18n: 'zh',
    browser: 'zh-CN',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/zhCN'), import('naive-ui/es/locales/date/zhCN')]),
  },
  'zh-TW': {
    i18n: 'zh-TW',
    browser: 'zh-TW',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/zhTW'), import('naive-ui/es/locales/date/zhTW')]),
  },
  ja: {
    i18n: 'ja',
    browser: 'ja-JP',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/jaJP'), import('naive-ui/es/locales/date/jaJP')]),
  },
  ko: {
    i18n: 'ko',
    browser: 'ko-KR',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/koKR'), import('naive-ui/es/locales/date/koKR')]),
  },
  fr: {
    i18n: 'fr',
    browser: 'fr-FR',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/frFR'), import('naive-ui/es/locales/date/frFR')]),
  },
  es: {
    i18n: 'es',
    browser: 'es-ES',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/esAR'), import('naive-ui/es/locales/date/esAR')]),
  },
  pt: { i18n: 'pt', browser: 'pt-PT', toolkit: portuguese },
  ru: {
    i18n: 'ru',
    browser: 'ru-RU',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/ruRU'), import('naive-ui/es/locales/date/ruRU')]),
  },
  de: {
    i18n: 'de',
    browser: 'de-DE',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/deDE'), import('naive-ui/es/locales/date/deDE')]),
  },
  it: {
    i18n: 'it',
    browser: 'it-IT',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/itIT'), import('naive-ui/es/locales/date/itIT')]),
  },
  ar: {
    i18n: 'ar',
    browser: 'ar-SA',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/arDZ'), import('naive-ui/es/locales/date/arDZ')]),
  },
  vi: {
    i18n: 'vi',
    browser: 'vi-VN',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/viVN'), import('naive-ui/es/locales/date/viVN')]),
  },
  id: {
    i18n: 'id',
    browser: 'id-ID',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/idID'), import('naive-ui/es/locales/date/idID')]),
  },
  th: {
    i18n: 'th',
    browser: 'th-TH',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/thTH'), import('naive-ui/es/locales/date/thTH')]),
  },
  'pt-BR': { i18n: 'pt-BR', browser: 'pt-BR', toolkit: portuguese },
  pl: {
    i18n: 'pl',
    browser: 'pl-PL',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/plPL'), import('naive-ui/es/locales/date/plPL')]),
  },
  hu: { i18n: 'hu', browser: 'hu-HU' },
  tr: {
    i18n: 'tr',
    browser: 'tr-TR',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/trTR'), import('naive-ui/es/locales/date/trTR')]),
  },
  sr: { i18n: 'sr', browser: 'sr-RS' },
  hr: { i18n: 'hr', browser: 'hr-HR' },
  sl: { i18n: 'sl', browser: 'sl-SI' },
  mk: { i18n: 'mk', browser: 'mk-MK' },
  sq: { i18n: 'sq', browser: 'sq-AL' },
  ro: { i18n: 'ro', browser: 'ro-RO' },
  cs: {
    i18n: 'cs',
    browser: 'cs-CZ',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/csCZ'), import('naive-ui/es/locales/date/csCZ')]),
  },
  uk: {
    i18n: 'uk',
    browser: 'uk-UA',
    toolkit: () =>
      Promise.all([import('naive-ui/es/locales/common/ukUA'), import('naive-ui/es/locales/date/ukUA')]),
  },
} satisfies Record<string, Language>;

export type LanguageKey = keyof typeof languageTable;

export const isLanguageKey = (key: string): key is LanguageKey => Object.hasOwn(languageTable, key);

export const getLanguage = (key: LanguageKey): Language => languageTable[key];

/** Every language in the order of the picker, each under its own name. */
export const languageOptions: { value: LanguageKey; label: string }[] = [
  { value: 'zh', label: '简体中文' },
  { value: 'zh-TW', label: '繁體中文' },
  { value: 'ja', label: '日本語' },
  { value: 'ko', label: '한국어' },
  { value: 'en', label: 'English' },
  { value: 'es', label: 'Español' },
  { value: 'fr', label: 'Français' },
  { value: 'pt', label: 'Português' },
  { value: 'it', label: 'Italiano' },
  { value: 'de', label: 'Deutsch' },
  { value: 'ru', label: 'Русский' },
  { value: 'uk', label: 'Українська' },
  { value: 'ar', label: 'العربية' },
  { value: 'vi', label: 'Tiếng Việt' },
  { value: 'id', label: 'Bahasa Indonesia' },
  { value: 'th', label: 'ไทย' },
  { value: 'pt-BR', label: 'Português (BR)' },
  { value: 'pl', label: 'Polski' },
  { value: 'hu', label: 'Magyar' },
  { value: 'tr', label: 'Türkçe' },
  { value: 'sr', label: 'Српски' },
  { value: 'hr', label: 'Hrvatski' },
  { value: 'sl', label: 'Slovenščina' },
  { value: 'mk', label: 'Македонски' },
  { value: 'sq', label: 'Shqip' },
  { value: 'ro', label: 'Română' },
  { value: 'cs', label: 'Čeština' },
];

/** The language of the system as the page sees it: exact tag, then any letter case, then its first part. */
export function detectBrowserLanguage(tag = navigator.language): LanguageKey | undefined {
  if (!tag) return undefined;
  const rows = Object.entries(languageTable) as [LanguageKey, Language][];
  const firstPart = (text: string) => text.split('-')[0]?.toLowerCase();
  const matches: ((browser: string) => boolean)[] = [
    (browser) => browser === tag,
    (browser) => browser.toLowerCase() === tag.toLowerCase(),
    (browser) => firstPart(browser) === firstPart(tag),
  ];
  for (const match of matches) {
    const row = rows.find(([, { browser }]) => match(browser));
    if (row) return row[0];
  }
  return undefined;
}
