import { get, set } from 'idb-keyval';
import { shallowRef, type ShallowRef } from 'vue';
import { t } from '@/i18n';
import type { DeviceInfo, DeviceStorage } from '@/records/deviceRecord';
import { holdDevice } from '@/store/heldDevice';
import { recordOf } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { isRecord } from '@/utils/isRecord';
import { createQueue } from '@/utils/queue';

/** A named copy of a device's record. */
export type Profile = DeviceStorage & { profileName: string };

/** Everything kept of one device's profiles. */
export interface ProfileConfig {
  profileList: Profile[];
  currentProfileIndex: number;
  /**
   * Set while another profile is brought onto the device. Whatever cuts the switch off, the device and its record
   * may hold parts of both until the active profile is written back: nothing of that is saved.
   */
  isSwitching?: boolean;
}

export const DEFAULT_PROFILE_NAME = 'profile';

const keyOf = (deviceId: string) => `${deviceId}-profile`;

export const toProfile = (record: DeviceStorage, profileName: string): Profile => ({
  ...plainCopy(record),
  profileName,
});

const libraries = new Map<string, ShallowRef<ProfileConfig | undefined>>();

/** A device's library as it was last stored or read, for all who show it. Change it through the functions below. */
export function shownLibrary(deviceId: string) {
  const shown = libraries.get(deviceId) ?? shallowRef<ProfileConfig>();
  libraries.set(deviceId, shown);
  return shown;
}

/** Libraries that last as long as the page, because the browser keeps no database or has no room left in it. */
const passing = new Map<string, ProfileConfig>();

function keepWhilePageStands(deviceId: string, error: unknown) {
  console.error(`The profiles of "${deviceId}" can't be kept`, error);
  $message.warning(t('profiles_not_kept'));
  passing.set(deviceId, { profileList: [], currentProfileIndex: 0 });
}

/** A failed read is no empty library: nothing may be stored over what could not be read. */
async function load(deviceId: string) {
  const unkept = passing.get(deviceId);
  if (unkept) return unkept;
  try {
    return await get<ProfileConfig>(keyOf(deviceId));
  } catch (error) {
    keepWhilePageStands(deviceId, error);
    return undefined;
  }
}

export async function writeLibrary(deviceId: string, library: ProfileConfig) {
  const stored = plainCopy(library);
  if (passing.has(deviceId)) passing.set(deviceId, stored);
  else await set(keyOf(deviceId), stored);
  shownLibrary(deviceId).value = stored;
}

/** As `writeLibrary`; where there is no room, the user is told, and it lasts as long as the page. */
export const writeOrKeepLibrary = (deviceId: string, library: ProfileConfig) =>
  writeLibrary(deviceId, library).catch((error: unknown) => {
    keepWhilePageStands(deviceId, error);
    return writeLibrary(deviceId, library);
  });

/** Leaves out what is damaged: it must not keep the rest from the user, nor reach the device. */
async function withoutDamage(stored: ProfileConfig, deviceId: string): Promise<ProfileConfig> {
  const { checkRecord } = await import('../recordCheck');
  const device = holdDevice(deviceId);
  const { keyList } = device.record.value;
  const profileList = stored.profileList.map((entry: unknown): Profile => {
    const profile = isRecord(entry) ? entry : {};
    const { sound, faults } = checkRecord(profile, device, { isOwn: true });
    for (const { message } of faults) console.error(`A part of a profile is left out: ${message}`);
    const damaged: string[] = faults.map(({ part }) => part);
    const whole = Object.entries(profile).filter(([part]) => !damaged.includes(part));
    const { profileName } = profile;
    return {
      protocol: 'default',
      deviceInfo: {},
      keyList,
      ...Object.fromEntries(whole),
      ...sound,
      profileName: typeof profileName === 'string' ? profileName : DEFAULT_PROFILE_NAME,
    };
  });
  if (profileList[stored.currentProfileIndex]) return { ...stored, profileList };
  // Which of them the device does isn't known any more. What it does gets a place of its own, over none of them.
  profileList.push(toProfile(device.record.value, DEFAULT_PROFILE_NAME));
  return { ...stored, profileList, currentProfileIndex: profileList.length - 1 };
}

export async function readLibrary(deviceId: string): Promise<ProfileConfig> {
  const stored = await load(deviceId);
  if (Array.isArray(stored?.profileList) && stored.profileList.length > 0) {
    return withoutDamage(stored, deviceId);
  }
  const profile = toProfile(recordOf(deviceId).value, DEFAULT_PROFILE_NAME);
  const library = { profileList: [profile], currentProfileIndex: 0 };
  // Nothing is stored yet that could be out of date at the next start.
  await writeOrKeepLibrary(deviceId, library);
  return library;
}

const queues = new Map<string, ReturnType<typeof createQueue>>();

/** Work on one device's library is done one piece after the other. A failure is logged and gives false. */
export async function withLibrary<T>(
  deviceId: string,
  work: (library: ProfileConfig) => T | Promise<T>,
): Promise<T | false> {
  const inTurn = queues.get(deviceId) ?? createQueue();
  queues.set(deviceId, inTurn);
  try {
    return await inTurn(async () => work(await readLibrary(deviceId)));
  } catch (error) {
    console.error(`The profiles of "${deviceId}" can't be worked on`, error);
    return false;
  }
}

