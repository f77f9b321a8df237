import type { TextKey } from '@/locales/textKey';
import { recordOf } from '@/store/protocolStore';
import { exportJsonFile } from '@/shell/files';
import { modelIdOf } from '../twins';
import { addProfile, withLibrary, writeLibrary, type Profile } from './library';
import { RefusedFile, readProfileFile } from './profileFile';
import { installProfile } from './switching';

export interface ImportResult {
  success: boolean;
  /** What to tell the user of a failure. */
  failure?: TextKey;
}

/** Saves a stored profile as a file, by default under its own name. */
export const exportProfile = (deviceId: string, index: number, fileName?: string) =>
  withLibrary(deviceId, ({ profileList }) => {
    const profile = profileList[index];
    if (!profile) return false;
    exportJsonFile(
      // The serial number is nobody's business but the owner's.
      { deviceId: modelIdOf(deviceId), profile: { ...profile, sn: profile.sn && '' } },
      fileName?.replace(/\.json$/i, '') ?? profile.profileName,
    );
    return true;
  });

/** Adds a profile from a file, or brings it onto the device in place of the one at `replaceIndex`. */
export async function importProfile(
  deviceId: string,
  file: Blob,
  { replaceIndex }: { replaceIndex?: number } = {},
): Promise<ImportResult> {
  try {
    const read = await readProfileFile(file, deviceId);
    const success = await withLibrary(deviceId, async (library) => {
      const { deviceInfo, sn } = recordOf(deviceId).value;
      const profile: Profile = { ...read, deviceInfo, ...(sn === undefined ? {} : { sn }) };
      if (replaceIndex === undefined) {
        if (!addProfile(library, profile)) return false;
        await writeLibrary(deviceId, library);
        return true;
      }
      if (!library.profileList[replaceIndex]) return false;
      library.profileList[replaceIndex] = profile;
      return installProfile(deviceId, profile, library);
    });
    return { success };
  } catch (error) {
    console.error("The profile can't be imported", error);
    return {
      success: false,
      failure: error instanceof RefusedFile ? error.textKey : 'profile_import_failed',
    };
  }
}
