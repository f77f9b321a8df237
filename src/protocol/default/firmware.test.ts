import { afterEach, describe, expect, it, vi } from 'vitest';
import { kavri1k } from '~sim/index';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import {
  crc16CcittFalse,
  cutFirmware,
  enterDeviceBoot,
  getDeviceSn,
  getDeviceSystemInfo,
  sendFirmwareInfo,
  switchAppPartition,
  verifyFirmwareInfo,
} from './firmware';

afterEach(() => void vi.useRealTimers());

const image = Uint8Array.from({ length: 10_000 }, (_, at) => (at * 7) & 0xff);

it('the checksum is the common one', () => {
  expect(crc16CcittFalse(new TextEncoder().encode('123456789'))).toBe(0x29b1);
});

it.each([
  { size: 10_000, chunkSize: 55, count: 183, number: 75, chunk: { start: 4070, end: 4096 } },
  { size: 10_000, chunkSize: 23, count: 437, number: 179, chunk: { start: 4094, end: 4096 } },
  { size: 4096, chunkSize: 55, count: 75, number: 75, chunk: { start: 4070, end: 4096 } },
])(
  '$size bytes in chunks of $chunkSize end with each sector',
  ({ size, chunkSize, count, number, chunk }) => {
    const chunks = cutFirmware(size, chunkSize);
    expect(chunks).toHaveLength(count);
    expect(chunks[number - 1]).toEqual(chunk);
  },
);

describe('a firmware image', () => {
  it('arrives whole, with progress', async () => {
    const { keyboard, device } = await openKeyboard(kavri1k());
    const onProgress = vi.fn();
    expect(await sendFirmwareInfo(device, image, { onProgress })).toEqual({ ok: true, status: 0, detail: 0 });
    expect(keyboard.firmware.update.image).toEqual(image);
    expect(onProgress.mock.lastCall).toEqual([99]);
  });

  it('needs the answer at the end of a sector, even if its checksum looks like none', async () => {
    quietConsole();
    const { keyboard, device } = await openKeyboard(kavri1k());
    vi.useFakeTimers();
    // Two packets; the checksum of all 57 bytes is 0xFFFF, which marks packets without one.
    const unlucky = Uint8Array.of(...Array(55).fill(0), 207, 175);
    expect(crc16CcittFalse(unlucky)).toBe(0xffff);
    keyboard.onReceived = () => (keyboard.silent = true);
    const sent = sendFirmwareInfo(device, unlucky);
    await vi.advanceTimersByTimeAsync(2000);
    expect(await sent).toEqual({ ok: false, status: 255, detail: 255 });
    expect(keyboard.received()).toHaveLength(4);
  });

  it('stops when the device refuses a sector', async () => {
    quietConsole();
    const { keyboard, device } = await openKeyboard(kavri1k());
    vi.spyOn(keyboard.firmware.update, 'receive').mockImplementation((report) =>
      report[3] === 75 ? { status: 3, finished: false } : { status: 0, finished: false },
    );
    expect(await sendFirmwareInfo(device, image)).toMatchObject({ ok: false, status: 3 });
    expect(keyboard.received(0x83)).toHaveLength(75);
  });

  it('stops when it is cancelled', async () => {
    quietConsole();
    const { keyboard, device } = await openKeyboard(kavri1k());
    const abort = new AbortController();
    const onProgress = (percent: number) => percent >= 10 && abort.abort();
    const result = await sendFirmwareInfo(device, image, { onProgress, abortSignal: abort.signal });
    expect(result).toEqual({ ok: false, status: 255, detail: 255 });
    expect(keyboard.received(0x83)).toHaveLength(19);
  });

  it.each([new Uint8Array(), new Uint8Array(0x10000 * 55)])('of a wrong size is refused', async (wrong) => {
    const { keyboard, device } = await openKeyboard(kavri1k());
    await expect(sendFirmwareInfo(device, wrong)).rejects.toThrow('must not');
    expect(keyboard.received()).toEqual([]);
  });
});

it('a device tells its serial number, versions and what firmware it takes', async () => {
  const { keyboard, device } = await openKeyboard(kavri1k({ version: '1.23' }));
  expect(await getDeviceSn(device)).toBe('SIM00001');
  expect(await getDeviceSystemInfo(device)).toEqual({
    bootloaderVersion: 1,
    appVersion: 1.23,
    manufacturer: 17,
    product: 63,
    runningArea: 'app',
    workMode: 0,
  });
  expect(await verifyFirmwareInfo(device, 17, 63)).toEqual({ ok: true, status: 1 });
  expect(await verifyFirmwareInfo(device, 17, 64)).toEqual({ ok: false, status: 0 });
  expect(await switchAppPartition(device, 2)).toBe(true);
  expect(keyboard.received(0x85)[0]?.[2]).toBe(0x42);
  expect(await enterDeviceBoot(device)).toBe(true);
});
