import type { KeyRows, LayoutKey, PageName, UserKey } from '@/records/deviceRecord';
import { orTell } from '@/devices/orTell';
import { sendStep } from '@/protocol/sendReport';
import { isInUse } from '@/devices/inUse';
import { t } from '@/i18n';
import { inTurn } from '@/store/changeQueue';
import { devices } from '@/store/deviceTable';
import { shownDevice, type HeldDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import { initialTripOf } from './travelRecords';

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

/** The tables that actions of keys have a place in. */
const tablesOf = ({ record }: HeldDevice) => {
  const { magneticAxisRT, magneticAxisDKS } = record.value;
  return { magneticAxisRT, magneticAxisDKS };
};

/** Writes back the tables that a change reached before it was refused: the keys still need what stood there. */
async function restoreTables(
  device: HeldDevice,
  { magneticAxisRT, magneticAxisDKS }: ReturnType<typeof tablesOf>,
) {
  const now = tablesOf(device);
  if (magneticAxisRT && now.magneticAxisRT !== magneticAxisRT)
    await sendStep('setMagneticAxisRT', device.deviceId, magneticAxisRT);
  if (magneticAxisDKS && now.magneticAxisDKS !== magneticAxisDKS)
    await sendStep('setMagneticAxisDKSData', device.deviceId, magneticAxisDKS);
}

/**
 * Runs a change of keys and its write. A toast confirms success; a refusal is told once, and the keys do and show
 * again what they did before.
 * Changes run one after the other, so each must look its keys up itself, and none may wait for another one.
 */
export const applyChange = (device: HeldDevice, change: () => Promise<boolean>) =>
  inTurn(async () => {
    const { deviceId, record } = device;
    // Its loss is told. One that is back already has to be read again before its views may write to it.
    if (!isInUse(devices.get(deviceId)?.device)) return false;
    const { keyList, fnKeyList, wheelKeys, magneticAxisRTConfig } = record.value;
    const before = plainCopy({ keyList, fnKeyList, wheelKeys, magneticAxisRTConfig });
    const tables = tablesOf(device);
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
      confirmWrite();
    } else {
      Object.assign(record.value, before);
      await restoreTables(device, tables);
    }
    return written;
  });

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
  if (!(await sendStep('setMagneticAxisRT', device.deviceId, copy)))
    throw new Error('The travel was refused');
}

/** The dynamic-keystroke slots that keys use. */
export const boundDksSlots = (device: HeldDevice) =>
  [...keysOf('normal', device), ...keysOf('fn', device)].flatMap(({ userKey }) =>
    userKey?.page === 'DKS' ? [userKey.value] : [],
  );

/** Frees dynamic-keystroke slots that no key uses any more. */
async function freeDksSlots({ deviceId, record }: HeldDevice, slots: number[]) {
  const used = record.value.magneticAxisDKS;
  const left = used?.filter(({ index }) => !slots.includes(index));
  if (!left || left.length === used?.length) return;
  if (!(await sendStep('setMagneticAxisDKSData', deviceId, left)))
    throw new Error('The keystrokes were refused');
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
 * Takes the actions off keys, with the partners of pairs, and frees what the actions held in other tables.
 * The layer itself is still to be written.
 */
export async function clearBindings(
  device: HeldDevice,
  layer: Layer,
  keys: LayoutKey[],
): Promise<LayoutKey[]> {
  const cleared = [...new Set(keys.flatMap((key) => boundTogether(layer, key, device)))];
  const travel: number[] = [];
  const slots: number[] = [];
  for (const key of cleared) {
    if (key.userKey?.page === 'MPT') travel.push(key.value);
    if (key.userKey?.page === 'DKS' && key.userKey.value !== undefined) slots.push(key.userKey.value);
    delete key.userKey;
  }
  const stillUsed = boundDksSlots(device);
  await resetTravel(device, travel);
  await freeDksSlots(
    device,
    slots.filter((slot) => !stillUsed.includes(slot)),
  );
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
