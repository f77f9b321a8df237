/*
 * Puts the same addresses to requireSecureAddress and to the connect-src list in index.html, so
 * that the two can't come to differ about them unnoticed.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { requireSecureAddress } from './trustedDownload';

test.each([
  ['https://example.org/a', true],
  ['http://localhost:8000/a', true],
  ['http://127.0.0.1:9191/a', true],
  ['http://127.0.0.2/a', false],
  ['http://[::1]/a', false],
  ['http://example.org/a', false],
])("%s: the check and the page's own policy agree", (address, isAllowed) => {
  const sources = /connect-src ([^;]+)/.exec(readFileSync('index.html', 'utf8'))![1]!.split(' ');
  const isInPolicy = sources.some((source) => address.startsWith(source.replace(/:\*$/, '')));
  expect(isInPolicy).toBe(isAllowed);
  if (isAllowed) requireSecureAddress(address);
  else expect(() => requireSecureAddress(address)).toThrow('not a secure address');
});
