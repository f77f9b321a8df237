import * as v from 'valibot';
import { macroSchema, type DeviceInfo, type MacroData } from '@/records/deviceRecord';
import { usePersistedRef } from '@/store/persisted';
import { recordOf, recordOfDevice, type DeviceRecord } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { reportLinkLoss } from './engine';
import { atEndOfMending, comesLast, mend } from './mending';
import {
  ENTRY_SIZE,
  holdsMacros,
  macroSlots,
  readMacros,
  writeMacros,
  type ReadMemory,
  type WriteMemory,
} from './macroMemory';

/**
 * Keeps a device's macros whole: a write renews their table and their steps one after the other, and what breaks off in
 * between would leave macros that play another one's steps.
 */
interface MacroMemory {
  slots: number;
  read: ReadMemory;
  write: WriteMemory;
}

const profileOf = ({ currentProfile = 0 }: Partial<DeviceInfo>) => currentProfile;

/** What each of a device's own profiles has, by its last read or whole write. The record may hold more. */
const taken = new Map<string, MacroData[]>();
const placeOf = (deviceId: string, profile: number) => `${deviceId}/${profile}`;
export const macrosOnDevice = (deviceId: string) =>
  taken.get(placeOf(deviceId, profileOf(recordOf(deviceId).value.deviceInfo)));

/** What a write is replacing, by the device's own profile: it stays here until that write or the device is whole. */
const replacedMacros = (deviceId: string) =>
  usePersistedRef<Record<number, MacroData[]>>(`${deviceId}-replaced-macros`, {}, (stored) =>
    v.is(v.record(v.string(), v.array(macroSchema(macroSlots.keyboard))), stored),
  );

/** After a reset nothing is to come back. */
export function forgetReplacedMacros(device: HIDDevice) {
  const record = recordOfDevice(device);
  delete replacedMacros(record.deviceId).value[profileOf(record.info)];
}

/** The device has just these macros. */
function settle({ deviceId, storage }: DeviceRecord, profile: number, macros: MacroData[]) {
  taken.set(placeOf(deviceId, profile), plainCopy(macros));
  storage.macroDataList = macros;
}

async function putBack({ slots, read, write }: MacroMemory, macros: MacroData[]) {
  // A write that broke off at once or only lacks its last answer needs no other one.
  if (!(await holdsMacros(slots, read, macros))) await writeMacros(slots, write, macros);
}

/** Reads all macros, after it brought back those that a write left half replaced, where the device takes them. */
export async function readWholeMacros(device: HIDDevice, memory: MacroMemory): Promise<MacroData[]> {
  const record = recordOfDevice(device);
  const profile = profileOf(record.info);
  const broughtBack = replacedMacros(record.deviceId).value[profile];
  // Half replaced as they are, they aren't worth reading: their lengths may be any.
  if (broughtBack && comesLast(record.deviceId, 'setMacroData')) return record.storage.macroDataList ?? [];
  const isWhole =
    !broughtBack ||
    (await holdsMacros(memory.slots, memory.read, broughtBack)) ||
    (await mend(record.deviceId, 'setMacroData', () => writeMacros(memory.slots, memory.write, broughtBack)));
  // Names are kept on the computer.
  const named = [...(record.storage.macroDataList ?? []), ...(broughtBack ?? [])];
  const macros = await readMacros(memory.slots, memory.read, named);
  const forget = () => delete replacedMacros(record.deviceId).value[profile];
  if (isWhole) forget();
  else atEndOfMending(record.deviceId, forget);
  settle(record, profile, macros);
  return macros;
}

/** Writes all macros anew. After a failure those before them come back: now, or when the device is read again. */
export async function replaceMacros(
  device: HIDDevice,
  memory: MacroMemory,
  macros: MacroData[],
): Promise<true> {
  const record = recordOfDevice(device);
  const profile = profileOf(record.info);
  const replaced = replacedMacros(record.deviceId).value;
  const before = taken.get(placeOf(record.deviceId, profile));
  const write: WriteMemory = (...part) => {
    if (before) replaced[profile] ??= plainCopy(before);
    return memory.write(...part);
  };
  try {
    await writeMacros(memory.slots, write, macros);
  } catch (error) {
    const old = replaced[profile];
    if (device.opened && old) {
      try {
        // One that has fallen silent isn't waited for once more.
        await memory.read(0, ENTRY_SIZE, 0);
        await putBack(memory, old);
        delete replaced[profile];
      } catch (trouble) {
        console.error('The macros can only be brought back at the next opening', trouble);
        reportLinkLoss(device);
      }
    }
    throw error;
  }
  delete replaced[profile];
  settle(record, profile, macros);
  return true;
}
