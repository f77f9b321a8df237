import { createI18n } from 'vue-i18n';
import { watch, type App } from 'vue';
import { build } from '@/config/build';
import type { TextKey } from '@/locales/textKey';
import { usePersistedRef } from '@/store/persisted';
import { detectBrowserLanguage, getLanguage, isLanguageKey, type LanguageKey } from './languages';

type Catalogue = Record<string, string>;

/** Start-up waits for the server's copy of a catalogue no longer than this. */
const SERVER_TIMEOUT = 5000;

const localCatalogues = import.meta.glob<Catalogue>('../locales/*.json', { import: 'default' });

export const defaultLocale: LanguageKey = detectBrowserLanguage() ?? 'en';

/** The chosen language; a stored key that no language has counts as English. */
export const storedLocale = usePersistedRef<string>('locale', defaultLocale);
if (!isLanguageKey(storedLocale.value)) storedLocale.value = 'en';

export const i18nInstance = createI18n({
  legacy: false,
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

export async function loadLocalMessages(key: LanguageKey): Promise<Catalogue | undefined> {
  const load = localCatalogues[`../locales/${key}.json`] ?? localCatalogues['../locales/en.json'];
  try {
    return await load?.();
  } catch (error) {
    console.error(`The catalogue "${key}" can't be loaded`, error);
    return undefined;
  }
}

export const getCatalogueUrl = (fileName: string) => `${build.catalogueUrl.replace(/\/$/, '')}/${fileName}`;

export async function fetchServerMessages(key: LanguageKey): Promise<Catalogue> {
  if (!build.catalogueUrl) return {};
  try {
    const answer = await fetch(getCatalogueUrl(`${getLanguage(key).i18n}.json`), {
      signal: AbortSignal.timeout(SERVER_TIMEOUT),
    });
    if (!answer.ok || !answer.headers.get('content-type')?.includes('application/json')) return {};
    const [v, { serverCatalogue }] = await Promise.all([import('valibot'), import('./serverCatalogue')]);
    return v.parse(serverCatalogue, await answer.json());
  } catch (error) {
    console.warn(`The server's copy of the catalogue "${key}" can't be had; the local one is used`, error);
    return {};
  }
}

/**
 * Makes a language current, loading its catalogue the first time, unless another one was chosen meanwhile.
 * Tells whether the catalogue is there.
 */
export async function loadLocale(key: LanguageKey): Promise<boolean> {
  if (!composer.availableLocales.includes(key)) {
    const [local, server] = await Promise.all([loadLocalMessages(key), fetchServerMessages(key)]);
    if (!local) return false;
    composer.setLocaleMessage(key, { ...local, ...server });
  }
  if (storedLocale.value === key) composer.locale.value = key;
  return true;
}

/** Hands the whole catalogue of a language to the desktop host, which needs it for the tray. */
export function pushLocaleToShell(key: string) {
  globalThis.hostBridge?.setLocale(key, { ...(composer.messages.value[key] as Catalogue | undefined) });
}

export async function installI18n(app: App) {
  const wanted = storedLocale.value as LanguageKey;
  if (!(await loadLocale(wanted)) && wanted !== 'en') {
    storedLocale.value = 'en';
    await loadLocale('en');
  }
  watch(composer.locale, (key) => pushLocaleToShell(key), { immediate: true });
  document.documentElement.lang = getLanguage(storedLocale.value as LanguageKey).browser;
  app.use(i18nInstance);
}
