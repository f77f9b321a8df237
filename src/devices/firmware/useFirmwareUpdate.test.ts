/*
 * Runs whole firmware updates, from the offer's button to the final message, with a simulated
 * keyboard, a local file server and a programming library that only records its calls. The setup
 * before each test provides a chip that programs without trouble; a test then changes one thing,
 * such as the served file, the library or the list of interfaces. The recorded calls show what
 * reached the chip and in which order, and the page shows what the user was told.
 */
import { createHash } from 'node:crypto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { kavri8k, plugIn } from '~sim/index';
import { build } from '@/config/build';
import { useHidDevicesStore } from '../store';
import { provideIspLibrary, type IspLibrary } from './programmer';
import { makeCurrent, serveImage, standInForPage } from './testSupport';
import { useFirmwareUpdate } from './useFirmwareUpdate';

const entry = { productId: 10059, productName: 'KAVRI 8K', v: 1.2, file_name: '/fw/a.bin', isHex: true };
/**
 * 1200 bytes, above the 1024 that a program needs. The zero bytes mark it as binary, and read as
 * UTF-16 it gives no run of plain letters, so it isn't taken for a text.
 */
const IMAGE = '\0image'.repeat(200);
/**
 * 1700 bytes without control characters other than line ends, so the pattern for hexadecimal
 * records decides.
 */
const RECORDS = ':020000040800F2\r\n'.repeat(100);
/**
 * 2000 bytes, so it is refused for what it says and not for its length.
 */
const MESSAGE = '<h1>Not found</h1>\r\n'.repeat(100);
const digest = createHash('sha256').update(IMAGE).digest('hex');

let page: ReturnType<typeof standInForPage>;
let isp: IspLibrary;
let calls: unknown[][];
let ports: HIDDevice[];

/**
 * Has just the fields that the search for the programming interface reads.
 */
const port = (vendorId: number, reports: boolean) =>
  ({
    vendorId,
    productId: 10059,
    collections: [{ featureReports: reports ? [{}] : [] }],
  }) as unknown as HIDDevice;

beforeEach(async () => {
  page = standInForPage();
  const { hid, keyboard } = plugIn(kavri8k());
  await keyboard.vendor.open();
  makeCurrent(keyboard.vendor);
  // The first has another vendor and the second takes no feature reports, so the search must pass
  // over both and find the third.
  ports = [port(1, true), port(14502, false), port(14502, true)];
  // Reads the variable at each call, so a test can still remove a port after this setup.
  vi.spyOn(hid, 'getDevices').mockImplementation(async () => ports);
  calls = [];
  const note = (name: string) => (value: unknown) => void calls.push([name, value]);
  isp = {
    entryCommands: { A: 'AA', B: 'BB', C: 'CC' },
    ispSetProgressCallback: () => {},
    ispSetEntryCommand: note('command'),
    ispSetChipType: note('chip'),
    // push returns the new length, which is above 0, so this records the image and accepts it at
    // once.
    ispLoadImage: (image) => calls.push(['image', new TextDecoder().decode(image)]) > 0,
    ispSetChecksumType: note('checksum'),
    ispSetOption: note('option'),
    // The flag is noted at the moment of programming, as it is reset by the time a test can look.
    ispProgram: async (device) => void calls.push(['program', device, useHidDevicesStore().isOtaUpgrading]),
  };
  // Also drops the library loaded by the test before, so that this test's own object is used.
  provideIspLibrary(async () => isp);
});
afterEach(() => {
  build.apiUrl = '';
  vi.restoreAllMocks();
});

async function update(change: object = {}) {
  const latestVersion = { ...entry, ...change };
  useFirmwareUpdate().showUpdateDialog({ hasUpdate: true, currentVersion: '1.1', latestVersion });
  page.accept();
  const { success, error } = page.message;
  // Success and preparation failures come as messages, later failures as a dialog. Exactly one of
  // them may appear for an update.
  const told = () => [...success.mock.calls, ...error.mock.calls, ...page.failures];
  await vi.waitFor(() => expect(told()).toHaveLength(1));
  // The success message comes before the progress dialog closes, so the message alone doesn't mean
  // that the update is over. The offer at index 0 is left out; if preparation failed, no other
  // dialog exists and this passes at once.
  await vi.waitFor(() => expect(page.dialogs.slice(1).some(({ isOpen }) => isOpen)).toBe(false));
}

