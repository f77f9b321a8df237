import type { CommandName } from '@/protocol/operations';
import { lastAtEnd, mend } from '@/protocol/mending';
import { sendStep } from '@/protocol/sendReport';
import { partsOfCommand, readUnwritten, storeUnwritten } from '@/protocol/unwritten';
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

/** What is mended, or left out, together. */
const groupOf = (name: string) => `left-over ${ofKeys.includes(name) ? 'keys' : name}`;

/**
 * Writes what the device still has to be told since a page went or a change broke off. Where it is lost over that, what
 * is left waits for the next opening, and the answer is false: later changes must not be undone by it.
 */
export async function writeLeftOver(deviceId: string) {
  const unwritten = readUnwritten(deviceId);
  const device = holdDevice(deviceId);
  const record: object = device.record.value;
  // Another of the device's own profiles has settings of its own.
  if (!unwritten || unwritten.profile !== device.record.value.deviceInfo.currentProfile) return true;
  const { checkRecord } = await import('./recordCheck');
  // The check ties the arguments to their command.
  const send = sendStep as (name: string, deviceId: string, ...args: unknown[]) => Promise<boolean>;
  let isBroken = false;
  const commands = lastAtEnd(deviceId, Object.entries(unwritten.commands), ([name]) => groupOf(name));
  for (const [place, [name, args]] of commands.entries()) {
    const parts = partsOfCommand(name, device.mouseConfig !== undefined) ?? [];
    const given = parts.map((part, at) => {
      const value = args[at];
      // Some commands carry only the fields that change.
      return [part, isRecord(value) ? { ...Reflect.get(record, part), ...value } : (value ?? undefined)];
    });
    const { sound, faults } = checkRecord(Object.fromEntries(given), device, { isOwn: true });
    const isWhole = !faults.length && parts[0] && sound[parts[0]];
    const isOfKeys = ofKeys.includes(name);
    if (!isWhole || (isBroken && isOfKeys)) continue;
    // Whatever happens from here on, the next opening finds it.
    const left = commands.slice(place).filter(([later]) => !isBroken || !ofKeys.includes(later));
    storeUnwritten(deviceId, { ...unwritten, commands: Object.fromEntries(left) });
    try {
      const isMended = await mend(deviceId, groupOf(name), () =>
        send(name, deviceId, ...parts.map((part) => sound[part])),
      );
      isBroken ||= isOfKeys && !isMended;
    } catch (error) {
      console.error('The device can only be told the rest at its next opening', error);
      return false;
    }
  }
  return true;
}
