/*
 * Moves the key tables of the normal and the Fn layer between the keyboard and the record of its
 * device. Each operation looks up that record before it waits for an answer, so the result stays
 * with the device it came from even if another becomes current. The stored layers change only
 * after a transfer has succeeded. A failed read of a layer or slot is thrown to the caller, while
 * a failed write is logged and reported as false.
 */
import { recordOfDevice, useProtocolStore, type DeviceRecord } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { KEY_SLOTS, type KeyRows, type RawKeyAction, type WheelKey } from '@/records/deviceRecord';
import { contentOf, transferPackets } from '../transport';
import { CMD } from './commands';
import {
  applySlot,
  decodeKeyLayer,
  decodeWheelKeys,
  encodeKeyTable,
  functionIdOf,
  functionIdsOf,
  isFuncV2,
  SLOT_SIZE,
  slotsOf,
} from './keyActions';
import { answerTimeout } from './records';

/**
 * With 128 slots of four bytes this is 512 bytes, the size of each full table, the factory one
 * included.
 */
const TABLE_SIZE = KEY_SLOTS * SLOT_SIZE;

/**
 * The names are also field names of `record.storage`, so one value picks both the commands and the
 * place to store the result.
 */
type Layer = 'keyList' | 'fnKeyList';

const commands = {
  keyList: { read: CMD.GET_KEY, write: CMD.SET_KEY, writeTimeout: 1000 },
  fnKeyList: { read: CMD.GET_FN_KEY, write: CMD.SET_FN_KEY, writeTimeout: 500 },
};

async function readTable(
  device: HIDDevice,
  cmd: number,
  record: DeviceRecord,
  maxRetries?: number,
): Promise<RawKeyAction[]> {
  const answers = await transferPackets(device, {
    cmd,
    contentSize: TABLE_SIZE,
    timeout: answerTimeout(record.info),
    maxRetries,
  });
  return slotsOf(contentOf(answers, TABLE_SIZE));
}

/**
 * Reads four bytes at the slot's address, for example 132 for slot 33, and merges them into the
 * stored layer.
 */
async function readSlot(device: HIDDevice, config: KeyboardConfig, layer: Layer, slot: number) {
  const record = recordOfDevice(device);
  const answers = await transferPackets(device, {
    cmd: commands[layer].read,
    contentSize: SLOT_SIZE,
    addrStart: slot * SLOT_SIZE,
    // The whole header: a single slot goes without the last-packet flag.
    otherHeader: [0, 0, 0],
    timeout: answerTimeout(record.info),
  });
  const slots = slotsOf(contentOf(answers, SLOT_SIZE));
  const stored = record.storage[layer];
  // A layer that was not read yet starts from the layout. The copy keeps `applySlot` from writing
  // into `config.keyList`.
  const rows = stored?.length ? stored : plainCopy(config.keyList);
  const key = rows.flat().find(({ value }) => value === slot);
  // A slot without a layout key changes no row, but its content is still returned.
  if (key) applySlot(key, slots[0], config);
  record.storage[layer] = rows;
  return slots;
}

/**
 * Gives back the record instead of a boolean so that `setKeyData` can put the knobs into the same
 * one; undefined means that the write failed.
 */
async function writeLayer(
  device: HIDDevice,
  layer: Layer,
  rows: KeyRows,
  knobs: WheelKey[] = [],
): Promise<DeviceRecord | undefined> {
  try {
    const record = recordOfDevice(device);
    const { write, writeTimeout } = commands[layer];
    // The knobs follow the rows because the later of two keys on one slot is the one that gets
    // written.
    await transferPackets(device, {
      cmd: write,
      contentSize: TABLE_SIZE,
      data: encodeKeyTable([...rows.flat(), ...knobs], layer),
      timeout: answerTimeout(record.info, writeTimeout),
    });
    record.storage[layer] = rows;
    return record;
  } catch (error) {
    console.error(`The layer "${layer}" can't be written`, error);
    return undefined;
  }
}

/** Reads the normal layer and the knob keys. */
export async function getKeyData(device: HIDDevice, config: KeyboardConfig): Promise<RawKeyAction[]> {
  const record = recordOfDevice(device);
  const slots = await readTable(device, CMD.GET_KEY, record);
  record.storage.keyList = decodeKeyLayer(slots, config);
  // Knob keys lie in the same table, so the slots just read are decoded a second time without
  // another transfer.
  if (config.wheelKeys?.length) record.storage.wheelKeys = decodeWheelKeys(slots, config);
  return slots;
}

/** Reads the Fn layer. */
export async function getFnKeyData(device: HIDDevice, config: KeyboardConfig): Promise<RawKeyAction[]> {
  const record = recordOfDevice(device);
  const slots = await readTable(device, CMD.GET_FN_KEY, record);
  record.storage.fnKeyList = decodeKeyLayer(slots, config);
  return slots;
}

/** Reads one slot of the normal layer. */
export const getSingleKeyData = (device: HIDDevice, config: KeyboardConfig, slot: number) =>
  readSlot(device, config, 'keyList', slot);

/** Reads one slot of the Fn layer. */
export const getFnSingleKeyData = (device: HIDDevice, config: KeyboardConfig, slot: number) =>
  readSlot(device, config, 'fnKeyList', slot);

/** Writes the normal layer; a knob key wins over a layout key on the same slot. */
export async function setKeyData(
  device: HIDDevice,
  config: KeyboardConfig,
  rows: KeyRows,
  wheelKeys?: WheelKey[],
): Promise<boolean> {
  const record = await writeLayer(device, 'keyList', rows, wheelKeys);
  if (record && wheelKeys) {
    record.storage.wheelKeys = wheelKeys;
    // The caller's `config` is changed as well, but a model without knobs gains none here.
    if (config.wheelKeys) config.wheelKeys = wheelKeys;
  }
  return record !== undefined;
}

/** Writes the Fn layer. */
export const setFnKeyData = async (device: HIDDevice, _config: KeyboardConfig, rows: KeyRows) =>
  (await writeLayer(device, 'fnKeyList', rows)) !== undefined;

/** Reads the Fn layer as the factory set it; keyboards without one give an empty list. */
export async function getDefaultFnKeyMatrix(device: HIDDevice): Promise<RawKeyAction[]> {
  const record = recordOfDevice(device);
  let slots: RawKeyAction[] = [];
  try {
    // A single retry, so a keyboard that never answers costs two requests. The error ends here and
    // leaves `slots` empty.
    slots = await readTable(device, CMD.GET_DEFAULT_FN_KEY_MATRIX, record, 1);
  } catch (error) {
    console.warn('The device may have no factory Fn layer', error);
  }
  // An unknown frame version counts as 0, and V2 slots then give no ids.
  const hasFuncV2 = (record.info.frameVersion ?? 0) > 0;
  // A slot can give several ids, one or none: empty arrays vanish in `flatMap`, and the filter
  // drops ids of 0.
  const ids = slots
    .flatMap((slot) => (isFuncV2(slot) ? (hasFuncV2 ? functionIdsOf(slot) : []) : (functionIdOf(slot) ?? [])))
    .filter((id) => id > 0);
  // Also runs after a failed read and then hands over two empty lists.
  useProtocolStore().setTempData(record.deviceId, { defaultFnKeyMatrix: slots, defaultFnFuncIds: ids });
  return slots;
}
