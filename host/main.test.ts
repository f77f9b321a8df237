/*
 * Runs startHost against a recording double of the desktop platform, so that the start, the
 * window, the tray and the permission rules can be checked without a real desktop. The double
 * writes calls into one ordered list and keeps the handlers that the host registers. A test starts
 * the host, then plays the part of the system or the page: it emits events or calls a kept
 * handler, and reads the answer or the list. The host's messages live outside the double, so they
 * are reset before each test.
 */
import { EventEmitter } from 'node:events';
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { startHost } from './main.ts';
import { setHostMessages } from './messages.ts';
import type { Platform } from './platform.ts';

const page = 'configurator://app/index.html';
/**
 * The address carries a route after the hash, so the host has to recognise its page whatever the
 * fragment is.
 */
const mainFrame = {
  url: `${page}#/lighting`,
  origin: 'configurator://app',
  parent: null,
  isDestroyed: () => false,
};
/**
 * Each entry departs from the main frame in as little as possible, so that a single dropped check
 * lets one of them through. The sandboxed page, for one, has the right address and only a wrong
 * origin.
 */
const foreignFrames = {
  'a frame inside the page': { ...mainFrame, parent: mainFrame },
  'another page of the program': { ...mainFrame, url: 'configurator://app/help.html' },
  'a local file': { ...mainFrame, url: 'file:///tmp/index.html', origin: 'file://' },
  'a sandboxed page': { ...mainFrame, origin: 'null' },
  'a destroyed frame': { ...mainFrame, isDestroyed: () => true },
  'no frame': null,
};

interface MenuEntry {
  label?: string;
  click?(): void;
}

/** Stands in for the desktop platform and notes what the host does with it. */
function recordingPlatform({
  root = '/nowhere',
  isFirst = true,
  screens = [{ width: 2560, height: 1400 }],
  whileLoading = (_window: EventEmitter) => {},
} = {}) {
  // One list for the app, the windows and the rest, so that the order of calls between them can be
  // compared.
  const calls: string[] = [];
  // Only text arguments are noted: loading an address gives "load" and the address, while a call
  // without text leaves the bare name.
  const note =
    (name: string) =>
    (...args: unknown[]) =>
      void calls.push([name, ...args.filter((arg) => typeof arg === 'string')].join(' '));
  const handlers: Record<string, (...args: never[]) => unknown> = {};
  // Notes the registration and keeps the handler under the same name, for a test to call it later
  // as the platform would.
  const keep = (name: string) => (handler: (...args: never[]) => unknown) => {
    calls.push(name);
    handlers[name] = handler;
  };

  class Window extends EventEmitter {
    webContents = Object.assign(new EventEmitter(), {
      setWindowOpenHandler: keep('window open'),
      openDevTools: note('developer tools'),
    });
    constructor(readonly options: Record<string, unknown>) {
      super();
      calls.push('window');
      windows.push(this);
    }
    /**
     * The steps of a test run before the load settles, and an error thrown by one of them rejects
     * the load.
     */
    async loadURL(address: string) {
      note('load')(address);
      whileLoading(this);
    }
    /**
     * An instance field, so that a test can replace it on one window to play a destroyed one.
     */
    isDestroyed = () => false;
    isMinimized = () => true;
    restore = note('restore');
    show = note('show');
    hide = note('hide');
    focus = note('focus');
  }
  class Tray extends EventEmitter {
    setToolTip = note('tool tip');
    setContextMenu = (entries: MenuEntry[]) => {
      platform.menu = entries;
    };
  }
  // The window's constructor fills this list. The class stands above it, but no window is made
  // before the list exists.
  const windows: Window[] = [];
  const app = Object.assign(new EventEmitter(), {
    setName: note('name'),
    requestSingleInstanceLock: () => isFirst,
    getAppPath: () => root,
    whenReady: async () => note('ready')(),
    quit: note('quit'),
  });
  const defaultSession = Object.assign(new EventEmitter(), {
    setPermissionCheckHandler: keep('check'),
    setPermissionRequestHandler: keep('request'),
    setDevicePermissionHandler: keep('device'),
    setDisplayMediaRequestHandler: keep('display'),
  });
  const platform = {
    /** The button that the user presses in a question. */
    answer: 'cancel',
    calls,
    handlers,
    windows,
    app,
    defaultSession,
    ipcMain: new EventEmitter(),
    nativeTheme: { themeSource: 'system' },
    menu: [] as MenuEntry[],
    // The cast is needed because only the parts of the platform that these tests touch are here.
    pieces: () =>
      ({
        app,
        BrowserWindow: Window,
        dialog: {
          // Gives the place of the chosen button, as the real dialog does. The tests name buttons
          // by message key, which works because the messages are emptied and a key then stands for
          // its own text.
          showMessageBoxSync(_: unknown, { message, buttons }: { message: string; buttons: string[] }) {
            calls.push(`ask ${message}`);
            return buttons.indexOf(platform.answer);
          },
        },
        ipcMain: platform.ipcMain,
        Menu: { buildFromTemplate: (entries: MenuEntry[]) => entries },
        nativeImage: { createFromPath: (path: string) => ({ path, resize: () => path }) },
        nativeTheme: platform.nativeTheme,
        protocol: {
          registerSchemesAsPrivileged: note('scheme'),
          handle: (_scheme: string, handler: () => unknown) => keep('serve')(handler),
        },
        screen: {
          // The primary screen is the first of the list; the others count only where all displays
          // are asked for.
          getPrimaryDisplay: () => ({ workAreaSize: screens[0] }),
          getAllDisplays: () => screens.map((workAreaSize) => ({ workAreaSize })),
        },
        session: { defaultSession },
        shell: { openExternal: async (address: string) => note('open')(address) },
        Tray,
      }) as unknown as Platform,
  };
  return platform;
}