it('programs the chip through the programming interface of that very model, undisturbed', async () => {
  await serveImage(IMAGE);
  // Type 255 selects entry command C, hence "CC", but is passed to the library as chip type 1.
  // Without a csType the checksum type is 0.
  await update({ hexType: 255, sha256: digest });
  expect(calls).toEqual([
    ['command', 'CC'],
    ['chip', 1],
    ['image', IMAGE],
    ['checksum', 0],
    ['option', true],
    ['program', ports[2], true],
  ]);
  expect(page.message.success).toHaveBeenCalledOnce();
  expect(useHidDevicesStore().isOtaUpgrading).toBe(false);
});

it.each<[string, () => unknown, object?]>([
  ['the library can not be loaded', () => provideIspLibrary(() => Promise.reject(new Error('offline')))],
  ['the file is missing', () => serveImage(IMAGE, 404)],
  ['the file is empty', () => serveImage('')],
  ['the file is too short for a program', () => serveImage(IMAGE.slice(0, 100))],
  ['a web page comes instead', () => serveImage(MESSAGE)],
  ['an error comes instead', () => serveImage(`\uFEFF<?xml version="1.0"?>${MESSAGE}`)],
  ['a message comes in GBK', () => serveImage(Buffer.from('ced2b5c4'.repeat(500), 'hex'))],
  ['a message comes in Latin-1', () => serveImage(Buffer.from('é introuvable\n'.repeat(100), 'latin1'))],
  ['a message comes in UTF-16', () => serveImage(Buffer.from(MESSAGE, 'utf16le'))],
  [
    'a message comes in UTF-16, swapped',
    () => serveImage(Buffer.from(`\uFEFF${MESSAGE}`, 'utf16le').swap16()),
  ],
  ['an answer comes that says what it is', () => serveImage(IMAGE, 200, 'application/json; charset=utf-8')],
  ['the digest differs', () => serveImage(IMAGE), { sha256: 'ab'.repeat(32) }],
  ['the file lies at an insecure address', () => {}, { file_name: 'http://firmware.invalid/a.bin' }],
  ['the library refuses the file', () => (isp.ispLoadImage = () => false)],
  ['there is no programming interface', () => (ports.pop(), serveImage(IMAGE))],
])('tells the user, and programs nothing, when %s', async (_, arrange, change) => {
  // The default for rows that serve no file themselves; a row that does so replaces the address.
  await serveImage(IMAGE);
  await arrange();
  await update(change);
  expect(page.message.success).not.toHaveBeenCalled();
  // Other calls may have been made: without a programming interface, the image and the options are
  // set before the search fails.
  expect(calls.map(([name]) => name)).not.toContain('program');
  expect(useHidDevicesStore().isOtaUpgrading).toBe(false);
});

it('reports a chip that fails while it is programmed', async () => {
  await serveImage(IMAGE);
  isp.ispProgram = () => Promise.reject(new Error('verification failed'));
  await update();
  // A plain Error has no text of its own for the user, so the general one is shown.
  expect(page.failures).toEqual(['ota_firmware_upgrade_failed']);
});

it('programs a file of hexadecimal records', async () => {
  await serveImage(RECORDS, 200, 'text/plain');
  await update();
  expect(page.message.success).toHaveBeenCalledOnce();
  expect(calls).toContainEqual(['image', RECORDS]);
});

it.each([
  ['that the user installs', { isHex: false }],
  ['that needs a library which this edition lacks', {}],
])('saves a file %s, under a name that tells what it is', async (_, change) => {
  // Without a loader hasIspLibrary is false, so even an entry with isHex is saved as a file.
  if (!('isHex' in change)) provideIspLibrary();
  await serveImage(IMAGE);
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:test');
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  const latestVersion = { ...entry, ...change };
  useFirmwareUpdate().showUpdateDialog({ hasUpdate: true, currentVersion: '1.1', latestVersion });
  page.accept();
  await vi.waitFor(() => expect(click).toHaveBeenCalledOnce());
  // The vendor id comes from the connected device, the extension from "/fw/a.bin" and the rest
  // from the entry.
  expect((click.mock.contexts[0] as HTMLAnchorElement).download).toBe('14502_10059_KAVRI 8K_V1.2.bin');
});
