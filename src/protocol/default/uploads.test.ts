/*
 * Runs the upload functions against simulated keyboards and checks what arrived: the interface
 * used, the packet headers and the bytes the firmware kept. The cases cover cable and receiver
 * connections, refused uploads, and a second keyboard of the same model. Most start from a freshly
 * opened keyboard, so logs and stored uploads belong to that case alone.
 */
import { describe, expect, it, vi } from 'vitest';
import { kavri8k, receiver, type SimulatedHid } from '~sim/index';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import {
  hasUploadTwin,
  setGifLighting,
  setLedSyncAnimation,
  setLedUserAnimation,
  setTftBuiltInIndex,
  setTftMaterial,
  setTftUserAnimation,
} from './uploads';

const head = [2, 0, 10, 0];
/**
 * Red differs for every key, so a shifted or swapped colour shows. The 504 colour bytes and the
 * head of 4 make a payload of 508.
 */
const colors = Array.from({ length: 168 }, (_, key) => ({ r: key, g: 1, b: 2 }));
const colorBytes = colors.flatMap(({ r, g, b }) => [r, g, b]);
const headerOf = (report: Uint8Array | undefined) => Array.from(report!.subarray(0, 8));

describe('an upload', () => {
  it.each([
    [setGifLighting, 0x42],
    [setLedUserAnimation, 0x41],
  ])('over the cable takes the large reports of its own interface', async (upload, command) => {
    const { keyboard, device, config } = await openKeyboard();
    expect(await upload(device, config, head, colors)).toBe(true);
    expect(keyboard.log.map(({ port }) => port)).toEqual(['bulk']);
    // The packet number 0 and the total 1 follow the command, high byte first: all 508 bytes fit
    // in one large report.
    expect(headerOf(keyboard.received()[0])).toEqual([0xaa, command, 0, 0, 0, 1, 0, 0]);
    expect(Array.from(keyboard.firmware.uploads.get(command)!.subarray(0, 508))).toEqual([
      ...head,
      ...colorBytes,
    ]);
  });

  it('through a receiver takes its ordinary reports, each answered under its number', async () => {
    quietConsole();
    // Reports of 64 bytes leave 56 after the header, so 508 bytes take ten packets.
    const { keyboard, device, config, record } = await openKeyboard(receiver({ frameVersion: 1 }, 64), {
      connectType: '2.4G',
    });
    // Frame version 1 together with the 2.4G connection makes the upload check the packet number
    // in each answer.
    record.value.deviceInfo = { frameVersion: 1 };
    const onProgress = vi.fn();
    expect(await setGifLighting(device, config, head, colors, onProgress)).toBe(true);
    expect(keyboard.received().map(headerOf)).toEqual(
      Array.from({ length: 10 }, (_, packet) => [0xaa, 0x42, 0, packet, 0, 10, 0, 0]),
    );
    expect(onProgress.mock.calls.flat()).toEqual([10, 20, 30, 40, 50, 60, 70, 80, 90, 99]);
  });

  it('of a TFT animation begins with its delays, a picture carries its number', async () => {
    const { keyboard, device, config } = await openKeyboard();
    // The delay table takes 256 bytes before the 4096 of the frames. With 4096 content bytes a
    // report, these 4352 bytes need two packets, and their numbers go low byte first.
    expect(await setTftUserAnimation(device, config, [10, 10], new Uint8Array(4096).fill(9))).toBe(true);
    // 513 is 0x0201, which ends the header as 1, 2.
    expect(await setTftMaterial(device, config, 513, [1, 2, 3])).toBe(true);
    expect(keyboard.received().map(headerOf)).toEqual([
      [0xaa, 0x50, 0, 0, 2, 0, 0x50, 0x06],
      [0xaa, 0x50, 1, 0, 2, 0, 0x50, 0x06],
      [0xaa, 0x4d, 0, 0, 1, 0, 1, 2],
    ]);
    const uploaded = keyboard.firmware.uploads.get(0x50)!;
    expect(Array.from(uploaded.subarray(0, 4))).toEqual([2, 50, 0, 255]);
    // These places are the edges: the table's last byte, the first and last frame bytes, and the
    // first byte after the upload.
    expect([uploaded[255], uploaded[256], uploaded[4351], uploaded[4352]]).toEqual([255, 9, 9, 0]);
  });

  it('that its packets could not number, or without its interface, sends nothing', async () => {
    quietConsole();
    const { keyboard, device, config } = await openKeyboard(kavri8k());
    const wireless = { connectType: '2.4G' } as const;
    // At 24 content bytes a packet this makes 65536 packets, one more than two bytes can number.
    const tooLong = new Uint8Array(0x10000 * 24);
    expect(await setTftMaterial(device, wireless, 1, tooLong)).toBe(false);
    expect(await setTftMaterial(device, wireless, 0x10000, [1])).toBe(false);
    expect(await setTftUserAnimation(device, wireless, [], [1])).toBe(false);
    // Without the large interface the screen upload gives up, whereas the key lights fall back to
    // the keyboard's own interface.
    keyboard.granted = false;
    expect(await setLedUserAnimation(device, config, head, colors)).toBe(false);
    expect(keyboard.received()).toEqual([]);
    // Two colours keep the payload at 10 bytes, so a single report is expected in the log.
    expect(await setGifLighting(device, config, head, colors.slice(0, 2))).toBe(true);
    expect(keyboard.log.map(({ port }) => port)).toEqual(['vendor']);
  });
});

it('reaches no other keyboard of the model', async () => {
  quietConsole();
  const { keyboard, device, config } = await openKeyboard();
  // With two candidates for the large interface, nothing tells which one belongs to this keyboard,
  // so the screen upload is refused until the twin is unplugged.
  const twin = kavri8k();
  twin.plug((navigator as { hid: unknown }).hid as SimulatedHid);
  expect(await hasUploadTwin(device, config)).toBe(true);
  expect(await setLedUserAnimation(device, config, head, colors)).toBe(false);
  // Those of the keys can take the keyboard's own interface.
  expect(await setGifLighting(device, config, head, colors)).toBe(true);
  expect(keyboard.firmware.uploads.has(0x42)).toBe(true);
  expect(twin.log).toEqual([]);
  twin.unplug();
  expect(await setLedUserAnimation(device, config, head, colors)).toBe(true);
});

// Both routes send the same command but await different answers: the large interface replies with
// the command of the screen animation.
it.each([false, true])(
  'a live frame reaches the dot-matrix screen (through the large reports: %s)',
  async (large) => {
    const { keyboard, device } = await openKeyboard();
    expect(await setLedSyncAnimation(device, null, colorBytes, large)).toBe(true);
    expect(Array.from(keyboard.firmware.screen.subarray(0, 504))).toEqual(colorBytes);
  },
);

it('choosing a built-in animation needs no answer', async () => {
  const { keyboard, device, config } = await openKeyboard();
  // With no retries allowed, a missing answer ends the exchange with an empty list instead of an
  // error, so the choice still counts as made.
  keyboard.silent = true;
  expect(await setTftBuiltInIndex(device, config, 3)).toBe(true);
  // A standard header: length 1, address 0, and a 1 in byte 6 for the last packet; the chosen
  // index 3 follows as content.
  expect(Array.from(keyboard.received()[0]!.subarray(0, 9))).toEqual([0xaa, 0x51, 1, 0, 0, 0, 1, 0, 3]);
});