/**
 * The icon file decides whether there is a tray. It may be empty, since the double never reads the
 * image.
 */
function rootWithIcon() {
  const root = mkdtempSync(join(tmpdir(), 'host-'));
  mkdirSync(join(root, 'dist/page/assets/kavri/logo'), { recursive: true });
  writeFileSync(join(root, 'dist/page/assets/kavri/logo/logo.png'), '');
  return root;
}

/**
 * The host has finished its start when this returns, so its handlers are in place. Without the
 * icon folder as root there is no tray.
 */
async function started(options: Parameters<typeof recordingPlatform>[0] = {}, devServerUrl = '') {
  const platform = recordingPlatform(options);
  await startHost(platform.pieces(), { devServerUrl, resources: '/nowhere' });
  return platform;
}

/**
 * Tells whether the window would really close: true if the host let the event pass, false if it
 * held it back.
 */
function closes(window: EventEmitter) {
  const event = { preventDefault: vi.fn() };
  window.emit('close', event);
  return event.preventDefault.mock.calls.length === 0;
}

// The locale test changes the texts, and without the reset they would carry over into the labels
// and button names of later tests.
beforeEach(() => setHostMessages({}));

test('the start takes its steps in order', async () => {
  const { calls } = await started();
  // The filter keeps repeated calls, so each step has to come exactly once. Electron takes
  // privileged schemes only before the app is ready, hence the place of that step.
  const steps = ['name KAVRI 8K keyboard', 'scheme', 'ready', 'serve', 'check', 'window', `load ${page}`];
  expect(calls.filter((call) => steps.includes(call))).toEqual(steps);
});

// The window wants 1920 by 1080 and at least 1280 by 1024, each cut to the work area. A screen of
// 1366 by 728 gives 1366, 728, 1280 and 728. With two screens the size follows the primary one,
// but the minimum has to fit the smallest: 1200 by 760.
test.each([
  ['a large screen', [{ width: 2560, height: 1400 }], [1920, 1080, 1280, 1024]],
  ['a laptop', [{ width: 1366, height: 728 }], [1366, 728, 1280, 728]],
  [
    'a large screen beside a laptop',
    [
      { width: 2560, height: 1400 },
      { width: 1200, height: 760 },
    ],
    [1920, 1080, 1200, 760],
  ],
])('the window fits %s', async (_, screens, sizes) => {
  const { width, height, minWidth, minHeight } = (await started({ screens })).windows[0]!.options;
  expect([width, height, minWidth, minHeight]).toEqual(sizes);
});

const becomeReady = (window: EventEmitter) => window.emit('ready-to-show');
const destroy = (window: EventEmitter) => Object.assign(window, { isDestroyed: () => true });
/**
 * The error is muted once, as the host is expected to log the failed load.
 */
function failToLoad() {
  vi.spyOn(console, 'error').mockReturnValueOnce();
  throw new Error('aborted');
}

