import { homedir } from 'node:os';
import { join } from 'node:path';
import { openAppWindow, type AppWindow } from './appWindow.ts';
import { findBrowser } from './findBrowser.ts';
import { servePage, showRunning, type PageServer } from './pageServer.ts';

interface BrowserHostOptions {
  /** Folder of the built page. */
  folder: string;
  /** Always the same: device grants and stored settings belong to the page's address. */
  port: number;
  /** Name of the browser profile. */
  profile: string;
  /** What the page is told in its address, such as `?devices=mouse`. */
  query?: string;
}

function userDataFolder(env = process.env) {
  if (process.platform === 'win32') return env.LOCALAPPDATA ?? join(homedir(), 'AppData', 'Local');
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return env.XDG_DATA_HOME || join(homedir(), '.local', 'share');
}

function whatIsMissing(browser: string | undefined, env = process.env) {
  if (!browser) {
    return env.CONFIGURATOR_BROWSER
      ? `CONFIGURATOR_BROWSER names no program: ${env.CONFIGURATOR_BROWSER}`
      : 'No Chromium, Chrome or Edge was found (CONFIGURATOR_BROWSER can name one).';
  }
  const needsDisplay = process.platform !== 'win32' && process.platform !== 'darwin';
  if (needsDisplay && !env.DISPLAY && !env.WAYLAND_DISPLAY) return 'There is no screen to open a window on.';
  return undefined;
}

/** Shows the page in an installed browser, for machines without the desktop runtime. */
export async function runBrowserHost({ folder, port, profile, query = '' }: BrowserHostOptions) {
  let window: AppWindow | undefined;
  let server: PageServer;
  try {
    server = await servePage(folder, port, () => {
      window?.show().catch((error: unknown) => console.error('The window did not come up:', error));
    });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    if (await showRunning(port)) return console.log('The program is running already; its window comes up.');
    throw new Error(`Port ${port} is taken by another program; CONFIGURATOR_PORT can name a free one.`, {
      cause: error,
    });
  }

  const stop = () => {
    window?.close();
    server.close();
  };
  // Not once: a closing terminal tells it twice, and the second signal would end the wait for the browser.
  process.on('SIGINT', stop).on('SIGTERM', stop).on('SIGHUP', stop);

  const address = server.address + query;
  const browser = findBrowser();
  let trouble = whatIsMissing(browser);
  if (browser && !trouble) {
    window = openAppWindow(browser, address, join(userDataFolder(), 'keyboard-configurator', profile));
    trouble = await window.ended;
    window = undefined;
    if (!trouble) return server.close();
  }
  console.log(`${trouble}\nOpen ${address} in Chromium, Chrome or Edge. Ctrl+C ends the program.`);
}
