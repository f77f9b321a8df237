/*
 * Sends colour frames to a simulated keyboard or receiver and checks the raw reports that arrive,
 * then reads the colours back through the matching call. One frame of 84 white keys serves both
 * the cable and the radio forms, so the expected report counts follow from its size. The other
 * tests cover a failed send, the loudness report and a read of no keys.
 */
import { describe, expect, it } from 'vitest';
import { kavri8k, receiver } from '~sim/index';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import {
  getAllLightsRGB,
  getAllLightsRGB24G,
  getAllLightsRGB24G64Byte,
  setMusicData,
  setMusicDataV1,
} from './liveColors';

const keyCount = 84;
const frame = Array.from({ length: keyCount }, (_, key) => [key, 255, 255, 255]).flat();
const headers = (reports: Uint8Array[]) => reports.map((report) => Array.from(report.subarray(0, 8)));

describe('a frame of live colours', () => {
  it('goes over the cable with the slots of its keys', async () => {
    const { keyboard, device, config } = await openKeyboard(kavri8k());
    // The first key becomes slot 100, which shows that the cable form goes by the slot in the
    // frame and not by the position.
    expect(await setMusicData(device, config, [100, 10, 20, 30, ...frame.slice(4)], 7)).toBe(true);
    const sent = headers(keyboard.received());
    // 84 keys of 4 bytes make 336 bytes, and a report carries 24, which gives 14.
    expect(sent).toHaveLength(14);
    expect(sent[0]).toEqual([0xaa, 0x32, 24, 0, 0, 7, 0, 0]);
    // The last report starts at 13 * 24 = 312, so its address needs a second byte, and byte 6
    // marks the end.
    expect(sent[13]).toEqual([0xaa, 0x32, 24, 312 & 0xff, 1, 7, 1, 0]);
    expect((await getAllLightsRGB(device))[100]).toEqual({ ledId: 100, red: 10, green: 20, blue: 30 });
  });

  it.each([
    {
      reportSize: 64 as const,
      lightingVersion: 1,
      expected: [0, 56, 112].map((at) => [0xaa, 0x3c, 56, at, 0, 7, Number(at === 112), 0]),
    },
    {
      reportSize: 32 as const,
      lightingVersion: 0,
      expected: [0, 1, 2, 3, 4, 5].map((packet) => [0xaa, 0x35, packet, 7, 255, 255, 255, 255]),
    },
  ])('goes to a receiver of $reportSize-byte reports in order of its keys', async (form) => {
    const { reportSize, lightingVersion, expected } = form;
    const { keyboard, device, config, record } = await openKeyboard(
      receiver({ lightingVersion }, reportSize),
      {
        connectType: '2.4G',
      },
    );
    // The sender picks the packet form by this version, so it must be in the record before the
    // frame goes out.
    record.value.deviceInfo = { lightingVersion };
    // The radio link may lose packets: the others follow all the same.
    keyboard.loseAnswers({ count: 2 });
    expect(await setMusicData(device, config, frame, 7)).toBe(true);
    expect(headers(keyboard.received())).toEqual(expected);

    // Pairs hold only 5, 6 and 5 bits a colour, so 255 comes back as 248, 252 and 248.
    const white = { red: 248, green: 252, blue: 248 };
    const read =
      reportSize === 64
        ? await getAllLightsRGB24G64Byte(device, config, [20, 1])
        : await getAllLightsRGB24G(device, config, keyCount);
    expect(read.battery).toBe(80);
    expect(read.allLightsRgb).toHaveLength(reportSize === 64 ? 2 : keyCount);
    expect(read.allLightsRgb[0]).toEqual(reportSize === 64 ? { ledId: 20, ...white } : white);
  });

  it('that can not be sent is reported', async () => {
    quietConsole();
    const { keyboard, device, config } = await openKeyboard();
    keyboard.unplug();
    expect(await setMusicData(device, config, frame)).toBe(false);
  });
});

it('loudness levels go in one report with a checksum', async () => {
  const { keyboard, device } = await openKeyboard();
  expect(await setMusicDataV1(device, null, 1, 2, 3)).toBe(true);
  // 0xaa + 0x35 + 1 + 2 + 3 = 229, which is 0xe5.
  expect(Array.from(keyboard.received()[0]!)).toEqual([0xaa, 0x35, 0, 1, 2, 3, ...Array(25).fill(0), 0xe5]);
});

it('reading no keys asks nothing', async () => {
  const { keyboard, device, config } = await openKeyboard();
  expect(await getAllLightsRGB24G64Byte(device, config, [])).toEqual({ allLightsRgb: [], battery: 0 });
  expect(keyboard.received()).toEqual([]);
});
