import { recordOfDevice } from '@/store/protocolStore';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { wordAt } from '../frames';
import type { DeviceInfo, GameModeInfo } from '@/records/deviceRecord';
import { contentOf, transferPackets } from '../transport';
import { byteFields } from './byteFields';
import { CMD } from './commands';
import { readRecord, writeRecord, type RecordFormat } from './records';

const INFO_SIZE = 48;
/** Macro memory of the models that don't tell theirs. */
const USUAL_MACRO_SPACE = 512;

const infoBytes = byteFields({
  romSize: 0,
  workMode: 16,
  batteryLevel: 17,
  chargeStatus: 18,
  currentProfile: 19,
  tftDirection: 28,
  rtPrecision: 29,
  frameVersion: 30,
  lightingVersion: 31,
  firmwareStatus: 32,
  maxProfile: 33,
  tftColorByteOrder: 35,
});

/** The whole part is one byte, the hundredths are two decimal digits in the other. */
export const versionText = (hundredths: number, whole: number) =>
  ((whole * 100 + (hundredths >> 4) * 10 + (hundredths & 0x0f)) / 100).toFixed(2);

export function decodeDeviceInfo(
  bytes: Uint8Array,
  config?: Pick<KeyboardConfig, 'macroConfig'>,
): DeviceInfo {
  const word = (place: number) => wordAt(bytes, place);
  return {
    ...infoBytes.read(bytes),
    macroSpaceSize: config?.macroConfig?.isGetMaxMacroSpaceSize ? word(2) : USUAL_MACRO_SPACE,
    vid: word(4),
    pid: word(6),
    version: versionText(bytes[8]!, bytes[9]!),
    sensor: word(10),
    manufacturer: word(12),
    product: word(14),
    axisInfo: word(20),
    tftMaxFrames: word(22),
    gifMaxFrames: word(24),
    ledMaxFrames: word(26),
  };
}

/** Reads what the device is; a probe leaves its record alone by turning `isStored` off. */
export async function getDeviceInfo(
  device: HIDDevice,
  isStored = true,
  config?: Pick<KeyboardConfig, 'macroConfig'>,
): Promise<DeviceInfo> {
  const record = isStored ? recordOfDevice(device) : undefined;
  const answers = await transferPackets(device, { cmd: CMD.GET_DEVICE_INFO, contentSize: INFO_SIZE });
  const info = decodeDeviceInfo(contentOf(answers, INFO_SIZE), config);
  if (record) record.storage.deviceInfo = info;
  return info;
}

const GAME_MODE_SIZE = 56;

const gameModeBytes = byteFields({
  fnSwitch: 2,
  sleepTime: 3,
  keyDelay: 4,
  reportRate: 5,
  systemMode: 6,
  tftDisplayTime: 7,
  stabilityMode: 11,
  autoCalibration: 14,
  singleKeyWakeup: 15,
  pushButtonMode: 16,
  nkroSwitch: 17,
  powerMode: 20,
  officeMode: 23,
});

const gameMode: RecordFormat<'gameModeInfo'> = {
  field: 'gameModeInfo',
  read: CMD.GET_GAME_MODE,
  write: CMD.SET_GAME_MODE,
  size: GAME_MODE_SIZE,
  decode: (bytes) => ({
    ...gameModeBytes.read(bytes),
    isDisableWinKey: (bytes[1]! & 1) !== 0,
    isDisableAltTab: (bytes[1]! & 2) !== 0,
    isDisableAltF4: (bytes[1]! & 4) !== 0,
    topDeadZone: bytes[8]! / 100,
    bottomDeadZone: bytes[9]! / 100,
    wirelessReportRate: wordAt(bytes, 18),
  }),
  // Records stored by earlier versions may lack any field.
  encode(info: Partial<GameModeInfo>) {
    const bytes = new Uint8Array(GAME_MODE_SIZE);
    gameModeBytes.write(info, bytes);
    bytes[1] =
      Number(info.isDisableWinKey ?? 0) |
      (Number(info.isDisableAltTab ?? 0) << 1) |
      (Number(info.isDisableAltF4 ?? 0) << 2);
    bytes[8] = Math.round((info.topDeadZone ?? 0) * 100);
    bytes[9] = Math.round((info.bottomDeadZone ?? 0) * 100);
    bytes.set([info.wirelessReportRate ?? 0, (info.wirelessReportRate ?? 0) >> 8], 18);
    return bytes;
  },
};

/** Reads the device settings. */
export const getGameMode = (device: HIDDevice) => readRecord(device, gameMode);

/** Writes the device settings. */
export const setGameMode = (device: HIDDevice, _config: unknown, info: GameModeInfo) =>
  writeRecord(device, gameMode, info);