// Each row gives the steps during the load and the shows and hides expected once the start is
// over. A window that is not shown by then is shown anyway, unless it was hidden on purpose or is
// destroyed.
test.each([
  ['never becomes ready is shown', [], ['show']],
  ['becomes ready is shown', [becomeReady], ['show']],
  ['fails to load is shown', [failToLoad], ['show']],
  ['was shown and sent to the tray stays there', [becomeReady, closes], ['show', 'hide']],
  ['is destroyed is left alone', [destroy], []],
])('a loading window that %s', async (_, steps, expected) => {
  const whileLoading = (window: EventEmitter) => steps.forEach((step) => step(window));
  const { calls, windows } = await started({ root: rootWithIcon(), whileLoading });
  const seen = () => calls.filter((call) => ['show', 'hide'].includes(call));
  expect(seen()).toEqual(expected);
  // A late ready event must not show the window again, or one that the user sent to the tray would
  // come back.
  becomeReady(windows[0]!);
  expect(seen(), 'ready after the load').toEqual(expected);
});

test('a second start ends at once and brings up the first', async () => {
  // The list is compared whole: without the lock the host neither registers its scheme nor makes a
  // window.
  expect((await started({ isFirst: false })).calls).toEqual(['name KAVRI 8K keyboard', 'quit']);
  const { app, calls } = await started();
  // Emptied in place, because the double keeps writing to this same array.
  calls.length = 0;
  app.emit('second-instance');
  expect(calls).toEqual(['restore', 'show', 'focus']);
});

// Tray entry, before-quit and session-end each get a fresh host, so that leave to close given by
// one cannot pass for that of another.
test('with a tray the window only hides, until the program quits', async () => {
  const byTray = await started({ root: rootWithIcon() });
  expect(closes(byTray.windows[0]!)).toBe(false);
  expect(byTray.calls.at(-1)).toBe('hide');
  byTray.menu.at(-1)!.click!();
  expect(byTray.calls.at(-1)).toBe('quit');
  expect(closes(byTray.windows[0]!)).toBe(true);

  const bySystem = await started({ root: rootWithIcon() });
  bySystem.app.emit('before-quit');
  expect(closes(bySystem.windows[0]!)).toBe(true);

  const byWindows = await started({ root: rootWithIcon() });
  byWindows.windows[0]!.emit('session-end');
  expect(closes(byWindows.windows[0]!)).toBe(true);
});

test('the program ends with unsaved work only after the user agreed', async () => {
  const platform = await started({ root: rootWithIcon() });
  const [window] = platform.windows;
  // Here a prevented event means that the program leaves: in Electron, preventing
  // will-prevent-unload overrides the page's wish to stay. This is the reverse of the close event.
  const quits = () => {
    platform.menu.at(-1)!.click!();
    const event = { preventDefault: vi.fn() };
    window!.webContents.emit('will-prevent-unload', event);
    return event.preventDefault.mock.calls.length > 0;
  };
  expect(quits()).toBe(false);
  expect(platform.calls.slice(-2)).toEqual(['focus', 'ask leave_unsaved']);
  // After a refusal the host must forget that it was quitting; otherwise the next close would end
  // the window instead of hiding it.
  expect(closes(window!), 'It hides again as before').toBe(false);

  platform.answer = 'confirm';
  expect(quits()).toBe(true);
  expect(closes(window!)).toBe(true);
});

test('without an icon there is no tray, and the window closes for good', async () => {
  const { app, calls, menu, windows } = await started();
  expect(closes(windows[0]!)).toBe(true);
  windows[0]!.emit('closed');
  expect(menu).toEqual([]);
  calls.length = 0;
  // With the old window reported as closed, activation has to make a new one rather than show the
  // old.
  app.emit('activate');
  expect(calls).toContain('window');
});

