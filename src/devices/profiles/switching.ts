import type { DeviceStorage } from '@/config/protocols/records';
import type { Command } from '@/config/protocols/operations';
import { sendReport } from '@/config/protocols/sendReport';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { recordRenewals } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { readCompletely, showCompleteRead } from '../completeRead';
import {
  applyProfileToDeviceStorage,
  getHardwareMaxProfile,
  recordOf,
  changeLibrary,
  toProfile,
  withLibrary,
  writeLibrary,
  type Profile,
  type ProfileConfig,
} from './library';

const present = (commands: (Command | undefined)[]) => commands.filter((command) => command !== undefined);

const isMouse = (deviceId: string) => devices.get(deviceId)?.deviceType === 'mouse';

/** The writes that bring a profile onto a device, in the order in which it takes them. */
function writesOf(deviceId: string, profile: DeviceStorage): Command[] {
  const { gameModeInfo, keyList, fnKeyList, ledEffect, customLedData, macroDataList } = profile;
  const { magneticAxisRT, magneticAxisDKS, lightBoxData, sideLightData, buttonList } = profile;
  const macros: Command | undefined = macroDataList && ['setMacroData', macroDataList];
  if (isMouse(deviceId)) {
    return present([
      gameModeInfo && ['setGameMode', gameModeInfo],
      buttonList && ['setKeyData', buttonList],
      macros,
    ]);
  }
  const { gameModeInfo: settings } = recordOf(deviceId).value;
  return present([
    // Of the settings only this one belongs to a profile; the others are the user's for all profiles.
    settings &&
      gameModeInfo && ['setGameMode', { ...plainCopy(settings), officeMode: gameModeInfo.officeMode }],
    keyList && ['setKeyData', keyList, profile.wheelKeys],
    fnKeyList && ['setFnKeyData', fnKeyList],
    ledEffect && ['setLEDEffect', ledEffect],
    customLedData && ['setCustomLEDData', customLedData],
    macros,
    magneticAxisRT && ['setMagneticAxisRT', magneticAxisRT],
    magneticAxisDKS && ['setMagneticAxisDKSData', magneticAxisDKS],
    lightBoxData && ['setLightBox', lightBoxData],
    sideLightData && ['setSideLight', sideLightData],
  ]);
}

/** Has the views show what the device's record holds now. */
function showRecord(deviceId: string) {
  if (currentDeviceId.value === deviceId) recordRenewals.value++;
}

/** Writes a record's areas back, as far as the device takes them. */
async function putBack(deviceId: string, before: DeviceStorage, operations: Command[0][]) {
  for (const [operation, ...args] of writesOf(deviceId, before)) {
    if (!operations.includes(operation)) continue;
    if (!devices.get(deviceId)?.isConnected) break;
    await sendReport(operation, deviceId, ...args);
  }
  applyProfileToDeviceStorage(deviceId, before);
  showRecord(deviceId);
}

/**
 * Brings a profile onto the device and into its record, and stores the library that says so.
 * Where a step fails, what was there before is put back and the stored library stays as it was.
 */
export async function installProfile(deviceId: string, profile: Profile, library: ProfileConfig) {
  const before = plainCopy(recordOf(deviceId).value);
  const tried: Command[0][] = [];
  try {
    for (const [operation, ...args] of writesOf(deviceId, plainCopy(profile))) {
      tried.push(operation);
      if (!(await sendReport(operation, deviceId, ...args))) throw new Error(`"${operation}" failed`);
    }
    if (profile.fnKeyList && !isMouse(deviceId)) await sendReport('getFnKeyData', deviceId);
    await writeLibrary(deviceId, library);
  } catch (error) {
    console.error(`The profile "${profile.profileName}" can't be brought onto the device`, error);
    await putBack(deviceId, before, tried);
    return false;
  }
  // The settings are the device's, as they were just sent, not those of the day the profile was saved.
  const { gameModeInfo = profile.gameModeInfo } = recordOf(deviceId).value;
  applyProfileToDeviceStorage(deviceId, { ...profile, gameModeInfo });
  showRecord(deviceId);
  return true;
}

/** Sends a stored profile to the device and makes it the active one. */
export const switchAndApplyProfile = (deviceId: string, index: number, profile?: Profile) =>
  withLibrary(deviceId, (library) => {
    const stored = library.profileList[index];
    return stored
      ? installProfile(deviceId, profile ?? stored, { ...library, currentProfileIndex: index })
      : false;
  });

/** Makes the list mirror the profiles that the device itself keeps; false when it keeps just one. */
function mirrorHardwareProfiles(deviceId: string, library: ProfileConfig) {
  const record = recordOf(deviceId).value;
  const count = getHardwareMaxProfile(record.deviceInfo);
  if (!count) return false;
  const { currentProfile } = record.deviceInfo;
  const reported = isMouse(deviceId) ? (currentProfile ?? 0) : (currentProfile ?? 1) - 1;
  const active = Math.min(Math.max(reported, 0), count - 1);
  library.profileList = Array.from({ length: count }, (_, slot) => {
    const known = library.profileList[slot];
    const name = known?.profileName ?? `Profile ${slot + 1}`;
    return known && slot !== active ? known : toProfile(record, name);
  });
  library.currentProfileIndex = active;
  return true;
}

/** Takes a fresh read of the device into the profile that it is running. */
export const syncHardwareProfiles = (deviceId: string) =>
  changeLibrary(deviceId, (library) => mirrorHardwareProfiles(deviceId, library));

/** Lets the device change to another of its own profiles and reads that. */
export const switchHardwareProfile = (deviceId: string, index: number) =>
  withLibrary(deviceId, async (library) => {
    const select = (slot: number) => sendReport('setProfile', deviceId, isMouse(deviceId) ? slot : slot + 1);
    if (!library.profileList[index]) return false;
    const before = plainCopy(recordOf(deviceId).value);
    if (!(await select(index))) return false;
    const data = await readCompletely(deviceId);
    if (!data) {
      // The record may hold parts of both profiles by now.
      await select(library.currentProfileIndex);
      recordOf(deviceId).value = before;
      showRecord(deviceId);
      return false;
    }
    showCompleteRead(deviceId);
    const isMirrored = mirrorHardwareProfiles(deviceId, library);
    if (isMirrored) await writeLibrary(deviceId, library);
    return isMirrored;
  });