/** Waits for work on a device's profiles that has begun; a switch that failed may still put the old one back. */
export const finishLibraryWork = async (deviceId: string) => queues.get(deviceId)?.(async () => {});

/** Changes the library and stores it, unless the change answers false. */
export const changeLibrary = <T>(deviceId: string, change: (library: ProfileConfig) => T | false) =>
  withLibrary(deviceId, async (library) => {
    const result = change(library);
    if (result !== false) await writeLibrary(deviceId, library);
    return result;
  });

/** Changes one profile; false when there is none at that index. */
const changeProfile = (
  deviceId: string,
  index: number,
  change: (profile: Profile, library: ProfileConfig) => unknown,
) =>
  changeLibrary(deviceId, (library) => {
    const profile = library.profileList[index];
    return profile !== undefined && change(profile, library) !== false;
  });

export const getProfileConfig = async (deviceId: string) =>
  (await withLibrary(deviceId, (library) => (shownLibrary(deviceId).value = library))) || undefined;

export const saveProfileConfig = (deviceId: string, config: ProfileConfig) =>
  withLibrary(deviceId, async () => {
    await writeLibrary(deviceId, config);
    return true;
  });

export const MAX_LOCAL_PROFILES = 4;

/** Adds a profile to those that the computer keeps, unless they are as many as may be. */
export const addProfile = ({ profileList }: ProfileConfig, profile: Profile) =>
  profileList.length < MAX_LOCAL_PROFILES && profileList.push(profile);

export const createProfile = (deviceId: string, record: DeviceStorage, name = DEFAULT_PROFILE_NAME) =>
  changeLibrary(deviceId, (library) => {
    const profile = toProfile(record, name);
    const count = addProfile(library, profile);
    if (count === 1) library.currentProfileIndex = 0;
    return count !== false && profile;
  });

export const copyProfile = (deviceId: string, index: number, name?: string) =>
  changeProfile(deviceId, index, (profile, library) =>
    addProfile(library, toProfile(profile, name ?? `${profile.profileName} Copy`)),
  );

/** The active profile and the last one stay. */
export const deleteProfile = (deviceId: string, index: number) =>
  changeProfile(deviceId, index, (_, library) => {
    if (library.profileList.length <= 1 || index === library.currentProfileIndex) return false;
    library.profileList.splice(index, 1);
    if (index < library.currentProfileIndex) library.currentProfileIndex--;
    return true;
  });

export const renameProfile = (deviceId: string, index: number, name: string) =>
  changeProfile(deviceId, index, (profile) => {
    profile.profileName = name.trim() || DEFAULT_PROFILE_NAME;
  });

/** Makes a profile the active one; the device isn't told. */
export const switchProfile = (deviceId: string, index: number) =>
  changeProfile(deviceId, index, (_, library) => {
    library.currentProfileIndex = index;
  });

export const updateProfile = (deviceId: string, index: number, fields: Partial<Profile>) =>
  changeProfile(deviceId, index, (profile) => Object.assign(profile, plainCopy(fields)));

/** The active profile, unless the device's record is part of another one. */
const savableProfile = ({ isSwitching, profileList, currentProfileIndex }: ProfileConfig) =>
  isSwitching ? undefined : profileList[currentProfileIndex];

/** Merges the device's record into the active profile. */
export const updateCurrentProfile = (deviceId: string) =>
  changeLibrary(deviceId, (library) => {
    const active = savableProfile(library);
    return active !== undefined && Boolean(Object.assign(active, plainCopy(recordOf(deviceId).value)));
  });

/**
 * Replaces the active profile by a record; its name stays. The device's own record is taken when its turn comes:
 * a switch before it changes both.
 */
export const syncDeviceStorageToProfile = (deviceId: string, record?: DeviceStorage) =>
  changeLibrary(deviceId, (library) => {
    const active = savableProfile(library);
    if (!active) {
      console.error(`"${deviceId}" has no active profile to save into`);
      return false;
    }
    library.profileList[library.currentProfileIndex] = toProfile(
      record ?? recordOf(deviceId).value,
      active.profileName,
    );
    return true;
  });

/** Replaces the device's record by a profile; what the device says of itself stays. */
export function applyProfileToDeviceStorage(deviceId: string, profile: Profile | DeviceStorage) {
  const record = recordOf(deviceId);
  const { deviceInfo, sn } = record.value;
  const { profileName: _, ...content } = plainCopy({ profileName: '', ...profile });
  record.value = {
    ...content,
    deviceInfo: Object.keys(deviceInfo).length ? deviceInfo : content.deviceInfo,
    ...(sn === undefined ? {} : { sn }),
  };
}

/** The number of profiles that the device itself keeps; 0 when it keeps just one. */
export const getHardwareMaxProfile = (deviceInfo?: Partial<DeviceInfo>) => {
  const count = deviceInfo?.maxProfile ?? 0;
  return count > 1 ? count : 0;
};
