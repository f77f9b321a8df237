/*
 * Translates three tables of keyboard settings between raw bytes and records: key travel, dynamic
 * keystrokes and trigger stages. Each table is described by a format holding its commands, its
 * size and a decode and encode pair, which the exported functions pass to the shared record reader
 * and writer. Encoding fills a fresh zeroed buffer for the whole table, so whatever the given list
 * leaves out is written as 0. Offsets and bit positions must therefore agree between the two
 * directions.
 */
import { recordOfDevice } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import {
  DKS_SLOTS,
  KEY_SLOTS,
  type DeviceInfo,
  type DksRecord,
  type TravelRecord,
  type TriggerRecord,
} from '@/records/deviceRecord';
import { byteFields } from './byteFields';
import { CMD } from './commands';
import { readRecord, writeRecord, type RecordFormat } from './records';

const TRAVEL_SIZE = 8;

/** Steps a millimetre, by the precision that the device told. */
const stepsOf = ({ rtPrecision = 0 }: Partial<DeviceInfo>) => ({
  stroke: rtPrecision === 2 ? 1000 : 100,
  sensitivity: rtPrecision === 0 ? 100 : 1000,
});

/**
 * Eight bytes a key: type, flags, then three little-endian words for stroke, press and release. A
 * stroke word of 150 reads as 1.5 at precision 0 or 1, while at precision 2 the same distance is
 * 1500.
 */
const travel: RecordFormat<'magneticAxisRT'> = {
  field: 'magneticAxisRT',
  read: CMD.GET_MAGNETIC_AXIS_RT,
  write: CMD.SET_MAGNETIC_AXIS_RT,
  size: KEY_SLOTS * TRAVEL_SIZE,
  decode(bytes, info) {
    const { stroke, sensitivity } = stepsOf(info);
    // The bytes may be a window into a larger buffer; without the offset the view would start at
    // the buffer's beginning.
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    return Array.from({ length: KEY_SLOTS }, (_, slot) => {
      const start = slot * TRAVEL_SIZE;
      const flags = view.getUint8(start + 1);
      return {
        axisType: view.getUint8(start),
        isWholeFast: (flags & 1) !== 0,
        isRivuzadMode: (flags & 2) !== 0,
        triggerKeyStroke: view.getUint16(start + 2, true) / stroke,
        pressRT: view.getUint16(start + 4, true) / sensitivity,
        releaseRT: view.getUint16(start + 6, true) / sensitivity,
      };
    });
  },
  // Needs the same precision as the decoding, or the distances come out ten times too large or too
  // small.
  encode(keys, info) {
    const { stroke, sensitivity } = stepsOf(info);
    const view = new DataView(new ArrayBuffer(KEY_SLOTS * TRAVEL_SIZE));
    // A longer list is cut, because writing past the end of the view would throw.
    keys.slice(0, KEY_SLOTS).forEach((key, slot) => {
      const start = slot * TRAVEL_SIZE;
      view.setUint8(start, key.axisType);
      view.setUint8(start + 1, Number(key.isWholeFast) | (Number(key.isRivuzadMode) << 1));
      // Rounding matters because setUint16 drops fractions: 0.29 * 100 is slightly below 29 and
      // would be stored as 28.
      view.setUint16(start + 2, Math.round(key.triggerKeyStroke * stroke), true);
      view.setUint16(start + 4, Math.round(key.pressRT * sensitivity), true);
      view.setUint16(start + 6, Math.round(key.releaseRT * sensitivity), true);
    });
    return new Uint8Array(view.buffer);
  },
};

const DKS_SIZE = 16;
/**
 * The last four bytes of a slot belong to one stage each. Bits 0 to 3 mark a tap of actions 1 to
 * 4, bits 4 to 7 a hold.
 */
const STAGES_AT = 12;
const STAGES = [0, 1, 2, 3];
const TAP = 1;
const HOLD = 2;

const pointBytes = byteFields({ makeValue1: 0, makeValue2: 1, breakValue1: 2, breakValue2: 3 });
const actionBytes = byteFields({ action1: 5, action2: 7, action3: 9, action4: 11 });

