import { spawn } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import type { Readable, Writable } from 'node:stream';

/** How long a browser may take to end by itself. */
const PATIENCE = 5000;

export interface AppWindow {
  /** Restores the window and brings it to the front. */
  show(): Promise<void>;
  close(): void;
  /** Settles when the browser has ended: with nothing after a normal end, else with what went wrong. */
  ended: Promise<string | undefined>;
}

interface Target {
  targetId: string;
  type: string;
}
interface Answer {
  id?: number;
  method?: string;
  result?: unknown;
  error?: { message: string };
}

/** The browser's control channel: JSON messages, each ended by a zero byte, over two inherited pipes. */
function openControl(input: Writable, output: Readable, onEvent: (name: string) => void) {
  const waiting = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>();
  let lastId = 0;
  let rest = '';
  output.setEncoding('utf8');
  output.on('data', (text: string) => {
    const messages = (rest + text).split('\0');
    rest = messages.pop() ?? '';
    for (const message of messages) {
      const { id, method, result, error } = JSON.parse(message) as Answer;
      if (method) onEvent(method);
      const call = waiting.get(id ?? 0);
      waiting.delete(id ?? 0);
      if (error) call?.reject(new Error(error.message));
      else call?.resolve(result);
    }
  });
  // The end of the browser breaks both pipes; `ended` reports it.
  input.on('error', () => {});
  output.on('error', () => {});
  return <Result>(method: string, params = {}) =>
    new Promise<Result>((resolve, reject) => {
      lastId += 1;
      waiting.set(lastId, { resolve: resolve as (result: unknown) => void, reject });
      input.write(`${JSON.stringify({ id: lastId, method, params })}\0`);
    });
}

/** Opens the address as a window without browser controls, under a profile of its own. */
export function openAppWindow(browser: string, address: string, profile: string): AppWindow {
  mkdirSync(profile, { recursive: true });
  // The terminal's signals would end the browser with its profile locked; the end of its pipes closes it well.
  // On Windows no signal reaches it, and there a detached browser could outlive the program.
  const detached = process.platform !== 'win32';
  const child = spawn(
    browser,
    [
      `--app=${address}`,
      `--user-data-dir=${profile}`,
      '--window-size=1920,1080',
      '--remote-debugging-pipe',
      '--no-first-run',
      '--no-default-browser-check',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      // The page's timers keep their pace while the window is hidden.
      '--disable-background-timer-throttling',
      '--disable-backgrounding-occluded-windows',
      '--disable-renderer-backgrounding',
      // The sandbox can't be set up by root, and Chromium refuses to start without this.
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ],
    { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'], detached },
  );
  let lastWords = '';
  child.stderr?.setEncoding('utf8').on('data', (text: string) => {
    lastWords = (lastWords + text).slice(-2000);
  });

  const ended = new Promise<string | undefined>((resolve) => {
    child.once('error', (error) => resolve(error.message));
    child.once('exit', (code, signal) =>
      resolve(
        code === 0 || child.killed
          ? undefined
          : `${browser} ended with ${signal ?? `code ${code}`}. ${lastWords.trim().split('\n').at(-1)}`,
      ),
    );
  });

  const call = openControl(child.stdio[3] as Writable, child.stdio[4] as Readable, (event) => {
    if (event === 'Target.targetDestroyed') endWithoutPages().catch(report);
  });
  const report = (error: unknown) => console.error('The browser refused a command:', error);
  const pages = async () => {
    const { targetInfos } = await call<{ targetInfos: Target[] }>('Target.getTargets');
    return targetInfos.filter(({ type }) => type === 'page');
  };
  // On macOS a browser outlives its last window.
  const endWithoutPages = async () => {
    if ((await pages()).length === 0) await call('Browser.close');
  };
  call('Target.setDiscoverTargets', { discover: true }).catch(report);

  return {
    ended,
    close() {
      // A signal would leave the profile locked; it is for a browser that hangs.
      call('Browser.close').catch(report);
      setTimeout(() => {
        // What the browser has started, such as a message box, goes with it.
        if (child.kill('SIGKILL') && detached) process.kill(-child.pid!, 'SIGKILL');
      }, PATIENCE).unref();
    },
    async show() {
      const [page] = await pages();
      if (!page) return;
      const { targetId } = page;
      const { windowId, bounds } = await call<{ windowId: number; bounds: { windowState: string } }>(
        'Browser.getWindowForTarget',
        { targetId },
      );
      if (bounds.windowState === 'minimized') {
        await call('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
      }
      await call('Target.activateTarget', { targetId });
    },
  };
}
