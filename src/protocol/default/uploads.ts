import { recordOfDevice } from '@/store/protocolStore';
import { buildFrameDelayTable } from '@/utils/pixels';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { REQUEST_MARK } from '../frames';
import type { Rgb } from '@/records/deviceRecord';
import { findCompanions, reportSizeOf, transferPackets, type Bytes } from '../transport';
import { CMD } from './commands';
import { percentOf } from './progress';
import { answerTimeout } from './records';
import { succeeds } from './succeeds';

type Connection = Pick<KeyboardConfig, 'connectType'>;
type OnProgress = (percent: number) => void;

const HEADER_SIZE = 8;
/** Reports of an upload interface that doesn't declare its size. */
const LARGE_REPORT = 4104;
const MAX_PACKETS = 0xffff;

const bigEndian = (word: number) => [word >> 8, word];
const littleEndian = (word: number) => [word, word >> 8];

/** What sets one kind of upload apart: its command, and how its packets are numbered. */
interface UploadFormat {
  cmd: number;
  responseCmd?: number;
  word: (value: number) => number[];
  /** The last two bytes of every packet's header. */
  mark?: number[];
  /** The answer repeats the number of its packet. */
  isNumbered?: boolean;
}

/** The interface for large uploads; undefined when the page has none, or none that is surely this device's. */
async function companionOf(device: HIDDevice): Promise<HIDDevice | undefined> {
  const [companion, other] = await findCompanions(device);
  if (!companion || other) {
    console.warn(`"${device.productName}" has ${other ? 'several' : 'no'} interfaces for large uploads`);
    return undefined;
  }
  if (!companion.opened) await companion.open();
  return companion;
}

/** Over the cable, uploads go to an interface of their own. */
const uploadTarget = async (device: HIDDevice, { connectType }: Connection) =>
  connectType === 'USB' ? companionOf(device) : device;

/** Whether animations can be sent; what they replace had better stay otherwise. */
export const canUpload = async (device: HIDDevice, config: Connection): Promise<boolean> =>
  (await uploadTarget(device, config)) !== undefined;

/** Whether uploads could reach another device of the same model. */
export const hasUploadTwin = async (device: HIDDevice, { connectType }: Connection): Promise<boolean> =>
  connectType === 'USB' && (await findCompanions(device)).length > 1;

async function upload(
  target: HIDDevice,
  { cmd, responseCmd, word, mark = [0, 0], isNumbered = false }: UploadFormat,
  payload: Uint8Array,
  onProgress?: OnProgress,
): Promise<true> {
  const reportSize = reportSizeOf(target, LARGE_REPORT);
  const contentSize = reportSize - HEADER_SIZE;
  const total = Math.ceil(payload.length / contentSize);
  if (total > MAX_PACKETS) throw new RangeError(`${total} packets are more than an upload can number`);

  for (let packet = 0; packet < total; packet++) {
    await transferPackets(target, {
      cmd,
      responseCmd,
      reportSize,
      contentSize,
      customHeader: [REQUEST_MARK, cmd, ...word(packet), ...word(total), ...mark],
      data: payload.subarray(packet * contentSize, (packet + 1) * contentSize),
      timeout: 2000,
      ...(isNumbered && {
        addrStart: packet,
        checkAddr: true,
        parseAddr: (report: Uint8Array) => (report[2]! << 8) | report[3]!,
      }),
    });
    onProgress?.(percentOf(packet + 1, total));
  }
  return true;
}

function join(head: Bytes, body: Bytes) {
  const bytes = new Uint8Array(head.length + body.length);
  bytes.set(head);
  bytes.set(body, head.length);
  return bytes;
}

const colorBytes = (colors: Rgb[]) => colors.flatMap(({ r, g, b }) => [r, g, b]);

