import { chmodSync, existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { openAppWindow } from './appWindow.ts';

/** A program in place of the browser: it notes what it is asked, and takes its leave or not. */
function openStandIn(onClose: string) {
  const folder = mkdtempSync(join(tmpdir(), 'window-'));
  const [browser, notes] = [join(folder, 'browser'), join(folder, 'notes')];
  const program = `#!${process.execPath}
    const { appendFileSync, createReadStream } = require('node:fs');
    const note = (text) => appendFileSync(${JSON.stringify(notes)}, text + ' ');
    process.on('SIGTERM', () => note('SIGTERM'));
    createReadStream('', { fd: 3 }).on('data', (text) => {
      if (!String(text).includes('Browser.close')) return note('ready');
      note('close');
      ${onClose}
    });`;
  writeFileSync(browser, program);
  chmodSync(browser, 0o755);
  const read = () => (existsSync(notes) ? readFileSync(notes, 'utf8').trim() : '');
  return { window: openAppWindow(browser, 'http://127.0.0.1/', folder), read };
}

test.each([
  ['that takes its leave', 'process.exit();'],
  ['that hangs', ''],
])('a browser %s is asked to close, and ended in the end', async (_what, onClose) => {
  const { window, read } = openStandIn(onClose);
  await vi.waitFor(() => expect(read()).toBe('ready'), 10_000);
  window.close();
  expect(await window.ended).toBeUndefined();
  expect(read()).toBe('ready close');
});
