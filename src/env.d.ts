/// <reference types="vite/client" />
import type { DialogApi, LoadingBarApi, MessageApi, NotificationApi } from 'naive-ui';

interface HostBridge {
  setLocale(language: string, catalogue: Record<string, string>): void;
  setTheme(mode: string): void;
}

/**
 * The import makes this file a module, so globals have to be declared in here to be visible
 * elsewhere.
 */
declare global {
  /** Present only inside the desktop host. */
  var hostBridge: HostBridge | undefined;
  // Typed as present throughout, so the compiler doesn't warn of a use before they are assigned.
  var $message: MessageApi;
  var $dialog: DialogApi;
  var $notification: NotificationApi;
  var $loadingBar: LoadingBarApi;

  // Merges with Vite's own interface. Each value is optional, so code must cope with undefined
  // where a build leaves it unset.
  interface ImportMetaEnv {
    readonly VITE_LAYOUT?: string;
    readonly VITE_API_URL?: string;
    readonly VITE_SHARED_FILE_URLS?: string;
    readonly VITE_QR_LOGIN_URL?: string;
    readonly VITE_QR_RETURN_URL?: string;
    readonly VITE_CATALOGUE_URL?: string;
    readonly VITE_PICTURE_URL?: string;
    readonly VITE_INSTALLER_URL?: string;
    readonly VITE_INSTALLER_SHA256?: string;
    readonly VITE_WEATHER_URL?: string;
    readonly VITE_WEATHER_API_KEY?: string;
    readonly VITE_AI_CHATS?: string;
    readonly VITE_LOCATION_URLS?: string;
  }
}
