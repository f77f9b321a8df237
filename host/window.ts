import type { BrowserWindow } from 'electron';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { build } from '@/config/build';
import { openExternalIfHttp } from './externalLinks.ts';
import { translateMain } from './messages.ts';
import type { Host, Platform } from './platform.ts';
import { showMainWindow } from './showMainWindow.ts';
import { createTray } from './tray.ts';

/** The first icon file that the edition brings, if any. */
export function findAppIcon({ developing, root }: Host) {
  const assets = join(root, developing ? 'public' : join('dist', 'page'), 'assets');
  return ['icon.png', 'logo.png']
    .map((name) => join(assets, build.supplier, 'logo', name))
    .find((file) => existsSync(file));
}

/** The page holds unsaved work: asks whether it may go all the same. */
function mayUnload(host: Host, window: BrowserWindow) {
  // It may have gone to the tray with its work.
  showMainWindow(host);
  const answers = ['confirm', 'cancel'].map((key) => translateMain(key));
  const answer = host.platform.dialog.showMessageBoxSync(window, {
    type: 'warning',
    title: translateMain('update_title'),
    message: translateMain('leave_unsaved'),
    buttons: answers,
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  });
  return answer === 0;
}

/** Wanted sizes, cut to the screens: the window opens on the main one and can be moved to any. */
function sizesOn(screen: Platform['screen']) {
  const main = screen.getPrimaryDisplay().workAreaSize;
  const all = screen.getAllDisplays().map(({ workAreaSize }) => workAreaSize);
  return {
    width: Math.min(1920, main.width),
    height: Math.min(1080, main.height),
    minWidth: Math.min(1280, ...all.map(({ width }) => width)),
    minHeight: Math.min(1024, ...all.map(({ height }) => height)),
  };
}

/** Opens the main window; ends when its page has loaded. */
export async function createMainWindow(host: Host) {
  const { platform, trust } = host;
  const icon = findAppIcon(host);
  createTray(host, icon);

  const window = new platform.BrowserWindow({
    ...sizesOn(platform.screen),
    show: false,
    autoHideMenuBar: true,
    icon,
    webPreferences: {
      preload: join(host.root, 'dist', 'host', 'preload.cjs'),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      // The one that shows manuals.
      plugins: true,
      backgroundThrottling: false,
    },
  });
  const contents = window.webContents;

  contents.setWindowOpenHandler(({ url }) => {
    openExternalIfHttp(platform, url);
    return { action: 'deny' };
  });
  contents.on('will-navigate', (event) => {
    if (trust.isStartPage(event.url)) return;
    event.preventDefault();
    openExternalIfHttp(platform, event.url);
  });

  contents.on('will-prevent-unload', (event) => {
    if (mayUnload(host, window)) event.preventDefault();
    else host.isQuitting = false;
  });

  host.mainWindow = window;
  let wasShown = false;
  function showOnce() {
    if (wasShown || window.isDestroyed()) return;
    wasShown = true;
    window.show();
  }
  window.once('ready-to-show', showOnce);
  window.on('close', (event) => {
    if (host.isQuitting || !host.tray) return;
    event.preventDefault();
    window.hide();
  });
  // Windows ends a session without the before-quit notice.
  window.on('session-end', () => {
    host.isQuitting = true;
  });
  window.on('closed', () => {
    if (host.mainWindow === window) host.mainWindow = undefined;
  });

  if (host.developing) contents.openDevTools({ mode: 'detach' });
  try {
    await window.loadURL(host.startPage);
  } catch (error) {
    // A page that reloads itself while it loads ends up here too, and is all right.
    console.error('The page did not load at the first attempt:', error);
  }
  // On Wayland a hidden window may never become ready to show.
  showOnce();
}
