import { sendStep } from '@/protocol/sendReport';
import { keepUnwritten, partsOfCommand, takeUnwritten } from '@/protocol/unwritten';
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

/** Writes what the user had changed when the page went before the device had it. */
export async function writeLeftOver(deviceId: string) {
  const unwritten = takeUnwritten(deviceId);
  const device = holdDevice(deviceId);
  const hid = devices.get(deviceId)?.device;
  const record: object = device.record.value;
  // Another of the device's own profiles has settings of its own.
  if (!unwritten || unwritten.profile !== device.record.value.deviceInfo.currentProfile) return;
  const { checkRecord } = await import('./recordCheck');
  // The check ties the arguments to their command.
  const send = sendStep as (name: string, deviceId: string, ...args: unknown[]) => Promise<unknown>;
  for (const [name, args] of Object.entries(unwritten.commands)) {
    const parts = partsOfCommand(name, device.mouseConfig !== undefined) ?? [];
    const given = parts.map((part, at) => {
      const value = args[at];
      // Some commands carry only the fields that change.
      return [part, isRecord(value) ? { ...Reflect.get(record, part), ...value } : (value ?? undefined)];
    });
    const { sound, faults } = checkRecord(Object.fromEntries(given), device, { isOwn: true });
    const isWhole = !faults.length && parts[0] && sound[parts[0]];
    if (!isWhole || (await send(name, deviceId, ...parts.map((part) => sound[part])))) continue;
    // A device that is lost once more still has to be told.
    if (!hid?.opened) keepUnwritten(deviceId, name, args);
  }
}
