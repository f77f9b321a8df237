import type { LayoutName } from './layoutNames';

/** What one edition of the program fixes at build time. Addresses left empty are never requested. */
const env = import.meta.env;

export const build = {
  appName: 'KAVRI 8K keyboard',
  supplier: 'kavri',
  /** `vite.config.ts` has checked it. */
  layout: (env.VITE_LAYOUT || 'classic') as LayoutName,
  selectableLanguages: 'en,tr',
  /** Maker's web API: firmware queries, accounts, community. */
  apiUrl: env.VITE_API_URL ?? '',
  /** Where the files live that players share; the web API's own server when empty. */
  sharedFileUrls: (env.VITE_SHARED_FILE_URLS ?? '').split(',').filter(Boolean),
  /** Page that shows the code of the sign-in by phone. */
  qrLoginUrl: env.VITE_QR_LOGIN_URL ?? '',
  /** Page to which the code leads, if it isn't on the web API's server. */
  qrReturnUrl: env.VITE_QR_RETURN_URL ?? '',
  /** Server copies of the message catalogues. */
  catalogueUrl: env.VITE_CATALOGUE_URL ?? '',
  /** Logos and colour-variant pictures. */
  pictureUrl: env.VITE_PICTURE_URL ?? '',
  /** Installer of the local companion service, and its SHA-256 in hexadecimal. */
  installerUrl: env.VITE_INSTALLER_URL ?? '',
  installerSha256: env.VITE_INSTALLER_SHA256 ?? '',
  /** Whether players may import animations of dot-matrix screens that an AI chat wrote. */
  hasLedImport: false,
  /** AI chats that the import names: "name=address", separated by commas. */
  aiChats: (env.VITE_AI_CHATS ?? '')
    .split(',')
    .filter(Boolean)
    .map((chat) => chat.split(/=(.*)/).slice(0, 2) as [name: string, address: string]),
  companionUrl: 'http://127.0.0.1:9191',
  weatherUrl: env.VITE_WEATHER_URL ?? '',
  weatherApiKey: env.VITE_WEATHER_API_KEY ?? '',
  /** Complete addresses of IP-location services, asked in this order. */
  locationUrls: (env.VITE_LOCATION_URLS ?? '').split(',').filter(Boolean),
};