const dynamicKeystrokes: RecordFormat<'magneticAxisDKS'> = {
  field: 'magneticAxisDKS',
  read: CMD.GET_MAGNETIC_AXIS_DKS_DATA,
  write: CMD.SET_MAGNETIC_AXIS_DKS_DATA,
  size: DKS_SLOTS * DKS_SIZE,
  // A slot whose four travel points are all 0 counts as unused and is dropped, even if it has
  // actions. Positions in the result then no longer tell the slot, so each record carries its
  // index.
  decode: (bytes) =>
    Array.from({ length: DKS_SLOTS }, (_, index) => {
      const slot = bytes.subarray(index * DKS_SIZE, (index + 1) * DKS_SIZE);
      const statesOf = (action: number) =>
        STAGES.map((stage) => {
          // Shifting brings the action's tap bit to 0x01 and its hold bit to 0x10. From 0x21,
          // action 0 reads as a tap and action 1, shifted to 0x10, as a hold. A tap wins if both
          // bits are set.
          const states = slot[STAGES_AT + stage]! >> action;
          return states & 0x01 ? TAP : states & 0x10 ? HOLD : 0;
        });
      return {
        index,
        ...pointBytes.read(slot),
        ...actionBytes.read(slot),
        action1States: statesOf(0),
        action2States: statesOf(1),
        action3States: statesOf(2),
        action4States: statesOf(3),
      };
    }).filter((slot) => slot.makeValue1 || slot.makeValue2 || slot.breakValue1 || slot.breakValue2),
  encode(slots) {
    const bytes = new Uint8Array(DKS_SLOTS * DKS_SIZE);
    for (const slot of slots) {
      const { index } = slot;
      // One bad index skips only its own entry; the other slots are still written.
      if (!Number.isInteger(index) || index < 0 || index >= DKS_SLOTS) {
        console.warn(`There is no dynamic keystroke ${index}`);
        continue;
      }
      const start = index * DKS_SIZE;
      pointBytes.write(slot, bytes, start);
      actionBytes.write(slot, bytes, start);
      // The order here decides the bit that each action gets, and must match the numbers passed to
      // statesOf.
      const states = [slot.action1States, slot.action2States, slot.action3States, slot.action4States];
      for (const stage of STAGES) {
        bytes[start + STAGES_AT + stage] = states.reduce((bits, stagesOfAction, action) => {
          const state = stagesOfAction[stage];
          return bits | ((state === TAP ? 0x01 : state === HOLD ? 0x10 : 0) << action);
        }, 0);
      }
    }
    return bytes;
  },
};

const triggerBytes = byteFields({ isFastTrigger: 0, triggerPoint: 1, releasePoint: 2, axisType: 3 });

const triggers: RecordFormat<'triggerData'> = {
  field: 'triggerData',
  read: CMD.GET_TRIGGER_KEY,
  write: CMD.SET_TRIGGER_KEY,
  size: KEY_SLOTS * 4,
  timeout: 2000,
  decode: (bytes) =>
    Array.from({ length: KEY_SLOTS }, (_, slot) => {
      const trigger = triggerBytes.read(bytes, slot * 4);
      // Only the byte 1 becomes true; any other value reads as false.
      return { ...trigger, isFastTrigger: trigger.isFastTrigger === 1 };
    }),
  encode(keys) {
    const bytes = new Uint8Array(KEY_SLOTS * 4);
    // The list may have holes; a stored one has nulls in their place.
    keys.slice(0, KEY_SLOTS).forEach((key: TriggerRecord | null, slot) => {
      // forEach passes over holes by itself but does visit nulls, whose four bytes stay 0.
      if (key) triggerBytes.write({ ...key, isFastTrigger: Number(key.isFastTrigger) }, bytes, slot * 4);
    });
    return bytes;
  },
};

/** Reads travel and rapid trigger of all keys; the first read also becomes the user's own mode. */
export async function getMagneticAxisRT(device: HIDDevice): Promise<TravelRecord[]> {
  const record = recordOfDevice(device);
  const keys = await readRecord(device, travel);
  // Runs only after a successful read, and leaves an existing configuration alone, so reading
  // again doesn't replace the custom mode.
  record.storage.magneticAxisRTConfig ??= { currentModeName: 'custom', customModeRT: plainCopy(keys) };
  return keys;
}
/** Writes travel and rapid trigger of all keys. */
export const setMagneticAxisRT = (device: HIDDevice, _config: unknown, keys: TravelRecord[]) =>
  writeRecord(device, travel, keys);

/** Reads the dynamic keystrokes in use. */
export const getMagneticAxisDKSData = (device: HIDDevice) => readRecord(device, dynamicKeystrokes);
/** Writes all dynamic keystrokes anew: those missing from the list are emptied. */
export const setMagneticAxisDKSData = (device: HIDDevice, _config: unknown, slots: DksRecord[]) =>
  writeRecord(device, dynamicKeystrokes, slots);

/** Reads the trigger stages of all keys. */
export const getTriggerConfig = (device: HIDDevice) => readRecord(device, triggers);
/** Writes the trigger stages of all keys. */
export const setTriggerConfig = (device: HIDDevice, _config: unknown, keys: TriggerRecord[]) =>
  writeRecord(device, triggers, keys);
