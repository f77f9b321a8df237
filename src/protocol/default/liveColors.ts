/*
 * Streams colour frames and loudness levels to the keys and reads back the colours that they show.
 * Over the cable each key travels with its slot; through a receiver colours shrink to two bytes
 * and the slots are dropped. The receiver path splits again by report size and lighting version,
 * each with its own header. Sends report failure as false, while reads let errors reach the
 * caller.
 */
import { recordOfDevice } from '@/store/protocolStore';
import { rgb565ToRgb, rgbToRgb565, splitRgb565 } from '@/utils/pixels';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { REQUEST_MARK } from '../frames';
import type { KeyColor } from '@/records/deviceRecord';
import { buildRequestPacket, contentOf, reportSizeOf, sendOutputReport, transferPackets } from '../transport';
import { CMD } from './commands';
import { decodeKeyColors } from './lighting';
import { answerTimeout } from './records';
import { succeeds } from './succeeds';

/** Four numbers a lit key: its slot, red, green, blue. */
export type KeyColorFrame = number[];

/**
 * `battery` comes from the header of the first answer and is 0 when there was none.
 */
export interface WirelessColors {
  allLightsRgb: KeyColor[];
  battery: number;
}

/** Packets of the wireless streams are numbered in a header of their own. */
const SHORT_HEADER_SIZE = 4;
/** A frame that the radio link loses is not worth waiting for. */
const lossy = { timeout: 10, maxRetries: 0 };

/** The colours as pairs of bytes: the receiver knows the keys by their order. */
function toPairs(frame: KeyColorFrame) {
  // Numbers left over after the last whole group of four are dropped; 84 keys give 336 numbers and
  // 168 bytes.
  const pairs = new Uint8Array(Math.floor(frame.length / 4) * 2);
  for (let at = 0; at < pairs.length; at += 2) {
    // `at` counts output bytes, two a key, so `at * 2` is where the key's group starts: for `at` =
    // 2 this takes numbers 5 to 7 and skips the slot at 4.
    const [r = 0, g = 0, b = 0] = frame.slice(at * 2 + 1, at * 2 + 4);
    pairs.set(splitRgb565(rgbToRgb565({ r, g, b })), at);
  }
  return pairs;
}

const fromPairs = (pairs: Uint8Array): KeyColor[] =>
  Array.from({ length: pairs.length / 2 }, (_, key) => {
    // The first byte of a pair is the high half, so 0xf8 and 0x00 make 0xf800, full red.
    const { r, g, b } = rgb565ToRgb((pairs[key * 2]! << 8) | pairs[key * 2 + 1]!);
    return { red: r, green: g, blue: b };
  });

/** Shows one frame of colours on the keys; `level` goes along with it. */
export const setMusicData = (
  device: HIDDevice,
  { connectType }: Pick<KeyboardConfig, 'connectType'>,
  frame: KeyColorFrame,
  level = 0,
) =>
  succeeds('Sending the music data', async () => {
    const { info } = recordOfDevice(device);
    if (connectType === 'USB') {
      await transferPackets(device, {
        cmd: CMD.GET_LED_DATA,
        contentSize: frame.length,
        data: frame,
        otherHeader: [level],
        timeout: answerTimeout(info, 50),
      });
      return true;
    }

    // From here on the slots are gone, so the frame must list the keys in the receiver's own
    // order. An empty frame sends nothing and still counts as sent.
    const pairs = toPairs(frame);
    const reportSize = reportSizeOf(device);
    // Both conditions must hold: a receiver with 64-byte reports but another lighting version gets
    // the short-header form below.
    if (reportSize === 64 && info.lightingVersion === 1) {
      const payload = reportSize - 8;
      // Each report is a transfer of its own with its byte offset. For 168 bytes the offsets are
      // 0, 56 and 112, and only the last, where 112 + 56 reaches the end, carries the end flag.
      for (let start = 0; start < pairs.length; start += payload) {
        const data = pairs.subarray(start, start + payload);
        await transferPackets(device, {
          cmd: CMD.SET_MUSIC_DATA_24G_64_BYTE,
          contentSize: data.length,
          addrStart: start,
          data,
          otherHeader: [level],
          isNeedLastPacketFlag: start + payload >= pairs.length,
          ...lossy,
        });
      }
      return true;
    }

    const payload = reportSize - SHORT_HEADER_SIZE;
    // `start` moves by whole payloads, so `start / payload` is a whole packet number: 32-byte
    // reports carry 28 bytes, and 168 bytes go as packets 0 to 5.
    for (let start = 0; start < pairs.length; start += payload) {
      await transferPackets(device, {
        cmd: CMD.SET_MUSIC_DATA,
        contentSize: payload,
        headerCount: SHORT_HEADER_SIZE,
        customHeader: [REQUEST_MARK, CMD.SET_MUSIC_DATA, start / payload, level],
        data: pairs.subarray(start, start + payload),
        ...lossy,
      });
    }
    return true;
  });

