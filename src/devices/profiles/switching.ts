import type { DeviceStorage } from '@/records/deviceRecord';
import type { Command } from '@/protocol/operations';
import { lastAtEnd, leftOutOf, mend } from '@/protocol/mending';
import { sendStep } from '@/protocol/sendReport';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { recordOf, recordRenewals } from '@/store/protocolStore';
import { isRecord } from '@/utils/isRecord';
import { plainCopy } from '@/utils/plainCopy';
import { readCompletely, showCompleteRead } from '../completeRead';
import { reportLoss } from '../inUse';
import {
  applyProfileToDeviceStorage,
  getHardwareMaxProfile,
  readLibrary,
  toProfile,
  withLibrary,
  writeLibrary,
  writeOrKeepLibrary,
  type Profile,
  type ProfileConfig,
} from './library';

/** What only the computer knows of a profile, beside the names of its macros. */
export const keptByComputer = [
  'magneticAxisRTConfig',
  'musicDiyConfig',
  'aiLightingKeyboardLayout',
  'lastEffectMode',
] as const;

const present = (commands: (Command | undefined)[]) => commands.filter((command) => command !== undefined);

const isMouse = (deviceId: string) => devices.get(deviceId)?.deviceType === 'mouse';

/** The writes that bring a profile onto a device, in the order in which it takes them. */
function writesOf(deviceId: string, profile: DeviceStorage): Command[] {
  const { gameModeInfo, keyList, fnKeyList, ledEffect, customLedData, macroDataList } = profile;
  const { magneticAxisRT, magneticAxisDKS, triggerData, lightBoxData, sideLightData } = profile;
  const macros: Command | undefined = macroDataList && ['setMacroData', macroDataList];
  if (isMouse(deviceId)) {
    const { buttonList, mouseLedEffect } = profile;
    return present([
      gameModeInfo && ['setGameMode', gameModeInfo],
      buttonList && ['setKeyData', buttonList],
      mouseLedEffect && ['setLEDEffect', mouseLedEffect],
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
    triggerData && ['setTriggerConfig', triggerData],
    lightBoxData && ['setLightBox', lightBoxData],
    sideLightData && ['setSideLight', sideLightData],
  ]);
}

/** Has the views show what the device's record holds now. */
function showRecord(deviceId: string) {
  if (currentDeviceId.value === deviceId) recordRenewals.value++;
}

/** Writes a profile to the device, until a write fails. */
async function send(deviceId: string, profile: DeviceStorage, isWanted = (_operation: Command[0]) => true) {
  for (const [operation, ...args] of writesOf(deviceId, plainCopy(profile))) {
    if (isWanted(operation) && !(await sendStep(operation, deviceId, ...args))) {
      throw new Error(`"${operation}" failed`);
    }
  }
}

/**
 * Puts a profile into the record. The settings and the screen's mode are the device's, not those of the day the profile
 * was saved; and of what the profile lacks, the device goes on with what it has.
 */
function takeIntoRecord(deviceId: string, profile: DeviceStorage) {
  const held = plainCopy(recordOf(deviceId).value);
  for (const field of keptByComputer) delete held[field];
  const { gameModeInfo = profile.gameModeInfo, ledData = profile.ledData } = held;
  applyProfileToDeviceStorage(deviceId, { ...held, ...profile, gameModeInfo, ledData });
  showRecord(deviceId);
}

const markSwitching = async (deviceId: string, isSwitching: boolean) =>
  writeLibrary(deviceId, { ...(await readLibrary(deviceId)), isSwitching });

/** The device can't be brought back to what it did: it has to be opened again, which mends it. */
function giveUp(deviceId: string) {
  const entry = devices.get(deviceId);
  if (entry) reportLoss(entry.device);
}

/**
 * Brings a profile onto the device and into its record, and stores the library that says so.
 * Where a step fails, what was there before is put back and the stored library stays as it was.
 */
export async function installProfile(deviceId: string, profile: Profile, library: ProfileConfig) {
  const before = plainCopy(recordOf(deviceId).value);
  const tried = new Set<Command[0]>();
  await markSwitching(deviceId, true);
  try {
    await send(deviceId, profile, (operation) => Boolean(tried.add(operation)));
    if (profile.fnKeyList && !isMouse(deviceId)) await sendStep('getFnKeyData', deviceId);
    takeIntoRecord(deviceId, profile);
    await writeLibrary(deviceId, { ...library, isSwitching: false });
    return true;
  } catch (error) {
    console.error(`The profile "${profile.profileName}" can't be brought onto the device`, error);
  }
  try {
    // A device that is away is mended when it is opened again.
    if (!devices.get(deviceId)?.isConnected) throw new Error('The device is away');
    await send(deviceId, before, (operation) => tried.has(operation));
    await markSwitching(deviceId, false);
  } catch (error) {
    console.error('The profile before it can only be put back later', error);
    giveUp(deviceId);
  }
  applyProfileToDeviceStorage(deviceId, before);
  showRecord(deviceId);
  return false;
}

/**
 * Writes the active profile back to a device on which a switch to another one was cut off, but for what it doesn't take.
 * Until that is done and saved, no views may open on it.
 */
export const finishSwitch = (deviceId: string) =>
  withLibrary(deviceId, async (library): Promise<'whole' | 'restored'> => {
    const active = library.profileList[library.currentProfileIndex];
    if (!library.isSwitching || !active) return 'whole';
    // The user may have changed to another of the device's own profiles meanwhile.
    const isOfDevice = getHardwareMaxProfile(recordOf(deviceId).value.deviceInfo) > 0;
    const select = () => selectHardwareProfile(deviceId, library.currentProfileIndex);
    if (!isOfDevice || (await mend(deviceId, 'setProfile', select))) {
      const writes = writesOf(deviceId, plainCopy(active));
      for (const [operation, ...args] of lastAtEnd(deviceId, writes, ([name]) => name)) {
        await mend(deviceId, operation, () => sendStep(operation, deviceId, ...args));
      }
      takeIntoRecord(deviceId, active);
    }
    return 'restored';
  });

/** Properties by name: a key that was read and one that was changed here list theirs in another order. */
const sorted = (_: string, value: unknown) =>
  isRecord(value)
    ? Object.fromEntries(
        Object.keys(value)
          .toSorted()
          .map((name) => [name, value[name]]),
      )
    : value;

/**
 * Takes a fresh read of a device into the profile that it is running. Where the device could not be brought to what that
 * holds, the profile stays as it is, and what the device does gets a place of its own.
 */
function takeOpened(deviceId: string, library: ProfileConfig) {
  if (mirrorHardwareProfiles(deviceId, library)) return;
  const record = plainCopy(recordOf(deviceId).value);
  const active = library.profileList[library.currentProfileIndex]!;
  const leftOut: string[] = leftOutOf(deviceId);
  const held = (profile: DeviceStorage) =>
    JSON.stringify(
      writesOf(deviceId, profile).filter(([name]) => leftOut.includes(name)),
      sorted,
    );
  if (held(record) === held(active)) return void Object.assign(active, record);
  const name = `${active.profileName} Copy`;
  library.currentProfileIndex = library.profileList.push(toProfile(record, name)) - 1;
}

/** Saves what an opening has read, which also ends a switch that was cut off. */
export const saveOpened = (deviceId: string) =>
  withLibrary(deviceId, async (library) => {
    // What is stored during a switch is sound: the next start would write it back once more.
    const write = library.isSwitching ? writeOrKeepLibrary : writeLibrary;
    library.isSwitching &&= false;
    takeOpened(deviceId, library);
    await write(deviceId, library);
    return true;
  });

/** Sends a stored profile to the device and makes it the active one. */
export const switchAndApplyProfile = (deviceId: string, index: number, profile?: Profile) =>
  withLibrary(deviceId, (library) => {
    const stored = library.profileList[index];
    return stored
      ? installProfile(deviceId, profile ?? stored, { ...library, currentProfileIndex: index })
      : false;
  });

/** A read leaves the computer's part of the profile before it in the record: puts that of the new one there. */
function takeComputersPart(record: DeviceStorage, profile: Profile) {
  for (const field of keptByComputer) delete record[field];
  const part = keptByComputer.filter((field) => profile[field]).map((field) => [field, profile[field]]);
  Object.assign(record, plainCopy(Object.fromEntries(part)));
  for (const macro of record.macroDataList ?? []) {
    const known = profile.macroDataList?.find(({ macroId }) => macroId === macro.macroId);
    if (known?.name) macro.name = known.name;
    else delete macro.name;
  }
}

/** Makes the list mirror the profiles that the device itself keeps; false when it keeps just one. */
function mirrorHardwareProfiles(deviceId: string, library: ProfileConfig) {
  const record = recordOf(deviceId).value;
  const count = getHardwareMaxProfile(record.deviceInfo);
  if (!count) return false;
  const { currentProfile } = record.deviceInfo;
  const reported = isMouse(deviceId) ? (currentProfile ?? 0) : (currentProfile ?? 1) - 1;
  const active = Math.min(Math.max(reported, 0), count - 1);
  const next = library.profileList[active];
  if (next && active !== library.currentProfileIndex) {
    takeComputersPart(record, next);
    showRecord(deviceId);
  }
  library.profileList = Array.from({ length: count }, (_, slot) => {
    const known = library.profileList[slot];
    const name = known?.profileName ?? `Profile ${slot + 1}`;
    return known && slot !== active ? known : toProfile(record, name);
  });
  library.currentProfileIndex = active;
  return true;
}

const selectHardwareProfile = (deviceId: string, slot: number) =>
  sendStep('setProfile', deviceId, isMouse(deviceId) ? slot : slot + 1);

/** Reads what the device does after it changed to another of its own profiles. */
async function takeOverHardwareProfile(deviceId: string, library: ProfileConfig) {
  if (library.isSwitching) return false;
  const before = plainCopy(recordOf(deviceId).value);
  if (!(await readCompletely(deviceId))) {
    // The record may hold parts of both profiles by now.
    recordOf(deviceId).value = before;
    showRecord(deviceId);
    return false;
  }
  showCompleteRead(deviceId);
  const isMirrored = mirrorHardwareProfiles(deviceId, library);
  if (isMirrored) await writeLibrary(deviceId, library);
  return isMirrored;
}

/** Lets the device change to another of its own profiles and reads that. */
export const switchHardwareProfile = (deviceId: string, index: number) =>
  withLibrary(deviceId, async (library) => {
    if (!library.profileList[index] || !(await selectHardwareProfile(deviceId, index))) return false;
    if (await takeOverHardwareProfile(deviceId, library)) return true;
    if (!(await selectHardwareProfile(deviceId, library.currentProfileIndex))) giveUp(deviceId);
    return false;
  });

/** Follows a change of profile that the user made on the device itself. */
export const followHardwareProfile = (deviceId: string) =>
  withLibrary(deviceId, async (library) => {
    const isFollowed = await takeOverHardwareProfile(deviceId, library);
    if (!isFollowed) giveUp(deviceId);
    return isFollowed;
  });
