import { createHash } from 'node:crypto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { kavri8k, plugIn } from '~sim/index';
import { build } from '@/config/build';
import { useHidDevicesStore } from '../store';
import { provideIspLibrary, type IspLibrary } from './programmer';
import { makeCurrent, serveImage, standInForPage } from './testSupport';
import { useFirmwareUpdate } from './useFirmwareUpdate';

const entry = { productId: 10059, productName: 'KAVRI 8K', v: 1.2, file_name: '/fw/a.bin', isHex: true };
const digest = createHash('sha256').update('image').digest('hex');

let page: ReturnType<typeof standInForPage>;
let isp: IspLibrary;
let calls: unknown[][];
let ports: HIDDevice[];

const port = (vendorId: number, reports: boolean) =>
  ({
    vendorId,
    productId: 10059,
    collections: [{ featureReports: reports ? [{}] : [] }],
  }) as unknown as HIDDevice;

beforeEach(() => {
  page = standInForPage();
  const { hid, keyboard } = plugIn(kavri8k());
  makeCurrent(keyboard.vendor);
  ports = [port(1, true), port(14502, false), port(14502, true)];
  vi.spyOn(hid, 'getDevices').mockImplementation(async () => ports);
  calls = [];
  const note = (name: string) => (value: unknown) => void calls.push([name, value]);
  isp = {
    entryCommands: { A: 'AA', B: 'BB', C: 'CC' },
    ispSetProgressCallback: () => {},
    ispSetEntryCommand: note('command'),
    ispSetChipType: note('chip'),
    ispLoadImage: (image) => new TextDecoder().decode(image) === 'image',
    ispSetChecksumType: note('checksum'),
    ispSetOption: note('option'),
    ispProgram: async (device) => void calls.push(['program', device, useHidDevicesStore().isOtaUpgrading]),
  };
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
  await vi.waitFor(() => expect(success.mock.calls.length + error.mock.calls.length).toBe(1));
  await vi.waitFor(() => expect(page.dialogs.slice(1).some(({ isOpen }) => isOpen)).toBe(false));
}

it('programs the chip through the programming interface of that very model, undisturbed', async () => {
  await serveImage('image');
  await update({ hexType: 255, sha256: digest });
  expect(calls).toEqual([
    ['command', 'CC'],
    ['chip', 1],
    ['checksum', 0],
    ['option', true],
    ['program', ports[2], true],
  ]);
  expect(page.message.success).toHaveBeenCalledOnce();
  expect(useHidDevicesStore().isOtaUpgrading).toBe(false);
});

it.each<[string, () => unknown, object?]>([
  ['the library is not there', () => provideIspLibrary()],
  ['the file is missing', () => serveImage('image', 404)],
  ['the file is empty', () => serveImage('')],
  ['a web page comes instead', () => serveImage('<!DOCTYPE html><title>Hello</title>')],
  ['the digest differs', () => serveImage('image'), { sha256: 'ab'.repeat(32) }],
  ['the file lies at an insecure address', () => {}, { file_name: 'http://firmware.invalid/a.bin' }],
  ['the library refuses the file', () => serveImage('other')],
  ['there is no programming interface', () => (ports.pop(), serveImage('image'))],
])('tells the user, and programs nothing, when %s', async (_, arrange, change) => {
  await serveImage('image');
  await arrange();
  await update(change);
  expect(page.message.error).toHaveBeenCalledOnce();
  expect(calls.map(([name]) => name)).not.toContain('program');
  expect(useHidDevicesStore().isOtaUpgrading).toBe(false);
});

it('reports a chip that fails while it is programmed', async () => {
  await serveImage('image');
  isp.ispProgram = () => Promise.reject(new Error('verification failed'));
  await update();
  expect(page.message.error).toHaveBeenCalledOnce();
});

it('saves a file that the user installs, under a name that tells what it is', async () => {
  await serveImage('image');
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:test');
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  const latestVersion = { ...entry, isHex: false };
  useFirmwareUpdate().showUpdateDialog({ hasUpdate: true, currentVersion: '1.1', latestVersion });
  page.accept();
  await vi.waitFor(() => expect(click).toHaveBeenCalledOnce());
  expect((click.mock.contexts[0] as HTMLAnchorElement).download).toBe('14502_10059_KAVRI 8K_V1.2.bin');
});
