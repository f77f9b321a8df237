/*
 * Checks the browser search with a made-up environment, platform and file check, so the result
 * does not depend on the machine that runs the tests.
 */
import { expect, test } from 'vitest';
import { findBrowser } from './findBrowser.ts';

const edge = 'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe';
const chrome = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';

test.each([
  ['linux', { PATH: '/bin:/usr/bin' }, '/usr/bin/google-chrome'],
  ['win32', { Path: 'C:\\Windows', 'ProgramFiles(x86)': 'C:\\Program Files (x86)' }, edge],
  ['darwin', { PATH: '/bin' }, chrome],
  ['linux', { PATH: '/bin', CONFIGURATOR_BROWSER: '/opt/browser' }, '/opt/browser'],
] as const)('a browser is found on %s', (platform, env, installed) => {
  // Just one path counts as installed, so the search has to build exactly this path from the
  // environment.
  expect(findBrowser(env, platform, (file) => file === installed)).toBe(installed);
});

test('a browser that the user names is never replaced by another', () => {
  const env = { PATH: '/bin', CONFIGURATOR_BROWSER: '/opt/none' };
  // Without the named program, /bin/chromium would be found through PATH.
  expect(findBrowser(env, 'linux', (file) => file === '/bin/chromium')).toBeUndefined();
});
