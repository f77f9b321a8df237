import type { DeviceStorage } from '@/records/deviceRecord';
import { isRecord } from '@/utils/isRecord';

const isListOf = (isItem: (item: unknown) => boolean, value: unknown) =>
  Array.isArray(value) && value.every(isItem);
const isKeyRow = (row: unknown) => isListOf(isRecord, row);
const isMacro = (macro: unknown) => isRecord(macro) && isListOf(isRecord, macro.actions);

/**
 * Whether a stored value can stand for a device until it was read: the program shows its keys and macros from the
 * start. Everything else comes anew from the device.
 */
export const isDeviceRecord = (value: unknown): value is DeviceStorage =>
  isRecord(value) &&
  isRecord(value.deviceInfo) &&
  isListOf(isKeyRow, value.keyList) &&
  isListOf(isKeyRow, value.fnKeyList ?? []) &&
  isListOf(isMacro, value.macroDataList ?? []);
