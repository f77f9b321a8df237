/*
 * Describes the fixed-size blocks of a mouse: its device information, which is only decoded, and
 * the game mode and light settings, which are also encoded. A format joins the read and write
 * commands, the size and both conversions with the record field that they serve. Plain one-byte
 * fields go through offset tables, while words, bit sets and scaled values are handled beside
 * them.
 */
import { byteFields } from '../default/byteFields';
import { versionText } from '../default/deviceInfo';
import { wordAt } from '../frames';
import type { DeviceInfo, MouseGameModeInfo, MouseLedEffect, MouseStorage } from '@/records/deviceRecord';
import { CMD } from './commands';

/** A fixed-size block of the mouse that is kept in one field of its record. */
export interface MouseFormat<Field extends keyof MouseStorage> {
  field: Field;
  read: number;
  write: number;
  size: number;
  decode: (bytes: Uint8Array) => NonNullable<MouseStorage[Field]>;
  /** Values that a stored record lacks are written as 0. */
  encode: (value: Partial<NonNullable<MouseStorage[Field]>>) => Uint8Array;
}

export const INFO_SIZE = 56;
const infoBytes = byteFields({
  romSize: 0,
  workMode: 16,
  batteryLevel: 17,
  chargeStatus: 18,
  currentProfile: 19,
  dpiStep: 22,
  sensorStep: 23,
});

/**
 * The macro space is the word at byte 2 shared out by byte 26, which counts as at least 1 so that
 * a zero there can't divide. The number of profiles is fixed here, not read.
 */
export const decodeMouseInfo = (bytes: Uint8Array): Partial<DeviceInfo> => ({
  ...infoBytes.read(bytes),
  macroSpaceSize: Math.floor(wordAt(bytes, 2) / Math.max(1, bytes[26]!)),
  vid: wordAt(bytes, 4),
  pid: wordAt(bytes, 6),
  version: versionText(bytes[8]!, bytes[9]!),
  manufacturer: wordAt(bytes, 10),
  product: wordAt(bytes, 12),
  serial: wordAt(bytes, 14),
  sensor: wordAt(bytes, 20),
  maxDpiLevel: wordAt(bytes, 24),
  maxProfile: 4,
});

const DPI_LEVELS = Array.from({ length: 8 }, (_, level) => level);
const DPI_SUPPORT = 13;
/**
 * Eight levels of four bytes fill 15 to 46, so the colours follow at 47 and, with three bytes
 * each, end at 70.
 */
const DPI_STEPS = 15;
const DPI_COLORS = 47;
const LIFT_OFF = 75;

/**
 * Bytes 0 and 13 are missing here because they hold one bit for each switch or level.
 */
const parameterBytes = byteFields({
  distanceBoost: 1,
  sleepTime: 2,
  keyDelay: 3,
  reportRate: 4,
  wheelDirection: 5,
  currentDpiIndex: 14,
});
/** In the order of their bits. */
const SWITCHES = ['isMotionSync', 'isLineCorrection', 'isRippleCorrection', 'isEsportsMode'] as const;

export const gameMode: MouseFormat<'gameModeInfo'> = {
  field: 'gameModeInfo',
  read: CMD.GET_GAME_MODE,
  write: CMD.SET_GAME_MODE,
  size: 128,
  decode(bytes) {
    // A first byte of 4 turns on only `isRippleCorrection`, the third name. Reordering the names
    // would change what the bits mean.
    const switches = SWITCHES.map((name, bit) => [name, (bytes[0]! & (1 << bit)) !== 0]);
    return {
      ...(Object.fromEntries(switches) as Pick<MouseGameModeInfo, (typeof SWITCHES)[number]>),
      ...parameterBytes.read(bytes),
      dpiSupport: DPI_LEVELS.map((level) => (bytes[DPI_SUPPORT]! >> level) & 1),
      dpiGroups: DPI_LEVELS.map((level) => {
        // The view runs on to the end of the block, but only its first three bytes are taken.
        const [r = 0, g = 0, b = 0] = bytes.subarray(DPI_COLORS + 3 * level);
        const steps = DPI_STEPS + 4 * level;
        return { x: wordAt(bytes, steps), y: wordAt(bytes, steps + 2), r, g, b };
      }),
      lod: bytes[LIFT_OFF]! / 100,
    };
  },
  // The size comes from `this`, so this has to be called on the format and not as a detached
  // function.
  encode(info) {
    const bytes = new Uint8Array(this.size);
    parameterBytes.write(info, bytes);
    SWITCHES.forEach((name, bit) => (bytes[0]! |= Number(info[name] ?? false) << bit));
    for (const level of DPI_LEVELS) {
      // The levels [1, 0, 1] set bits 0 and 2, which makes 5.
      if (info.dpiSupport?.[level]) bytes[DPI_SUPPORT]! |= 1 << level;
      const { x = 0, y = 0, r = 0, g = 0, b = 0 } = info.dpiGroups?.[level] ?? {};
      // Low byte first: 300 is stored as 44 and 1.
      bytes.set([x, x >> 8, y, y >> 8], DPI_STEPS + 4 * level);
      bytes.set([r, g, b], DPI_COLORS + 3 * level);
    }
    // Without rounding, 0.29 * 100 falls just below 29 and the byte would keep 28.
    bytes[LIFT_OFF] = Math.round((info.lod ?? 0) * 100);
    return bytes;
  },
};

/**
 * Bytes 4 to 7 and those from 15 on have no field, so they are not part of the record.
 */
const lightBytes = byteFields<keyof MouseLedEffect>({
  dpiMode: 0,
  dpiBrightness: 1,
  dpiSpeed: 2,
  dpiBlinkCount: 3,
  mode: 8,
  colorMode: 9,
  brightness: 10,
  speed: 11,
  red: 12,
  green: 13,
  blue: 14,
});

export const ledEffect: MouseFormat<'mouseLedEffect'> = {
  field: 'mouseLedEffect',
  read: CMD.GET_LED_EFFECT,
  write: CMD.SET_LED_EFFECT,
  size: 56,
  decode: (bytes) => lightBytes.read(bytes),
  encode(effect) {
    // A fresh block of zeros, so that fields missing from the effect stay 0.
    const bytes = new Uint8Array(this.size);
    lightBytes.write(effect, bytes);
    return bytes;
  },
};
