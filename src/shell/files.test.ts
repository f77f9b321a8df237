/*
 * Tests saving, importing and downloading files without a real file dialog or download. Stubs
 * stand where the browser would act: object URLs and link clicks are caught and gathered in
 * `saved`, and what the user would be told goes to `message`. The tests share both, so they are
 * emptied around each one. Downloads are fetched from a local server.
 */
import { createHash } from 'node:crypto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startLocalServer } from '../../tests/localServer';
import { downloadFile, exportJsonFile, getFileNameFromUrl, importJsonFile } from './files';

const message = { success: vi.fn(), error: vi.fn(), warning: vi.fn() };
const saved: { name: string; blob: Blob }[] = [];

beforeEach(() => {
  saved.length = 0;
  vi.stubGlobal('$message', message);
  vi.spyOn(console, 'error').mockReturnValue();
  // `saveBlobAsFile` makes the URL before it clicks the link, so at the click this is the blob of
  // that link.
  let latest: Blob;
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    latest = blob as Blob;
    return 'blob:test';
  });
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push({ name: this.download, blob: latest });
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.clearAllMocks();
});

// The fragment is cut off before the path is split, or the second name would be 'b'; '%zz' can't
// be decoded and gives the default.
it.each([
  ['https://host/dir/a%20b.bin?x=1', 'a b.bin'],
  ['/dir/a.bin#part/b', 'a.bin'],
  ['/', 'file'],
  ['/dir/%zz', 'file'],
])('names the file of %s', (address, name) => expect(getFileNameFromUrl(address)).toBe(name));

it('exports under a name that every system accepts, and reports what it could not export', async () => {
  exportJsonFile({ a: 1 }, 'a/b:c', 'Saved');
  expect(saved[0]?.name).toBe('a_b_c.json');
  expect(await saved[0]?.blob.text()).toBe('{\n  "a": 1\n}');
  expect(message.success).toHaveBeenCalledWith('Saved');
  const loop: Record<string, unknown> = {};
  loop.self = loop;
  expect(() => exportJsonFile(loop, 'loop', 'Saved')).toThrow();
  expect(message.error).toHaveBeenCalledOnce();
  expect(message.success).toHaveBeenCalledOnce();
});

// The last text is valid JSON, but its 3,000,010 bytes exceed the limit of 2 * 2 ** 20 =
// 2,097,152, so it is refused before it is parsed.
it.each([
  ['{"form":1}', true],
  ['{"form":2}', false],
  ['{"form":', false],
  [`{"form":1}${' '.repeat(3_000_000)}`, false],
])('imports a chosen file only when it is valid: %.12s', async (text, isAccepted) => {
  vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue();
  const take = vi.fn();
  importJsonFile((content) => {
    if ((content as { form: number }).form !== 1) throw new Error('Another form');
    return content;
  }, take);
  const chooser = document.querySelector('input');
  // An own property hides the `files` getter of the prototype, as no user is there to choose.
  Object.defineProperty(chooser, 'files', { value: [new File([text], 'x.json')] });
  chooser?.dispatchEvent(new Event('change'));
  expect(chooser?.isConnected).toBe(false);
  // The handler reads the file asynchronously; counting the calls of both mocks together waits for
  // either outcome.
  await vi.waitFor(() => expect([...take.mock.calls, ...message.error.mock.calls]).toHaveLength(1));
  expect(take).toHaveBeenCalledTimes(isAccepted ? 1 : 0);
  expect(message.error).toHaveBeenCalledTimes(isAccepted ? 0 : 1);
});

it('saves a download only with the digest that it must have', async () => {
  const { url } = await startLocalServer((request, response) => {
    response.statusCode = request.url === '/gone' ? 404 : 200;
    response.end('installer');
  });
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await downloadFile(`${url}/setup.exe`, undefined, createHash('sha256').update('installer').digest('hex'));
  expect(saved.map(({ name }) => name)).toEqual(['setup.exe']);
  // Well-formed with its 64 hexadecimal digits, but wrong: the browser must not get the address,
  // as it would save the file without checking the digest.
  await downloadFile(`${url}/setup.exe`, undefined, 'ab'.repeat(32));
  expect(open).not.toHaveBeenCalled();
  expect(message.error).toHaveBeenCalledWith('download file failed');
  await downloadFile(`${url}/gone`);
  expect(open).toHaveBeenCalledWith(`${url}/gone`, '_blank', 'noopener');
  expect(saved).toHaveLength(1);
});
