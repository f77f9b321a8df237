/*
 * Exercises httpRequest against a real local server, so that the headers, bodies and delays are
 * those of actual HTTP traffic. It covers how a query or body is written, how the response is read
 * by its content type, and how the two time limits apply in turn, first to the head and then to
 * the body.
 */
import { expect, it } from 'vitest';
import { answerJson, startLocalServer } from '../../tests/localServer';
import { buildQueryString, httpRequest } from './http';

it('writes a query', () => {
  // The null of `b` is skipped but the false of `e` is kept; the array gives one pair per element
  // and the object becomes encoded JSON.
  expect(buildQueryString({ a: [1, 2], b: null, c: { x: 1 }, d: 'ü ~', e: false })).toBe(
    'a=1&a=2&c=%7B%22x%22%3A1%7D&d=%C3%BC+%7E&e=false',
  );
});

it('sends a GET with its query and no body, a form without a content type, an object as JSON', async () => {
  const { url, requests } = await startLocalServer((_, response) => answerJson(response, { ok: true }));
  const form = new FormData();
  form.append('name', 'value');
  expect((await httpRequest(`${url}/a?b=1`, { body: { c: 2 } })).data).toEqual({ ok: true });
  // Empty params add nothing, not even a question mark.
  await httpRequest(`${url}/a`, { params: {} });
  await httpRequest(url, { method: 'POST', body: form });
  await httpRequest(url, { method: 'POST', body: { c: 2 } });
  expect(requests.map((request) => request.url)).toEqual(['/a?b=1&c=2', '/a', '/', '/']);
  expect(requests[0]?.body).toBe('');
  expect(requests[2]?.headers['content-type']).toMatch(/^multipart\/form-data; *boundary=/);
  expect(requests[3]).toMatchObject({ body: '{"c":2}', headers: { 'content-type': 'application/json' } });
});

it('reads the body by its type, or as bytes on request', async () => {
  const { url } = await startLocalServer((request, response) => {
    // An empty body under a JSON type has to give undefined, as parsing an empty text would throw.
    if (request.url === '/empty') return response.setHeader('Content-Type', 'application/json').end();
    // Without a content type the body falls through to a Blob.
    if (request.url !== '/blob') response.setHeader('Content-Type', 'text/plain');
    response.end('abc');
  });
  expect((await httpRequest(url)).data).toBe('abc');
  expect((await httpRequest(`${url}/empty`)).data).toBeUndefined();
  expect(await (await httpRequest<Blob>(`${url}/blob`)).data.text()).toBe('abc');
  // The requested type wins over the text/plain that the server declares.
  const { data } = await httpRequest<ArrayBuffer>(url, { responseType: 'arraybuffer' });
  expect([...new Uint8Array(data)]).toEqual([97, 98, 99]);
});

it('fails on an error status, a late head and a body that stalls, but waits longer for the body', async () => {
  const { url } = await startLocalServer((request, response) => {
    if (request.url === '/missing') answerJson(response, {}, 404);
    if (request.url === '/slow-body') {
      // Sends the head and the first byte at once and the rest 1.5 s later, so only the body is
      // slow.
      response.writeHead(200, { 'Content-Type': 'text/plain' }).write('a');
      setTimeout(() => response.end('b'), 1500);
    }
  });
  await expect(httpRequest(`${url}/missing`)).rejects.toThrow('HTTP Error: 404 Not Found');
  // The server never answers this path, so the limit for the head strikes.
  await expect(httpRequest(`${url}/silent`, { timeout: 100 })).rejects.toThrow('请求超时 (100ms)');
  // Passes although the body takes 1500 ms: the 1000 ms end with the head, and the body has its
  // own default of 60 s.
  expect((await httpRequest(`${url}/slow-body`, { timeout: 1000 })).data).toBe('ab');
  await expect(httpRequest(`${url}/slow-body`, { bodyTimeout: 100 })).rejects.toThrow('请求超时 (100ms)');
});
