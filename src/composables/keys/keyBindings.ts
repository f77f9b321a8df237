import type { KeyRows, LayoutKey } from '@/config/deviceConfig';
import type { PageName, UserKey } from '@/config/protocols/records';
import { sendReport } from '@/config/protocols/sendReport';
import { t } from '@/i18n';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';
import { protocolState } from '@/composables/useProtocol';
import { useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { inTurn } from '@/store/changeQueue';
import { actuationLimits } from './travelRecords';

export type Layer = 'normal' | 'fn';

/** A key's place in the layout rows. */
export interface KeyPosition {
  row: number;
  col: number;
}

/** The rows of a layer are the stored record's own: an edit is stored at once, `writeLayer` sends it. */
export const rowsOf = (layer: Layer): KeyRows =>
  layer === 'fn' ? protocolState.fnKeyList.value : protocolState.keyList.value;

export const keysOf = (layer: Layer): LayoutKey[] => rowsOf(layer).flat();

/** A layer as a view shows it: some models have keys whose function on the Fn layer is fixed. */
export function shownRowsOf(layer: Layer): KeyRows {
  if (layer === 'normal') return rowsOf(layer);
  const fixed = currentDevice.value?.keyboardConfig?.customKeysConfig?.fnDisabledKeyIds ?? [];
  return rowsOf(layer).map((row) => row.map((key) => ({ ...key, disabled: fixed.includes(key.value) })));
}

/** Writes a whole layer as it is now. */
export const writeLayer = async (layer: Layer): Promise<boolean> =>
  layer === 'fn'
    ? (await sendReport('setFnKeyData', '', rowsOf('fn'))) === true
    : (await sendReport('setKeyData', '', rowsOf('normal'), protocolState.wheelKeys.value)) === true;

/** Tells the user that a change is on the device. */
export function confirmWrite() {
  $message.destroyAll();
  $message.success(t('macro_success'));
}

/**
 * Runs a change and its write: a toast confirms success; the protocol itself reports a lost device.
 * Changes run one after the other, so each must look its keys up itself, and none may wait for another one.
 */
export function applyChange(change: () => Promise<boolean>): Promise<boolean> {
  const deviceId = currentDeviceId.value;
  return inTurn(async () => {
    // The device it was meant for is gone.
    if (currentDeviceId.value !== deviceId) return false;
    try {
      const written = await change();
      if (written) confirmWrite();
      return written;
    } catch (error) {
      console.error('The change failed', error);
      $message.error(t('screen_text14'));
      return false;
    }
  });
}

/** Changes the key at a position of a layer; which key that is then is looked up when its turn comes. */
export const changeKey = (
  layer: Layer,
  { row, col }: KeyPosition,
  change: (key: LayoutKey) => Promise<boolean>,
) =>
  applyChange(async () => {
    const key = rowsOf(layer)[row]?.[col];
    return key ? change(key) : false;
  });

/** Puts the travel of keys that lose a multi-point binding back to the default. */
export async function resetTravel(matrixValues: number[]) {
  const table = useProtocolStore().deviceStorage.magneticAxisRT;
  const known = matrixValues.filter((value) => table?.[value]);
  if (!table || known.length === 0) return;
  const copy = plainCopy(table);
  // The user's own table, which another travel mode may have replaced for now, has the depths too.
  const own = useProtocolStore().deviceStorage.magneticAxisRTConfig?.customModeRT;
  const { initial: triggerKeyStroke } = actuationLimits();
  for (const value of known)
    for (const record of [copy[value], own?.[value]])
      if (record) Object.assign(record, { triggerKeyStroke, pressRT: 0, releaseRT: 0 });
  await sendReport('setMagneticAxisRT', '', copy);
}

/** Frees dynamic-keystroke slots that no key uses any more. */
async function freeDksSlots(slots: number[]) {
  const record = useProtocolStore().deviceStorage;
  const left = record.magneticAxisDKS?.filter(({ index }) => !slots.includes(index));
  if (!left || left.length === record.magneticAxisDKS?.length) return;
  await sendReport('setMagneticAxisDKSData', '', left);
  record.magneticAxisDKS = left;
}

export const isPair = (action?: UserKey) => action?.page === 'RS' || action?.page === 'SOCD';

/** The keys that carry an action together: both keys of a pair, else the key alone. */
export function boundTogether(layer: Layer, key: LayoutKey): LayoutKey[] {
  const action = key.userKey;
  if (!isPair(action)) return [key];
  const pair = keysOf(layer).filter(
    ({ keyCode }) => keyCode === action?.param2 || keyCode === action?.param3,
  );
  return pair.includes(key) ? pair : [...pair, key];
}

/**
 * Takes the actions off keys, with the partners of pairs, and frees what the actions held in other tables.
 * The layer itself is still to be written.
 */
export async function clearBindings(layer: Layer, keys: LayoutKey[]): Promise<LayoutKey[]> {
  const cleared = [...new Set(keys.flatMap((key) => boundTogether(layer, key)))];
  const travel: number[] = [];
  const slots: number[] = [];
  for (const key of cleared) {
    if (key.userKey?.page === 'MPT') travel.push(key.value);
    if (key.userKey?.page === 'DKS' && key.userKey.value !== undefined) slots.push(key.userKey.value);
    delete key.userKey;
  }
  const stillUsed = [...keysOf('normal'), ...keysOf('fn')].flatMap(({ userKey }) =>
    userKey?.page === 'DKS' ? [userKey.value] : [],
  );
  await resetTravel(travel);
  await freeDksSlots(slots.filter((slot) => !stillUsed.includes(slot)));
  return cleared;
}

/** Gives keys an action and writes the layer. Vocabulary rows are shared constants, so each key gets a copy. */
export async function assignAction(layer: Layer, keys: LayoutKey[], action: UserKey): Promise<boolean> {
  await clearBindings(layer, keys);
  for (const key of keys) key.userKey = plainCopy(action);
  return writeLayer(layer);
}

/** Gives keys back to the device's own default, and reads back what they then do. */
export async function resetKey(layer: Layer, ...keys: LayoutKey[]): Promise<boolean> {
  const pair = keys.some(({ userKey }) => isPair(userKey));
  const cleared = await clearBindings(layer, keys);
  if (!(await writeLayer(layer))) return false;
  if (layer === 'fn') {
    for (const { value } of cleared) await sendReport('getFnSingleKeyData', '', value);
  } else if (pair) {
    for (const { value } of cleared) await sendReport('getSingleKeyData', '', value);
  }
  return true;
}

/** Takes bindings of some kinds off keys; a pair goes also where it stands on its other key alone. */
export async function freeKeys(keys: LayoutKey[], pages: PageName[]): Promise<boolean> {
  const isMeant = ({ value, userKey }: LayoutKey) =>
    keys.some(
      (key) =>
        key.value === value || (isPair(userKey) && [userKey?.param2, userKey?.param3].includes(key.keyCode)),
    );
  const bound = () =>
    keysOf('normal').filter((key) => key.userKey && pages.includes(key.userKey.page) && isMeant(key));
  return bound().length === 0 || applyChange(() => resetKey('normal', ...bound()));
}

/** Takes every action off a layer; the knob keys belong to the normal layer and stay unless asked for. */
export async function resetLayer(layer: Layer, withWheelKeys: boolean): Promise<boolean> {
  await clearBindings(
    layer,
    keysOf(layer).filter(({ userKey }) => userKey),
  );
  if (layer === 'normal' && withWheelKeys)
    for (const key of protocolState.wheelKeys.value) delete key.userKey;
  const written = await writeLayer(layer);
  if (written && layer === 'fn') await sendReport('getFnKeyData');
  return written;
}