/** Sends loudness levels in a single report, which is not answered. */
export const setMusicDataV1 = (
  device: HIDDevice,
  _config: unknown,
  first: number,
  second: number,
  third: number,
  levels: number[] = [],
) =>
  succeeds('Sending the music data', async () => {
    const header = [REQUEST_MARK, CMD.SET_MUSIC_DATA, 0, first, second, third];
    // Levels after the 21st are dropped.
    const packet = buildRequestPacket(0, 0, 0, levels.slice(0, 21), reportSizeOf(device), [], header);
    // The sum covers bytes 0 to 30, so it must come after everything else is filled in; storing it
    // in a byte keeps its low eight bits.
    packet[31] = packet.subarray(0, 31).reduce((sum, byte) => sum + byte, 0);
    await sendOutputReport(device, packet);
    return true;
  });

/** Reads the colours that the keys show now, over the cable. */
export async function getAllLightsRGB(
  device: HIDDevice,
  _config?: unknown,
  abortSignal?: AbortSignal,
): Promise<KeyColor[]> {
  // 128 slots of four bytes; the request names each slot in the first byte of its group, so offset
  // 508 holds 127.
  const contentSize = 512;
  const answers = await transferPackets(device, {
    cmd: CMD.GET_ALL_LIGHTS_RGB,
    contentSize,
    data: Uint8Array.from({ length: contentSize }, (_, at) => (at % 4 ? 0 : at / 4)),
    timeout: answerTimeout(recordOfDevice(device).info),
    abortSignal,
  });
  return decodeKeyColors(contentOf(answers, contentSize));
}

/** Reads the colours that the first `keyCount` keys show now, through a receiver. */
export async function getAllLightsRGB24G(
  device: HIDDevice,
  _config: unknown,
  keyCount: number,
  abortSignal?: AbortSignal,
): Promise<WirelessColors> {
  const timeout = answerTimeout(recordOfDevice(device).info);
  const payload = reportSizeOf(device) - SHORT_HEADER_SIZE;
  // The count allows one byte beyond the colours: 84 keys at 28 bytes a packet take ceil(169 / 28)
  // = 7 requests. Even with no keys one request goes out, which still brings the battery level.
  const packetCount = Math.ceil((keyCount * 2 + 1) / payload);
  const answers: Uint8Array[] = [];
  // One request at a time, so the answers are gathered in packet order, which is the order of the
  // keys.
  for (let packet = 0; packet < packetCount; packet++) {
    answers.push(
      ...(await transferPackets(device, {
        cmd: CMD.GET_ALL_LIGHTS_RGB_24G,
        contentSize: payload,
        headerCount: SHORT_HEADER_SIZE,
        customHeader: [REQUEST_MARK, CMD.GET_ALL_LIGHTS_RGB_24G, packet, 0],
        timeout,
        abortSignal,
      })),
    );
  }
  return {
    allLightsRgb: fromPairs(contentOf(answers, keyCount * 2, SHORT_HEADER_SIZE)),
    battery: answers[0]?.[3] ?? 0,
  };
}

/** Reads the colours that these keys show now, through a receiver with large reports. */
export async function getAllLightsRGB24G64Byte(
  device: HIDDevice,
  _config: unknown,
  slots: number[],
  abortSignal?: AbortSignal,
): Promise<WirelessColors> {
  // A battery of 0 here only means that nothing was asked.
  if (!slots.length || reportSizeOf(device, 64) <= 9) return { allLightsRgb: [], battery: 0 };
  // A slot number takes two bytes in the request and its colour two in the answer, so one size
  // serves both.
  const contentSize = slots.length * 2;
  const answers = await transferPackets(device, {
    cmd: CMD.GET_ALL_LIGHTS_RGB_24G_64_BYTE,
    contentSize,
    data: slots.flatMap((slot) => [slot, slot >> 8]),
    checkAddr: true,
    timeout: 2000,
    abortSignal,
  });
  const colors = fromPairs(contentOf(answers, contentSize));
  // Colours come back without slots, in the order asked for, so the index ties each one to its
  // key.
  return {
    allLightsRgb: colors.map((color, index) => ({ ledId: slots[index]!, ...color })),
    battery: answers[0]?.[5] ?? 0,
  };
}
