/*
 * Starts the desktop program: startHost names the app, keeps it to one instance and gathers the
 * page's address, its trust rules and the folders into one Host object, which each step of
 * startOrder receives once the platform is ready. That object is shared and changes later: opening
 * the window fills in mainWindow, and quitting sets isQuitting, which the window's close handler
 * reads.
 */
import { join } from 'node:path';
import { build } from '@/config/build';
import { startLocalService } from './companion.ts';
import { acceptLocale, acceptTheme } from './pageMessages.ts';
import { setupPermissions } from './permissions.ts';
import type { Host, Platform } from './platform.ts';
import { showMainWindow } from './showMainWindow.ts';
import { packagedPage, registerPageScheme, servePackagedPage } from './startPage.ts';
import { trustIn } from './trust.ts';
import { createMainWindow } from './window.ts';

/** What happens once the platform is ready, in this order. */
const startOrder: ((host: Host) => void | Promise<void>)[] = [
  servePackagedPage,
  setupPermissions,
  acceptLocale,
  acceptTheme,
  (host) => startLocalService(join(host.resources, 'Music')),
  createMainWindow,
];

interface Surroundings {
  /** Address of the development server that the page comes from; empty for the packaged page. */
  devServerUrl?: string;
  /** Folder of the files that are installed beside the program. */
  resources: string;
}

export async function startHost(platform: Platform, { devServerUrl, resources }: Surroundings) {
  const { app } = platform;
  app.setName(build.appName);
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit();
  });
  // A second start ends here; the running program gets 'second-instance' instead and shows its
  // window.
  if (!app.requestSingleInstanceLock()) return app.quit();

  const startPage = devServerUrl || packagedPage;
  const host: Host = {
    platform,
    trust: trustIn(startPage),
    startPage,
    developing: Boolean(devServerUrl),
    root: app.getAppPath(),
    resources: devServerUrl ? join(app.getAppPath(), 'host') : resources,
    isQuitting: false,
  };
  app.on('second-instance', () => showMainWindow(host));
  app.on('before-quit', () => {
    host.isQuitting = true;
  });
  registerPageScheme(platform);

  await app.whenReady();
  // Awaited one by one, so the page's scheme, permissions and message listeners are in place
  // before createMainWindow loads the page.
  for (const step of startOrder) await step(host);
  // Registered after the first window has been opened, so an early activation can't open another
  // beside it.
  app.on('activate', () => {
    if (host.mainWindow) showMainWindow(host);
    else void createMainWindow(host);
  });
}
