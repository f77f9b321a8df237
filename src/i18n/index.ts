import { createI18n, type MessageCompiler, type MessageContext } from 'vue-i18n';
import { computed, watch, type App } from 'vue';
import { build } from '@/config/build';
import type { TextKey } from '@/locales/textKey';
import { usePersistedRef } from '@/store/persisted';
import { withCapital } from './capital';
import { detectBrowserLanguage, getLanguage, isLanguageKey, type LanguageKey } from './languages';

type Catalogue = Record<string, string>;

/** Start-up waits for the server's copy of a catalogue no longer than this. */
const SERVER_TIMEOUT = 5000;

/** The set of texts that every language shares with its server copy, and the program's further ones. */
const localCatalogues = import.meta.glob<Catalogue>('../locales/*.json', { import: 'default' });
const furtherCatalogues = import.meta.glob<Catalogue>('../locales/further/*.json', { import: 'default' });

export const defaultLocale: LanguageKey = detectBrowserLanguage() ?? 'en';

/** The chosen language; a stored key that no language has counts as English. */
export const storedLocale = usePersistedRef<string>('locale', defaultLocale);
if (!isLanguageKey(storedLocale.value)) storedLocale.value = 'en';

/** An Arabic text that begins with a Latin name; by its first letter it would run from left to right. */
const BEGINS_FOREIGN = /^[^\p{L}]*\p{Script=Latin}.*\p{Script=Arabic}/su;
const RIGHT_TO_LEFT_MARK = '\u200F';

/** Gives a text its capital and fills its placeholders; everything else stands as it is written. */
const messageCompiler: MessageCompiler = (message, { key, locale }) => {
  const text = withCapital(String(message), key, locale);
  return ({ list, named }: MessageContext) =>
    (BEGINS_FOREIGN.test(text) ? RIGHT_TO_LEFT_MARK : '') +
    text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
      String((/^\d+$/.test(name) ? list(Number(name)) : named(name)) ?? placeholder),
    );
};

export const i18nInstance = createI18n({
  legacy: false,
  messageCompiler,
  locale: storedLocale.value,
  fallbackLocale: 'en',
  missingWarn: false,
  fallbackWarn: false,
  warnHtmlMessage: false,
  messages: {} as Record<string, Catalogue>,
});

const composer = i18nInstance.global;

/** The text of a catalogue key in the current language. */
export const t = (key: TextKey, parameters?: Record<string, unknown> | unknown[]): string =>
  parameters ? composer.t(key, parameters as Record<string, unknown>) : composer.t(key);

/** A language without a catalogue of its own, or whose catalogue can't be loaded, has no texts here. */
export async function loadLocalMessages(key: LanguageKey): Promise<Catalogue | undefined> {
  try {
    const [texts, further] = await Promise.all([
      localCatalogues[`../locales/${key}.json`]?.(),
      furtherCatalogues[`../locales/further/${key}.json`]?.(),
    ]);
    return texts && { ...texts, ...further };
  } catch (error) {
    console.error(`The catalogue "${key}" can't be loaded`, error);
    return undefined;
  }
}

export const getCatalogueUrl = (fileName: string) => `${build.catalogueUrl.replace(/\/$/, '')}/${fileName}`;

export async function fetchServerMessages(key: LanguageKey): Promise<Catalogue> {
  if (!build.catalogueUrl) return {};
  try {
    const answer = await fetch(getCatalogueUrl(`${key}.json`), {
      signal: AbortSignal.timeout(SERVER_TIMEOUT),
    });
    if (!answer.ok || !answer.headers.get('content-type')?.includes('application/json')) return {};
    const { readServerCatalogue } = await import('./serverCatalogue');
    return readServerCatalogue(await answer.json());
  } catch (error) {
    console.warn(`The server's copy of the catalogue "${key}" can't be had; the local one is used`, error);
    return {};
  }
}

async function loadMessages(key: LanguageKey): Promise<boolean> {
  if (composer.availableLocales.includes(key)) return true;
  const [local, server] = await Promise.all([loadLocalMessages(key), fetchServerMessages(key)]);
  if (!local && Object.keys(server).length === 0) return false;
  composer.setLocaleMessage(key, { ...local, ...server });
  // English stands in for what the server's copy alone doesn't have.
  if (!local && key !== 'en') await loadMessages('en');
  return true;
}

/** The language that is on show: the chosen one, or English where that has no texts. */
export const shownLocale = computed(() => composer.locale.value as LanguageKey);

/** Shows a language, loading its texts the first time, unless another one was chosen meanwhile. */
export async function loadLocale(key: LanguageKey) {
  const shown = (await loadMessages(key)) ? key : 'en';
  if (shown !== key) await loadMessages(shown);
  if (storedLocale.value === key) composer.locale.value = shown;
}

/** Hands the whole catalogue of a language to the desktop host, which needs it for the tray. */
export function pushLocaleToShell(key: string) {
  globalThis.hostBridge?.setLocale(key, { ...(composer.messages.value[key] as Catalogue | undefined) });
}

export async function installI18n(app: App) {
  await loadLocale(storedLocale.value as LanguageKey);
  watch(
    shownLocale,
    (key) => {
      pushLocaleToShell(key);
      document.documentElement.lang = getLanguage(key).browser;
    },
    { immediate: true },
  );
  app.use(i18nInstance);
}
