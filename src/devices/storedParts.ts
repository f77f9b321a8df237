import type { CommandName } from '@/protocol/operations';
import { sendStep } from '@/protocol/sendReport';
import { partsOfCommand, storeUnwritten, takeUnwritten } from '@/protocol/unwritten';
import { devices } from '@/store/deviceTable';
import { holdDevice } from '@/store/heldDevice';
import { isRecord } from '@/utils/isRecord';
import { keptByComputer } from './profiles';

/** A read brings the device's part of the record anew. What the computer added may have been damaged in its store. */
export async function dropDamagedParts(deviceId: string) {
  const { checkRecord } = await import('./recordCheck');
  const device = holdDevice(deviceId);
  const record = device.record.value;
  const added = Object.fromEntries(keptByComputer.map((part) => [part, record[part]]));
  for (const { part, message } of checkRecord(added, device, { isOwn: true }).faults) {
    console.error(`A part of the record is left out: ${message}`);
    delete record[part];
  }
}

/** What keys do stands in several places: where one of them is refused, those behind it may not go on alone. */
const ofKeys: string[] = [
  'setKeyData',
  'setFnKeyData',
  'setMagneticAxisRT',
  'setMagneticAxisDKSData',
  'setGameMode',
] satisfies CommandName[];

/**
 * Writes what the device still has to be told since a page went or a change broke off. Where that fails, what is left
 * waits for the next opening, and the answer is false: later changes must not be undone by it.
 */
export async function writeLeftOver(deviceId: string) {
  const unwritten = takeUnwritten(deviceId);
  const device = holdDevice(deviceId);
  const hid = devices.get(deviceId)?.device;
  const record: object = device.record.value;
  // Another of the device's own profiles has settings of its own.
  if (!unwritten || unwritten.profile !== device.record.value.deviceInfo.currentProfile) return true;
  const { checkRecord } = await import('./recordCheck');
  // The check ties the arguments to their command.
  const send = sendStep as (name: string, deviceId: string, ...args: unknown[]) => Promise<unknown>;
  let isBroken = false;
  const commands = Object.entries(unwritten.commands);
  for (const [place, [name, args]] of commands.entries()) {
    const parts = partsOfCommand(name, device.mouseConfig !== undefined) ?? [];
    const given = parts.map((part, at) => {
      const value = args[at];
      // Some commands carry only the fields that change.
      return [part, isRecord(value) ? { ...Reflect.get(record, part), ...value } : (value ?? undefined)];
    });
    const { sound, faults } = checkRecord(Object.fromEntries(given), device, { isOwn: true });
    const isWhole = !faults.length && parts[0] && sound[parts[0]];
    if (!isWhole || (isBroken && ofKeys.includes(name))) continue;
    // One that went and came back is another object, and has to be read again.
    const isThere = () => hid?.opened === true && devices.get(deviceId)?.device === hid;
    if (isThere() && (await send(name, deviceId, ...parts.map((part) => sound[part])))) continue;
    const isRefused = isThere();
    // What a device refuses for good must not keep it closed.
    if (isRefused && (unwritten.isRefused || !ofKeys.includes(name))) {
      isBroken ||= ofKeys.includes(name);
      continue;
    }
    storeUnwritten(deviceId, {
      ...unwritten,
      commands: Object.fromEntries(commands.slice(place)),
      isRefused,
    });
    return false;
  }
  return true;
}
