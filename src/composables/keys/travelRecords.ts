import type { LayoutKey, TravelRecord } from '@/records/deviceRecord';
import { shownDevice, type HeldDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import { writeOrUndo } from './writeOrUndo';

/** `axisType` of two-stage switches in the trigger table; the others are 0. */
export const TWO_STAGE = 1;

const settings = ({ keyboardConfig } = shownDevice.value) => keyboardConfig?.performanceConfig ?? {};

/** The actuation travel of a key that was never set, in millimetres. */
export const initialTripOf = (device?: HeldDevice) => settings(device).triggerTripValue ?? 1.2;

/** A key with three depths keeps them in the fields that hold travel and sensitivities of other keys. */
export const isDepthKey = ({ userKey }: LayoutKey) => userKey?.page === 'MPT';

/** Bounds and default of the actuation travel, in millimetres; a switch type may go deeper than others. */
export function actuationLimits(axisType?: number) {
  const { minTriggerTrip = 0.1, maxTriggerTrip = 3.3, triggerTripStep = 0.01, axisList } = settings();
  const own = axisList?.find(({ value }) => value === axisType);
  const max = own ? (own.maxSensitivity ?? 3.3) : maxTriggerTrip;
  return { initial: initialTripOf(), min: minTriggerTrip, max, step: triggerTripStep };
}

/** Bounds and default of the rapid-trigger sensitivities, in millimetres; a switch type may have its own. */
export function sensitivityLimits(axisType?: number) {
  const common = settings();
  const own = common.axisList?.find(({ value }) => value === axisType) ?? common;
  const min = own.minSensitivity ?? 0.01;
  return {
    initial: own.sensitivityValue ?? common.sensitivityValue ?? 0.1,
    min,
    max: own.maxSensitivity ?? 3.3,
    step: own.sensitivityStep ?? min,
  };
}

export interface FastTriggerSettings {
  isOpenFast: boolean;
  isOpenSeparateSensitivity: boolean;
  sensitivityValue: number;
  downSensitivityValue: number;
  upSensitivityValue: number;
  isOpenWholeFast: boolean;
  isOpenRivuzadMode: boolean;
}

/** A key's rapid trigger as its controls show it: a sensitivity of 0 means off, and shows the default. */
export function readFastTrigger(record?: TravelRecord): FastTriggerSettings {
  const { pressRT = 0, releaseRT = 0, isWholeFast = false, isRivuzadMode = false } = record ?? {};
  const { initial } = sensitivityLimits(record?.axisType);
  const isOpenFast = pressRT > 0 || releaseRT > 0;
  return {
    isOpenFast,
    isOpenSeparateSensitivity: isOpenFast && pressRT !== releaseRT,
    sensitivityValue: pressRT || initial,
    downSensitivityValue: pressRT || initial,
    upSensitivityValue: releaseRT || initial,
    isOpenWholeFast: isWholeFast,
    isOpenRivuzadMode: isRivuzadMode,
  };
}

/** A key's rapid trigger, with what its record can't hold: sensitivities while it is off, and set apart while equal. */
export function withLastSet(stored: FastTriggerSettings, lastSet?: FastTriggerSettings): FastTriggerSettings {
  if (!lastSet) return stored;
  const { isOpenFast, isOpenWholeFast, isOpenRivuzadMode } = stored;
  if (!isOpenFast) return { ...lastSet, isOpenFast, isOpenWholeFast, isOpenRivuzadMode };
  const isOpenSeparateSensitivity = stored.isOpenSeparateSensitivity || lastSet.isOpenSeparateSensitivity;
  return { ...stored, isOpenSeparateSensitivity };
}

/** The fields of a travel record that rapid-trigger controls stand for. */
export function fastTriggerFields(settings: FastTriggerSettings) {
  const { isOpenFast, isOpenSeparateSensitivity: isSeparate, sensitivityValue } = settings;
  return {
    isWholeFast: settings.isOpenWholeFast,
    isRivuzadMode: settings.isOpenRivuzadMode,
    pressRT: isOpenFast ? (isSeparate ? settings.downSensitivityValue : sensitivityValue) : 0,
    releaseRT: isOpenFast ? (isSeparate ? settings.upSensitivityValue : sensitivityValue) : 0,
  };
}

export const travelOf = (key?: LayoutKey): TravelRecord | undefined =>
  key && shownDevice.value.record.value.magneticAxisRT?.[key.value];

/** Writes the travel of all keys. A write that breaks off leaves no key with what another one was to get. */
export const writeTravel = (deviceId: string, table: TravelRecord[], before: TravelRecord[]) =>
  writeOrUndo(deviceId, [['setMagneticAxisRT', table]], [['setMagneticAxisRT', before]]);

/** Changes the travel of keys. Keyboards without a travel table have nothing to change. */
export async function changeTravel(
  { deviceId, record: { value: storage } }: HeldDevice,
  keys: LayoutKey[],
  changes: Partial<TravelRecord>,
): Promise<boolean> {
  const table = plainCopy(storage.magneticAxisRT);
  if (!table) return true;
  for (const key of keys) {
    const record = table[key.value];
    if (record) Object.assign(record, changes);
  }
  return writeTravel(deviceId, table, storage.magneticAxisRT!);
}
