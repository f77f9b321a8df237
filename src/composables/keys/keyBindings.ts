import type { KeyRows, LayoutKey, PageName, UserKey } from '@/records/deviceRecord';
import { orTell } from '@/devices/orTell';
import type { Command } from '@/protocol/operations';
import { sendStep } from '@/protocol/sendReport';
import { hasCorruptedFirmware } from '@/devices/completeRead';
import { isInUse, isWithoutDevice } from '@/devices/inUse';
import { openForViews } from '@/devices/openForViews';
import { t } from '@/i18n';
import { inTurn } from '@/store/changeQueue';
import { shownDevice, type HeldDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import { initialTripOf, writeTravel } from './travelRecords';
import { hidOf, putBack } from './writeOrUndo';

export type Layer = 'normal' | 'fn';

/** A key's place in the layout rows. */
export interface KeyPosition {
  row: number;
  col: number;
}

export const keysAt = (rows: KeyRows, positions: readonly KeyPosition[]): LayoutKey[] =>
  positions.flatMap(({ row, col }) => rows[row]?.[col] ?? []);

// What reads the keys takes those that the views show, unless it is given a device. What changes them is always given
// the device: the user may go on to another one before its turn comes.

/** The rows of a layer are the stored record's own: an edit is stored at once, `writeLayer` sends it. */
export const rowsOf = (layer: Layer, { record } = shownDevice.value): KeyRows =>
  (layer === 'fn' ? record.value.fnKeyList : record.value.keyList) ?? [];

export const keysOf = (layer: Layer, device?: HeldDevice): LayoutKey[] => rowsOf(layer, device).flat();

/** A layer as a view shows it: some models have keys whose function on the Fn layer is fixed. */
export function shownRowsOf(layer: Layer): KeyRows {
  if (layer === 'normal') return rowsOf(layer);
  const fixed = shownDevice.value.keyboardConfig?.customKeysConfig?.fnDisabledKeyIds ?? [];
  return rowsOf(layer).map((row) => row.map((key) => ({ ...key, disabled: fixed.includes(key.value) })));
}

/** Writes a whole layer as it is now. */
export const writeLayer = (device: HeldDevice, layer: Layer): Promise<boolean> =>
  layer === 'fn'
    ? sendStep('setFnKeyData', device.deviceId, rowsOf('fn', device))
    : sendStep('setKeyData', device.deviceId, rowsOf('normal', device), device.record.value.wheelKeys);

/** Tells the user that a change is on the device. */
export function confirmWrite() {
  $message.destroyAll();
  $message.success(t('macro_success'));
}

/** What a change of keys may reach: the layers, and the tables that actions of keys have a place in. */
const partsOf = ({ record }: HeldDevice) => {
  const { keyList, fnKeyList, wheelKeys, magneticAxisRTConfig, magneticAxisRT, magneticAxisDKS } =
    record.value;
  return { keyList, fnKeyList, wheelKeys, magneticAxisRTConfig, magneticAxisRT, magneticAxisDKS };
};

/**
 * Undoes a change that failed. Where it had reached a table, the keys get back first what they did: some may already
 * need what the table holds now.
 */
async function undo(
  { deviceId, record }: HeldDevice,
  hid: HIDDevice | undefined,
  before: ReturnType<typeof partsOf>,
) {
  const { magneticAxisRT, magneticAxisDKS, ...layers } = before;
  const now = record.value;
  const isOther = (part: keyof typeof before) => JSON.stringify(now[part]) !== JSON.stringify(before[part]);
  const tables: Command[] = [];
  if (magneticAxisRT && isOther('magneticAxisRT')) tables.push(['setMagneticAxisRT', magneticAxisRT]);
  if (magneticAxisDKS && isOther('magneticAxisDKS')) tables.push(['setMagneticAxisDKSData', magneticAxisDKS]);
  const keys: Command[] = [];
  if (isOther('keyList')) keys.push(['setKeyData', layers.keyList, layers.wheelKeys]);
  if (layers.fnKeyList && isOther('fnKeyList')) keys.push(['setFnKeyData', layers.fnKeyList]);
  Object.assign(now, layers);
  if (tables.length > 0) await putBack(deviceId, hid, [...keys, ...tables]);
}

/** Reads a device that was lost and is back; false while it is away. */
async function isReadAgain(deviceId: string) {
  const data = hidOf(deviceId) && (await openForViews(deviceId));
  return Boolean(data) && !hasCorruptedFirmware(data!);
}

/**
 * Runs a change of keys and its write. A toast confirms success; a refusal is told once, and the keys do and show
 * again what they did before.
 * Changes run one after the other, so each must look its keys up itself, and none may wait for another one.
 * On a device that was lost and is back, only who `mayRead` it again can change something: a read brings other macros.
 */
export function applyChange(device: HeldDevice, change: () => Promise<boolean>, mayRead = false) {
  const { deviceId } = device;
  const isSavedLate = isWithoutDevice();
  const tellLate = () => isSavedLate && !isInUse(hidOf(deviceId)) && $message.error(t('link_state'));
  return inTurn(async () => {
    // What still waited when the device was lost goes with it. One that is back already has to be read again before its
    // views may write to it: that is done for who stayed to save something.
    if (!isInUse(hidOf(deviceId)) && !(isSavedLate && mayRead && (await isReadAgain(deviceId)))) {
      tellLate();
      return false;
    }
    const hid = hidOf(deviceId);
    const before = plainCopy(partsOf(device));
    const slots = boundDksSlots(device);
    const attempt = async () => {
      try {
        return await change();
      } catch (error) {
        console.error('The change failed', error);
        return false;
      }
    };
    const written = await orTell(deviceId, attempt, () => $message.error(t('screen_text14')));
    if (written) {
      await freeDksSlots(device, slots);
      confirmWrite();
    } else {
      tellLate();
      await undo(device, hid, before);
    }
    return written;
  });
}

/** Changes the key at a position of a layer; which key that is then is looked up when its turn comes. */
export const changeKey = (
  device: HeldDevice,
  layer: Layer,
  { row, col }: KeyPosition,
  change: (key: LayoutKey) => Promise<boolean>,
) =>
  applyChange(device, async () => {
    const key = rowsOf(layer, device)[row]?.[col];
    return key ? change(key) : false;
  });

/** Puts the travel of keys that lose a multi-point binding back to the default. */
async function resetTravel(device: HeldDevice, matrixValues: number[]) {
  const table = device.record.value.magneticAxisRT;
  const known = matrixValues.filter((value) => table?.[value]);
  if (!table || known.length === 0) return;
  const copy = plainCopy(table);
  // The user's own table, which another travel mode may have replaced for now, has the depths too.
  const own = device.record.value.magneticAxisRTConfig?.customModeRT;
  const triggerKeyStroke = initialTripOf(device);
  for (const value of known)
    for (const record of [copy[value], own?.[value]])
      if (record) Object.assign(record, { triggerKeyStroke, pressRT: 0, releaseRT: 0 });
  if (!(await writeTravel(device.deviceId, copy, table))) throw new Error('The travel was refused');
}

/** The dynamic-keystroke slots that keys use. */
export const boundDksSlots = (device: HeldDevice) =>
  [...keysOf('normal', device), ...keysOf('fn', device)].flatMap(({ userKey }) =>
    userKey?.page === 'DKS' ? [userKey.value] : [],
  );

/**
 * Frees those of the dynamic-keystroke slots that no key uses any more, once the keyboard knows that. One that stays
 * filled does no harm: the next keystroke may take it.
 */
async function freeDksSlots(device: HeldDevice, slots: (number | undefined)[]) {
  const used = device.record.value.magneticAxisDKS ?? [];
  const stillUsed = boundDksSlots(device);
  const left = used.filter(({ index }) => !slots.includes(index) || stillUsed.includes(index));
  if (left.length < used.length) await sendStep('setMagneticAxisDKSData', device.deviceId, left);
}

export const isPair = (action?: UserKey) => action?.page === 'RS' || action?.page === 'SOCD';

/** The keys that carry an action together: both keys of a pair, else the key alone. */
export function boundTogether(layer: Layer, key: LayoutKey, device?: HeldDevice): LayoutKey[] {
  const action = key.userKey;
  if (!isPair(action)) return [key];
  const pair = keysOf(layer, device).filter(
    ({ keyCode }) => keyCode === action?.param2 || keyCode === action?.param3,
  );
  return pair.includes(key) ? pair : [...pair, key];
}

/**
 * Takes the actions off keys, with the partners of pairs, and puts back the travel that they had changed.
 * The layer itself is still to be written.
 */
export async function clearBindings(
  device: HeldDevice,
  layer: Layer,
  keys: LayoutKey[],
): Promise<LayoutKey[]> {
  const cleared = [...new Set(keys.flatMap((key) => boundTogether(layer, key, device)))];
  const travel: number[] = [];
  for (const key of cleared) {
    if (key.userKey?.page === 'MPT') travel.push(key.value);
    delete key.userKey;
  }
  await resetTravel(device, travel);
  return cleared;
}

/** Gives keys an action and writes the layer. Vocabulary rows are shared constants, so each key gets a copy. */
export async function assignAction(
  device: HeldDevice,
  layer: Layer,
  keys: LayoutKey[],
  action: UserKey,
): Promise<boolean> {
  await clearBindings(device, layer, keys);
  for (const key of keys) key.userKey = plainCopy(action);
  return writeLayer(device, layer);
}

/** Gives keys back to the device's own default, and reads back what they then do. */
export async function resetKey(device: HeldDevice, layer: Layer, ...keys: LayoutKey[]): Promise<boolean> {
  const pair = keys.some(({ userKey }) => isPair(userKey));
  const cleared = await clearBindings(device, layer, keys);
  if (!(await writeLayer(device, layer))) return false;
  if (layer === 'fn') {
    for (const { value } of cleared) await sendStep('getFnSingleKeyData', device.deviceId, value);
  } else if (pair) {
    for (const { value } of cleared) await sendStep('getSingleKeyData', device.deviceId, value);
  }
  return true;
}

/** Takes bindings of some kinds off keys; a pair goes also where it stands on its other key alone. */
export function freeKeys(device: HeldDevice, keys: LayoutKey[], pages: PageName[]): Promise<boolean> {
  const isMeant = ({ value, userKey }: LayoutKey) =>
    keys.some(
      (key) =>
        key.value === value || (isPair(userKey) && [userKey?.param2, userKey?.param3].includes(key.keyCode)),
    );
  const bound = () =>
    keysOf('normal', device).filter((key) => key.userKey && pages.includes(key.userKey.page) && isMeant(key));
  return bound().length === 0
    ? Promise.resolve(true)
    : applyChange(device, () => resetKey(device, 'normal', ...bound()));
}

/** Takes every action off a layer; the knob keys belong to the normal layer and stay unless asked for. */
export async function resetLayer(device: HeldDevice, layer: Layer, withWheelKeys: boolean): Promise<boolean> {
  await clearBindings(
    device,
    layer,
    keysOf(layer, device).filter(({ userKey }) => userKey),
  );
  if (layer === 'normal' && withWheelKeys)
    for (const key of device.record.value.wheelKeys ?? []) delete key.userKey;
  const written = await writeLayer(device, layer);
  if (written && layer === 'fn') await sendStep('getFnKeyData', device.deviceId);
  return written;
}
