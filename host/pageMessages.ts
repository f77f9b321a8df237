/*
 * Takes the page's language and theme over IPC. A message takes effect only if it comes from the
 * trusted frame and its payload has the expected form; otherwise it is dropped without an answer.
 */
import type { Host } from './platform.ts';
import { setHostMessages } from './messages.ts';

/**
 * Also the check of the payload: a mode that isn't a key here yields undefined and leaves the
 * theme alone.
 */
const themeSources = new Map<unknown, 'system' | 'dark' | 'light'>([
  ['auto', 'system'],
  ['dark', 'dark'],
  ['light', 'light'],
]);

export function acceptLocale({ platform, trust }: Host) {
  platform.ipcMain.on('i18n:set-locale', (event, language: unknown, catalogue: unknown) => {
    if (!trust.isTrustedFrame(event.senderFrame)) return;
    if (typeof language !== 'string' || typeof catalogue !== 'object' || catalogue === null) return;
    setHostMessages(catalogue as Record<string, unknown>);
  });
}

export function acceptTheme({ platform, trust }: Host) {
  platform.ipcMain.on('theme:set', (event, mode: unknown) => {
    if (!trust.isTrustedFrame(event.senderFrame)) return;
    const source = themeSources.get(mode);
    if (source) platform.nativeTheme.themeSource = source;
  });
}
