import { REQUEST_MARK, wordAt } from '../frames';
import { contentOf, isAbortError, reportSizeOf, transferPackets } from '../transport';
import { CMD, NO_ANSWER } from './commands';
import { versionText } from './deviceInfo';
import { percentOf } from './progress';

export interface DeviceSystemInfo {
  bootloaderVersion: number;
  appVersion: number;
  manufacturer: number;
  product: number;
  runningArea: 'app' | 'boot' | 'unknown';
  workMode: number;
}

export interface FirmwareResult {
  ok: boolean;
  status: number;
  detail: number;
}

export interface FirmwareOptions {
  onProgress?: (percent: number) => void;
  abortSignal?: AbortSignal;
}

const RUNNING_AREAS: Record<number, DeviceSystemInfo['runningArea']> = { 0x10: 'app', 0x30: 'boot' };

/** These commands have a header of their own, which may carry up to six bytes. */
const request = (
  device: HIDDevice,
  cmd: number,
  parameters: number[] = [],
  contentSize = 24,
  maxRetries = 3,
) =>
  transferPackets(device, {
    cmd,
    contentSize,
    customHeader: Uint8Array.from({ length: 8 }, (_, at) => [REQUEST_MARK, cmd, ...parameters][at] ?? 0),
    timeout: 2000,
    maxRetries,
  });

/** Asks which program the device runs, and which versions it has. */
export async function getDeviceSystemInfo(device: HIDDevice): Promise<DeviceSystemInfo> {
  const bytes = contentOf(await request(device, CMD.OTA_GET_DEVICE_SYSTEM_INFO, [], 56), 10);
  const version = (place: number) => Number(versionText(bytes[place]!, bytes[place + 1]!));
  return {
    bootloaderVersion: version(0),
    appVersion: version(2),
    manufacturer: wordAt(bytes, 4),
    product: wordAt(bytes, 6),
    runningArea: RUNNING_AREAS[bytes[8]!] ?? 'unknown',
    workMode: bytes[9]!,
  };
}

/** Asks the device whether it takes firmware made for this manufacturer and product. */
export async function verifyFirmwareInfo(
  device: HIDDevice,
  manufacturer: number,
  product: number,
): Promise<{ ok: boolean; status: number }> {
  const codes = [manufacturer >> 8, manufacturer, product >> 8, product];
  const [answer] = await request(device, CMD.OTA_VERIFY_FIRMWARE_INFO, codes, 24, 0);
  return { ok: answer?.[2] === 1, status: answer?.[2] ?? NO_ANSWER };
}

/** Restarts the device into its boot program. */
export async function enterDeviceBoot(device: HIDDevice): Promise<boolean> {
  return (await request(device, CMD.OTA_DEVICE_ENTER_BOOT)).length > 0;
}

/** Reads the serial number; empty when the device has none. */
export async function getDeviceSn(device: HIDDevice): Promise<string> {
  const [answer] = await request(device, CMD.OTA_GET_DEVICE_SN, [], 56);
  if (!answer) return '';
  const text = answer.subarray(8, 8 + Math.min(answer[2] || 8, 56));
  return new TextDecoder().decode(text).replace(/\0+$/, '');
}

/** Makes the device run the application of another partition, 1 or 2. */
export async function switchAppPartition(device: HIDDevice, partition: number): Promise<boolean> {
  const [answer] = await request(device, CMD.OTA_SWITCH_APP_PARTITION, [partition === 1 ? 0x41 : 0x42]);
  return answer?.[2] === 0;
}

const SECTOR = 4096;
const PACKET_HEADER_SIZE = 9;
const MAX_PACKETS = 0xffff;

/** CRC-16 with the polynomial 0x1021 and the initial value 0xFFFF, neither reflected nor inverted. */
export function crc16CcittFalse(bytes: Uint8Array): number {
  let crc = 0xffff;
  for (const byte of bytes) {
    crc ^= byte << 8;
    for (let bit = 0; bit < 8; bit++) crc = (crc << 1) ^ (crc & 0x8000 ? 0x11021 : 0);
  }
  return crc;
}

/** Cuts an image so that no chunk crosses the end of a sector. */
export function cutFirmware(size: number, chunkSize: number): { start: number; end: number }[] {
  const chunks = [];
  for (let start = 0; start < size;) {
    const sectorEnd = (Math.floor(start / SECTOR) + 1) * SECTOR;
    const end = Math.min(start + chunkSize, sectorEnd, size);
    chunks.push({ start, end });
    start = end;
  }
  return chunks;
}

/** Sends a firmware image; the device checks and confirms it sector by sector. */
export async function sendFirmwareInfo(
  device: HIDDevice,
  image: Uint8Array,
  { onProgress, abortSignal }: FirmwareOptions = {},
): Promise<FirmwareResult> {
  const contentSize = reportSizeOf(device) - PACKET_HEADER_SIZE;
  const chunks = cutFirmware(image.length, contentSize);
  const total = chunks.length;
  if (!total) throw new Error('The firmware data must not be empty');
  if (total > MAX_PACKETS) throw new RangeError(`The total number of packets must not exceed ${MAX_PACKETS}`);

  async function sendChunk({ start, end }: { start: number; end: number }, number: number) {
    const endsSector = end % SECTOR === 0 || end === image.length;
    const isAnswered = number === 1 || endsSector;
    const sectorStart = Math.floor((end - 1) / SECTOR) * SECTOR;
    const crc = endsSector ? crc16CcittFalse(image.subarray(sectorStart, end)) : 0xffff;
    const words = [number, total].flatMap((word) => [word >> 8, word]);
    const [answer] = await transferPackets(device, {
      cmd: CMD.OTA_SEND_FIRMWARE_INFO,
      contentSize,
      headerCount: PACKET_HEADER_SIZE,
      customHeader: [REQUEST_MARK, CMD.OTA_SEND_FIRMWARE_INFO, ...words, end - start, crc >> 8, crc],
      data: image.subarray(start, end),
      timeout: isAnswered ? 600 : 2,
      maxRetries: isAnswered ? 2 : 0,
      abortSignal,
    });
    const status = answer?.[2] ?? (isAnswered ? NO_ANSWER : 0);
    return { ok: status === 0, status, detail: answer?.[3] ?? 0 };
  }

  let result: FirmwareResult = { ok: false, status: NO_ANSWER, detail: NO_ANSWER };
  for (const [index, chunk] of chunks.entries()) {
    const number = index + 1;
    try {
      result = await sendChunk(chunk, number);
    } catch (error) {
      if (isAbortError(error)) console.warn(`The firmware transfer was cancelled at packet ${number}`);
      else console.error(`Firmware packet ${number} failed`, error);
      return { ok: false, status: NO_ANSWER, detail: NO_ANSWER };
    }
    if (!result.ok) {
      console.error(
        `The device refused firmware packet ${number} with status 0x${result.status.toString(16)}`,
      );
      return result;
    }
    onProgress?.(percentOf(number, total));
  }
  return result;
}
