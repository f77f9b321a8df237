import { textOfJson } from '@/shell/files';
import { holdDevice } from '@/store/heldDevice';
import { modelIdOf } from '../twins';
import { DEFAULT_PROFILE_NAME, type Profile } from './library';

/** A file that is refused for a reason that the user can do something about. */
export class RefusedFile extends Error {
  constructor(
    readonly textKey: 'file_error' | 'profile_unfit',
    message: string,
  ) {
    super(message);
  }
}

/** Reads a profile from a file that was exported for the same device; throws when the file is anything else. */
export async function readProfileFile(file: Blob, deviceId: string): Promise<Omit<Profile, 'deviceInfo'>> {
  const { checkRecord, readExported } = await import('../recordCheck');
  const content = readExported(await textOfJson(file));
  if (modelIdOf(content.deviceId) !== modelIdOf(deviceId)) {
    throw new RefusedFile('file_error', `The profile is for "${content.deviceId}"`);
  }

  const device = holdDevice(deviceId);
  const { sound, faults } = checkRecord(content.profile, device);
  if (faults[0]) throw new RefusedFile('profile_unfit', faults[0].message);
  // Nothing of a device works without its keys, nor of a mouse without its sensitivity levels.
  const isWhole = device.mouseConfig ? sound.buttonList && sound.gameModeInfo : sound.keyList;
  if (!isWhole) throw new Error('The file holds only a part of a profile');
  return {
    protocol: device.record.value.protocol,
    keyList: [],
    ...sound,
    profileName: content.profile.profileName || DEFAULT_PROFILE_NAME,
  };
}