/** Uploads an animation of the key lights: its head, then the colours of all lit keys, frame by frame. */
export async function setGifLighting(
  device: HIDDevice,
  config: Connection,
  head: Bytes,
  colors: Rgb[],
  onProgress?: OnProgress,
): Promise<true> {
  const { info } = recordOfDevice(device);
  const target = (await uploadTarget(device, config)) ?? device;
  const isNumbered = config.connectType === '2.4G' && info.frameVersion === 1;
  const format = { cmd: CMD.SET_LED_DATA, word: bigEndian, isNumbered };
  return upload(target, format, join(head, colorBytes(colors)), onProgress);
}

/** Uploads an animation of the dot-matrix screen: its head, then the colours of all pixels, frame by frame. */
export async function setLedUserAnimation(
  device: HIDDevice,
  config: Connection,
  head: Bytes,
  colors: Rgb[],
  onProgress?: OnProgress,
): Promise<boolean> {
  const target = await uploadTarget(device, config);
  if (!target) return false;
  const format = { cmd: CMD.SET_LED_USER_ANIMATION, word: bigEndian };
  return upload(target, format, join(head, colorBytes(colors)), onProgress);
}

/** Uploads an animation of the TFT screen. */
export const setTftUserAnimation = (
  device: HIDDevice,
  config: Connection,
  delays: Bytes,
  frames: Bytes,
  onProgress?: OnProgress,
) =>
  succeeds('Uploading the animation', async () => {
    if (!delays.length || !frames.length) throw new Error('The animation is empty');
    const target = await uploadTarget(device, config);
    if (!target) return false;
    const format = {
      cmd: CMD.SET_TFT_USER_ANIMATION,
      responseCmd: CMD.SET_LED_USER_ANIMATION,
      word: littleEndian,
      mark: [0x50, 0x06],
    };
    return upload(target, format, join(buildFrameDelayTable(delays), frames), onProgress);
  });

/** Uploads a picture of the TFT screen under its number. */
export const setTftMaterial = (
  device: HIDDevice,
  config: Connection,
  materialId: number,
  picture: Bytes,
  onProgress?: OnProgress,
) =>
  succeeds('Uploading the picture', async () => {
    if (!Number.isInteger(materialId) || materialId < 0 || materialId > 0xffff)
      throw new RangeError(`There is no picture number ${materialId}`);
    if (!picture.length) throw new Error('The picture is empty');
    const target = await uploadTarget(device, config);
    if (!target) return false;
    const format = { cmd: CMD.SET_TFT_MATERIAL, word: littleEndian, mark: littleEndian(materialId) };
    return upload(target, format, Uint8Array.from(picture), onProgress);
  });

/** Shows one live frame on the dot-matrix screen. */
export const setLedSyncAnimation = (
  device: HIDDevice,
  _config: unknown,
  frame: Bytes,
  usesCompanion = false,
) =>
  succeeds('Sending the live frame', async () => {
    if (!frame.length) throw new Error('The frame is empty');
    const { info } = recordOfDevice(device);
    const target = usesCompanion ? await companionOf(device) : device;
    if (!target) return false;
    await transferPackets(target, {
      cmd: CMD.SET_LED_DATA,
      responseCmd: usesCompanion ? CMD.SET_LED_USER_ANIMATION : CMD.SET_LED_DATA,
      contentSize: frame.length,
      data: frame,
      timeout: answerTimeout(info),
    });
    return true;
  });

/** Shows an animation that the TFT screen brings along; the screen need not answer. */
export const setTftBuiltInIndex = (device: HIDDevice, config: Connection, index: number) =>
  succeeds('Choosing the built-in animation', async () => {
    if (!Number.isInteger(index) || index < 0) throw new RangeError(`There is no animation ${index}`);
    const { info } = recordOfDevice(device);
    const target = await uploadTarget(device, config);
    if (!target) return false;
    await transferPackets(target, {
      cmd: CMD.SET_TFT_BUILT_IN_INDEX,
      contentSize: 1,
      data: [index],
      timeout: answerTimeout(info, 50),
      maxRetries: 0,
    });
    return true;
  });
