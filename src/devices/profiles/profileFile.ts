import type { KeyRows } from '@/config/deviceConfig';
import type { DeviceStorage } from '@/config/protocols/records';
import { devices } from '@/store/deviceTable';
import { isRecord } from '@/utils/isRecord';
import { DEFAULT_PROFILE_NAME, type Profile } from './library';

/** Far more than the fullest profile needs. */
const MAX_FILE_SIZE = 2 * 1024 * 1024;

export class OtherDeviceError extends Error {}

type Check = (value: unknown) => boolean;
type Fields = Record<string, unknown>;

const numbers =
  (...fields: string[]): Check =>
  (value) =>
    isRecord(value) && fields.every((field) => Number.isFinite(value[field]));

const listOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check);

const isAction: Check = (action) =>
  action === undefined ||
  (isRecord(action) &&
    typeof action.name === 'string' &&
    typeof action.page === 'string' &&
    [action.value, action.param1, action.param2, action.param3].every(
      (part) => part === undefined || Number.isFinite(part),
    ));

const isAssignable: Check = (key) => numbers('value')(key) && isAction((key as Fields).userKey);
const isMacro: Check = (macro) =>
  numbers('macroId')(macro) && listOf(numbers('actionType', 'keyCode', 'delay'))((macro as Fields).actions);
const isAreaLight = numbers('mode', 'red', 'green', 'blue', 'colorMode', 'brightness', 'speed');
const states = ['action1States', 'action2States', 'action3States', 'action4States'];

/** The parts of a record that a file may bring, each with what it has to look like. */
const checks: Partial<Record<keyof DeviceStorage, Check>> = {
  protocol: (value) => typeof value === 'string',
  gameModeInfo: isRecord,
  keyList: listOf(listOf(isAssignable)),
  fnKeyList: listOf(listOf(isAssignable)),
  wheelKeys: listOf(isAssignable),
  buttonList: listOf(isAssignable),
  ledEffect: numbers('mode', 'red', 'green', 'blue', 'colorMode', 'brightness', 'speed', 'direction'),
  customLedData: listOf(numbers('red', 'green', 'blue')),
  lightBoxData: isAreaLight,
  sideLightData: isAreaLight,
  mouseLedEffect: isAreaLight,
  ledData: numbers('type', 'mode', 'dotMatrixMode', 'brightness'),
  macroDataList: listOf(isMacro),
  magneticAxisRT: listOf(numbers('axisType', 'triggerKeyStroke', 'pressRT', 'releaseRT')),
  magneticAxisRTConfig: (value) => isRecord(value) && typeof value.currentModeName === 'string',
  magneticAxisDKS: listOf(
    (slot) =>
      numbers('index', 'action1', 'action2', 'action3', 'action4')(slot) &&
      states.every((name) => listOf(Number.isFinite)((slot as Fields)[name])),
  ),
  triggerData: listOf(numbers('triggerPoint', 'releasePoint', 'axisType')),
  musicDiyConfig: (value) => isRecord(value) && Array.isArray(value.shapes),
  aiLightingKeyboardLayout: numbers('x', 'y', 'width', 'height', 'rotation'),
};

const slotsOf = (rows: KeyRows = []) => rows.map((row) => row.map((key) => key.value).join()).join(';');

/** Reads a profile from a file that was exported for the same device; throws when the file is anything else. */
export async function readProfileFile(file: Blob, deviceId: string): Promise<Omit<Profile, 'deviceInfo'>> {
  if (file.size > MAX_FILE_SIZE) throw new Error('The file is too large for a profile');
  const content: unknown = JSON.parse(await file.text());
  if (!isRecord(content) || !isRecord(content.profile) || typeof content.deviceId !== 'string') {
    throw new Error('The file holds no profile');
  }
  if (content.deviceId !== deviceId) throw new OtherDeviceError(`The profile is for "${content.deviceId}"`);

  const { profile } = content;
  const parts = Object.entries(checks).filter(([name]) => profile[name] !== undefined);
  const wrong = parts.find(([name, check]) => !check(profile[name]))?.[0];
  if (wrong) throw new Error(`The profile's "${wrong}" is damaged`);

  const name = typeof profile.profileName === 'string' ? profile.profileName.trim() : '';
  const read = {
    ...Object.fromEntries(parts.map(([part]) => [part, profile[part]])),
    profileName: name || DEFAULT_PROFILE_NAME,
  } as Profile;
  const layout = slotsOf(devices.get(deviceId)?.keyboardConfig?.keyList);
  const layers = [read.keyList, ...(read.fnKeyList ? [read.fnKeyList] : [])];
  if (layout && layers.some((rows) => slotsOf(rows) !== layout)) {
    throw new Error('The profile has another key layout');
  }
  return read;
}
