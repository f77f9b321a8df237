/*
 * Tries the app window and the browser host against real processes: a small script takes the
 * browser's place and appends a word to a notes file for what reaches it. The tests wait for these
 * words before the next step, and at the end the list shows what came and in what order.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { openAppWindow } from './appWindow.ts';

/** A program in place of the browser: it notes what it is asked, and takes its leave or not. */
function writeStandIn(onClose: string) {
  const folder = mkdtempSync(join(tmpdir(), 'window-'));
  const [browser, notes] = [join(folder, 'browser'), join(folder, 'notes')];
  const program = `#!${process.execPath}
    const { appendFileSync, createReadStream } = require('node:fs');
    const note = (text) => appendFileSync(${JSON.stringify(notes)}, text + ' ');
    for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => note(signal));
    createReadStream('', { fd: 3 }).on('data', (text) => {
      if (!String(text).includes('Browser.close')) return note('ready');
      note('close');
      ${onClose}
    });`;
  writeFileSync(browser, program);
  chmodSync(browser, 0o755);
  const read = () => (existsSync(notes) ? readFileSync(notes, 'utf8').trim() : '');
  return { folder, browser, read };
}

test.each([
  ['that takes its leave', 'process.exit();'],
  ['that hangs', ''],
])('a browser %s is asked to close, and ended in the end', async (_what, onClose) => {
  const { folder, browser, read } = writeStandIn(onClose);
  const window = openAppWindow(browser, 'http://127.0.0.1/', folder);
  await vi.waitFor(() => expect(read()).toBe('ready'), 10_000);
  window.close();
  // The script that leaves exits with code 0. The one that hangs is killed after 5000 ms, and as
  // child.killed is then set, its end counts as normal too.
  expect(await window.ended).toBeUndefined();
  expect(read()).toBe('ready close');
});

test('a closed terminal ends the program, the browser that hangs and what that has started', async () => {
  // The sleep inherits stderr and holds that pipe open, so the host could not end before the 60
  // seconds are over unless the browser's whole group is killed.
  const { folder, browser, read } = writeStandIn(
    `require('node:child_process').spawn('sleep', ['60'], { stdio: 'inherit' });`,
  );
  const program = `import('./host/browser.ts').then(({ runBrowserHost }) =>
    runBrowserHost({ folder: '.', port: 0, profile: 'test' }))`;
  // Detached, the host leads a process group of its own, so the signals below miss the test
  // runner.
  const child = spawn(process.execPath, ['--import', 'tsx', '--eval', program], {
    env: { ...process.env, CONFIGURATOR_BROWSER: browser, XDG_DATA_HOME: folder, DISPLAY: ':0' },
    stdio: 'ignore',
    detached: true,
  });
  const ended = once(child, 'exit');
  // The system and the shell each tell the whole process group.
  for (const notes of ['ready', 'ready close']) {
    await vi.waitFor(() => expect(read()).toBe(notes), 10_000);
    process.kill(-child.pid!, 'SIGHUP');
  }
  expect(await ended).toEqual([0, null]);
  // Two signals give two closes and no SIGHUP among the notes, because the browser runs in a group
  // of its own.
  expect(read()).toBe('ready close close');
});