test('HID devices go to the start page alone', async () => {
  const { handlers, defaultSession } = await started();
  const check = handlers.check as (...args: unknown[]) => boolean;
  const details = { isMainFrame: true, securityOrigin: 'configurator://app/', requestingUrl: page };
  expect(check(null, 'hid', 'configurator://app/', details)).toBe(true);
  // A check may come without the requesting address. Then the origin alone decides, and even a
  // false isMainFrame does not count against it; with the address present, it does.
  const originAlone = { isMainFrame: false, securityOrigin: 'configurator://app/' };
  expect(check(null, 'hid', 'configurator://app/', originAlone)).toBe(true);
  expect(check(null, 'hid', 'file:///', { ...originAlone, securityOrigin: 'file:///' })).toBe(false);
  expect(check(null, 'usb', 'configurator://app/', details)).toBe(false);
  expect(check(null, 'hid', 'configurator://app/', { ...details, isMainFrame: false })).toBe(false);
  expect(check(null, 'hid', 'file:///', { ...details, securityOrigin: 'file:///' })).toBe(false);

  const device = handlers.device as (details: unknown) => boolean;
  expect(device({ deviceType: 'hid', origin: 'configurator://app' })).toBe(true);
  expect(device({ deviceType: 'usb', origin: 'configurator://app' })).toBe(false);
  // The last of these has the host name of the page but another scheme, so a comparison of names
  // alone would fail here.
  for (const origin of ['null', 'file://', 'https://app']) {
    expect(device({ deviceType: 'hid', origin })).toBe(false);
  }

  // Plays the device choice and returns the calls of the callback. One empty call means that no
  // device is granted; the callback has to be called in this case too, or the page's request would
  // stay open.
  const chosen = (frame: unknown, deviceList: unknown[]) => {
    const choose = vi.fn();
    const event = { preventDefault: vi.fn() };
    defaultSession.emit('select-hid-device', event, { frame, deviceList }, choose);
    expect(event.preventDefault).toHaveBeenCalled();
    return choose.mock.calls;
  };
  const devices = [{ deviceId: 'a' }, { deviceId: 'b' }];
  // With two devices on offer, the first is taken without a question.
  expect(chosen(mainFrame, devices)).toEqual([['a']]);
  expect(chosen(mainFrame, [])).toEqual([[]]);
  for (const frame of Object.values(foreignFrames)) expect(chosen(frame, devices)).toEqual([[]]);
});

test('the page may write the clipboard, never read it, and no other page may do either', async () => {
  const { handlers } = await started();
  const check = handlers.check as (...args: unknown[]) => boolean;
  const request = handlers.request as (...args: unknown[]) => void;
  // Electron asks in two ways, by a check that returns its answer and a request that gets it
  // through a callback. Both must agree, so the result is the pair of them.
  const isGranted = (permission: string, origin: string, requestingUrl: string) => {
    const answer = vi.fn();
    request(null, permission, answer, { isMainFrame: true, requestingUrl });
    return [check(null, permission, origin, { isMainFrame: true, requestingUrl }), answer.mock.calls[0]![0]];
  };
  expect(isGranted('clipboard-sanitized-write', 'configurator://app/', page)).toEqual([true, true]);
  expect(isGranted('clipboard-read', 'configurator://app/', page)).toEqual([false, false]);
  expect(isGranted('clipboard-sanitized-write', 'file:///', 'file:///tmp/a.html')).toEqual([false, false]);
});

test('the page may reach the companion service, but gets no camera', async () => {
  const { handlers } = await started();
  const request = handlers.request as (...args: unknown[]) => void;
  const granted = (permission: string, requestingUrl = page) => {
    const answer = vi.fn();
    request(null, permission, answer, { isMainFrame: true, requestingUrl });
    return answer.mock.calls[0]![0];
  };
  expect(granted('loopback-network')).toBe(true);
  // This grant only opens the way to the display handler, which decides on its own what is shared.
  expect(granted('display-capture')).toBe(true);
  expect(granted('media')).toBe(false);
  expect(granted('loopback-network', 'file:///tmp/a.html')).toBe(false);
});

test("the page hears the computer after the user's click, and never sees the screen", async () => {
  const { handlers } = await started();
  const display = handlers.display as (...args: unknown[]) => void;
  // The defaults meet all conditions, so each call below breaks just the one that it overrides.
  const shared = (request: object) => {
    const answer = vi.fn();
    display({ frame: mainFrame, userGesture: true, audioRequested: true, ...request }, answer);
    return answer.mock.calls[0]![0];
  };
  // The video is the page's own frame, so no screen is captured, while loopback stands for the
  // sound of the computer.
  expect(shared({})).toEqual({ video: mainFrame, audio: 'loopback' });
  expect(shared({ userGesture: false })).toBeNull();
  expect(shared({ audioRequested: false })).toBeNull();
  for (const frame of Object.values(foreignFrames)) expect(shared({ frame })).toBeNull();
});

