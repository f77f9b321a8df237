/*
 * Builds the record for a fresh profile by taking a plain copy of the device's present record and
 * resetting parts of it in place. The device table's configuration decides which optional parts
 * are reset, and an optional part is mostly reset only if the record already has it. Whatever no
 * step names stays as it is on the device now.
 */
import type { KeyboardConfig } from '@/config/deviceConfig';
import { decodeKeyLayer } from '@/protocol/default/keyActions';
import { KEY_SLOTS, type DeviceStorage, type TravelRecord } from '@/records/deviceRecord';
import { devices } from '@/store/deviceTable';
import { recordOf, useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';

const perKey = <T>(make: (slot: number) => T) => Array.from({ length: KEY_SLOTS }, (_, slot) => make(slot));

const neutralTravel = (): TravelRecord => ({
  axisType: 0,
  isWholeFast: false,
  isRivuzadMode: false,
  triggerKeyStroke: 0,
  pressRT: 0,
  releaseRT: 0,
});

function resetTravel(record: DeviceStorage, { modeList }: NonNullable<KeyboardConfig['performanceConfig']>) {
  // Without travel data this returns early, so officeMode below is left alone too.
  if (!record.magneticAxisRT) return;
  record.magneticAxisRT = perKey(neutralTravel);
  // An empty mode list, or a first mode without a name, gives 'custom'.
  record.magneticAxisRTConfig = {
    currentModeName: (Array.isArray(modeList) && modeList[0]?.name) || 'custom',
    customModeRT: perKey(neutralTravel),
  };
  if (record.gameModeInfo) record.gameModeInfo.officeMode = 0;
}

/** What a new profile starts from: the device's record with everything that a profile is for put back. */
export function newProfileRecord(deviceId: string): DeviceStorage {
  const entry = devices.get(deviceId);
  const config = entry?.keyboardConfig;
  // The keyboard's configuration wins over the mouse's; with neither, the list is empty and the
  // lighting and macro steps are skipped.
  const routes = (config ?? entry?.mouseConfig)?.routesName ?? [];
  const record = plainCopy(recordOf(deviceId).value);

  // Removing userKey keeps the key itself, so the layout survives.
  for (const key of record.keyList.flat()) delete key.userKey;
  if (routes.includes('lighting') && record.ledEffect) {
    Object.assign(record.ledEffect, { mode: 11, brightness: 5, speed: 3, direction: 0, colorMode: 1 });
    delete record.lastEffectMode;
    record.customLedData = perKey((ledId) => ({ ledId, red: 0, green: 0, blue: 0 }));
  }
  if (config?.customKeysConfig?.isShowFn) {
    const { defaultFnKeyMatrix } = useProtocolStore().tempDataOf(deviceId);
    // Older keyboards don't tell their factory layer; there the present one stays.
    if (defaultFnKeyMatrix.length) record.fnKeyList = decodeKeyLayer(defaultFnKeyMatrix, config);
  }
  if (config?.wheelKeys) for (const key of record.wheelKeys ?? []) delete key.userKey;
  if (routes.includes('macro') && record.macroDataList) record.macroDataList = [];
  if (config?.performanceConfig) resetTravel(record, config.performanceConfig);
  if (config?.advancedKeysConfig?.advancedKeysList.includes('DKS') && record.magneticAxisDKS) {
    record.magneticAxisDKS = [];
  }
  return record;
}
