/*
 * Tests the page server over real sockets. Before each test a new temporary folder with two small
 * pages is served on a free loopback port; ask then sends one request and gathers the status,
 * redirect, policy and text that the tests compare.
 */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { servePage, showRunning, type PageServer } from './pageServer.ts';

/**
 * Port 0 makes the system pick an unused port. The probe must be closed before the number is
 * handed on, as servePage listens on that same port.
 */
async function freePort() {
  const server = createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  await new Promise((resolve) => server.close(resolve));
  return port;
}

/**
 * One mock for the whole file, not reset here, so its calls add up: the refusals expect none, and
 * the test after them exactly one.
 */
const onShow = vi.fn();
let port: number;
let server: PageServer;

beforeEach(async () => {
  const folder = join(mkdtempSync(join(tmpdir(), 'served-')));
  writeFileSync(join(folder, 'index.html'), 'the page');
  writeFileSync(join(folder, 'lightScripts.html'), 'the frame');
  port = await freePort();
  server = await servePage(folder, port, onShow);
});
afterEach(() => server.close());

/**
 * Uses request rather than fetch, which would shorten '/../../etc/passwd' to '/etc/passwd' before
 * sending it and wouldn't let a test choose the Host header.
 */
const ask = (path: string, method = 'GET', headers = {}) =>
  new Promise<{ status?: number; location?: string; policy?: unknown; text: string }>((resolve, reject) => {
    request({ host: '127.0.0.1', port, path, method, headers }, async (response) => {
      let text = '';
      for await (const chunk of response) text += chunk;
      const { location, 'content-security-policy': policy } = response.headers;
      resolve({ status: response.statusCode, location, policy, text });
    })
      .on('error', reject)
      .end();
  });

test('the page has one address', async () => {
  expect(await ask('/?a=1')).toMatchObject({ status: 302, location: '/index.html?a=1' });
  expect(await ask('/index.html?a=1')).toMatchObject({ status: 200, text: 'the page' });
});

test('only the frame for light scripts can be framed, by the program alone, and has no origin', async () => {
  expect(await ask('/index.html')).toMatchObject({ policy: "frame-ancestors 'none'" });
  expect(await ask('/lightScripts.html')).toMatchObject({
    policy: "frame-ancestors 'self'; sandbox allow-scripts",
  });
});

// The host is compared first, so a foreign one gets 403 whatever it asks for. The POST gets 405
// because it lacks the header that marks a second start.
test.each([
  ['a foreign host name', '/index.html', 'GET', { Host: 'example.com' }, 403],
  ['a path out of the folder', '/../../etc/passwd', 'GET', {}, 404],
  ['an escaped path out of the folder', '/..%2f..%2fetc%2fpasswd', 'GET', {}, 404],
  ['a zero byte', '/index.html%00', 'GET', {}, 404],
  ['a form of a web page', '/', 'POST', {}, 405],
])('%s is refused', async (_what, path, method, headers, status) => {
  expect(await ask(path, method, headers)).toMatchObject({ status, text: '' });
  expect(onShow).not.toHaveBeenCalled();
});

test('a second start brings up the first, and knows a stranger on its port', async () => {
  // The server from beforeEach holds the port, so listening fails.
  await expect(servePage('.', port)).rejects.toMatchObject({ code: 'EADDRINUSE' });
  expect(await showRunning(port)).toBe(true);
  expect(onShow).toHaveBeenCalledOnce();

  // Answers with status 200 but without the header that showRunning looks for in the response.
  const stranger = createServer((_request, response) => response.end('hello'));
  await new Promise<void>((resolve) => stranger.listen(0, '127.0.0.1', resolve));
  expect(await showRunning((stranger.address() as AddressInfo).port)).toBe(false);
  stranger.close();
});