test('the tray speaks the language of the page, and only the page can change it', async () => {
  const platform = await started({ root: rootWithIcon() });
  const labels = () => platform.menu.map(({ label }) => label);
  const send = (frame: unknown, ...args: unknown[]) =>
    platform.ipcMain.emit('i18n:set-locale', { senderFrame: frame }, ...args);
  // With no messages set, the labels are the keys; the middle entry has no label.
  expect(labels()).toEqual(['tray_show_window', undefined, 'tray_quit']);
  // A partial set of texts is enough: the missing tray_quit still falls back to its key.
  send(mainFrame, 'en', { tray_show_window: 'Display Window' });
  expect(labels()).toEqual(['Display Window', undefined, 'tray_quit']);
  const refused = { tray_quit: 'refused' };
  for (const frame of Object.values(foreignFrames)) send(frame, 'en', refused);
  // Even the right frame is refused when the locale is no text or the messages are null.
  send(mainFrame, 7, refused);
  send(mainFrame, 'en', null);
  expect(labels()).toEqual(['Display Window', undefined, 'tray_quit']);
});

test('the system theme follows the page', async () => {
  const { ipcMain, nativeTheme } = await started();
  const after = (mode: unknown, frame: unknown = mainFrame) => {
    ipcMain.emit('theme:set', { senderFrame: frame }, mode);
    return nativeTheme.themeSource;
  };
  // The calls build on each other from left to right: the unknown blue leaves dark in place, and
  // auto turns into system.
  expect([after('dark'), after('blue'), after('auto'), after('light')]).toEqual([
    'dark',
    'dark',
    'system',
    'light',
  ]);
  expect(after('dark', foreignFrames['a local file'])).toBe('light');
});

test('links leave for the system browser, everything else stays out', async () => {
  const { calls, handlers, windows } = await started();
  const openWindow = handlers['window open'] as (details: { url: string }) => unknown;
  // True if the window itself may go to the address, that is, if the host did not prevent it.
  const navigate = (url: string) => {
    const event = { url, preventDefault: vi.fn() };
    windows[0]!.webContents.emit('will-navigate', event);
    return event.preventDefault.mock.calls.length === 0;
  };
  calls.length = 0;
  // The scheme counts in capitals as well, and the address is passed on as written.
  expect(openWindow({ url: 'HTTPS://example.com/a' })).toEqual({ action: 'deny' });
  expect(openWindow({ url: 'mailto:a@example.com' })).toEqual({ action: 'deny' });
  expect(navigate('http://example.com/b')).toBe(false);
  expect(navigate('file:///etc/passwd')).toBe(false);
  // A change of the fragment stays within the page, so it is neither stopped nor handed to the
  // system browser.
  expect(navigate(`${page}#/`)).toBe(true);
  expect(calls).toEqual(['open HTTPS://example.com/a', 'open http://example.com/b']);
});

test('during development the page of the development server has the trust, and the packaged one has none', async () => {
  const { calls, handlers } = await started({}, 'http://127.0.0.1:5173/');
  expect(calls).toContain('load http://127.0.0.1:5173/');
  const device = handlers.device as (details: unknown) => boolean;
  // The development address ends with a slash and the origin has none, so the two cannot be
  // compared as plain text.
  expect(device({ deviceType: 'hid', origin: 'http://127.0.0.1:5173' })).toBe(true);
  expect(device({ deviceType: 'hid', origin: 'configurator://app' })).toBe(false);
});

test('the packaged page is served from its folder and nowhere else', async () => {
  const root = rootWithIcon();
  writeFileSync(join(root, 'dist/page/index.html'), 'the page');
  // The file lies next to the page's folder, one level up, where only a path that leaves the
  // folder can reach it.
  writeFileSync(join(root, 'dist/secret.txt'), 'secret');
  const { handlers } = await started({ root });
  const serve = handlers.serve as unknown as (request: { url: string }) => Promise<Response>;
  const served = await serve({ url: page });
  expect(served.headers.get('content-type')).toContain('text/html');
  expect(await served.text()).toBe('the page');
  // The encoded slash passes the URL parser and becomes a step upwards only when decoded. The
  // third path is broken encoding, on which decodeURIComponent throws, yet the answer has to be a
  // 404. The last one names another host.
  for (const path of ['app/..%2fsecret.txt', 'app/none.js', 'app/%E0%A4%A', 'other/index.html']) {
    expect((await serve({ url: `configurator://${path}` })).status).toBe(404);
  }
});
