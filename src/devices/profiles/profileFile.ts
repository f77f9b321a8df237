import type { KeyRows } from '@/records/deviceRecord';
import { devices } from '@/store/deviceTable';
import { DEFAULT_PROFILE_NAME, type Profile } from './library';

/** Far more than the fullest profile needs. */
const MAX_FILE_SIZE = 2 * 1024 * 1024;

export class OtherDeviceError extends Error {}

const slotsOf = (rows: KeyRows = []) => rows.map((row) => row.map((key) => key.value).join()).join(';');

/** Reads a profile from a file that was exported for the same device; throws when the file is anything else. */
export async function readProfileFile(file: Blob, deviceId: string): Promise<Omit<Profile, 'deviceInfo'>> {
  if (file.size > MAX_FILE_SIZE) throw new Error('The file is too large for a profile');
  // The schemas are needed for files only: the program starts without them.
  const [v, { fileSchema, mouseProfileSchema, profileSchema }] = await Promise.all([
    import('valibot'),
    import('./profileSchema'),
  ]);
  const content = v.parse(fileSchema, JSON.parse(await file.text()));
  if (content.deviceId !== deviceId) throw new OtherDeviceError(`The profile is for "${content.deviceId}"`);

  const { deviceType, keyboardConfig } = devices.get(deviceId) ?? {};
  const schema = deviceType === 'mouse' ? mouseProfileSchema : profileSchema;
  const { issues, output } = v.safeParse(schema, content.profile);
  if (issues) throw new Error(`The profile is damaged at "${v.getDotPath(issues[0])}": ${issues[0].message}`);
  const read = { ...output, profileName: output.profileName || DEFAULT_PROFILE_NAME } as unknown as Profile;
  const layout = slotsOf(keyboardConfig?.keyList);
  const layers = [read.keyList, ...(read.fnKeyList ? [read.fnKeyList] : [])];
  if (layout && layers.some((rows) => slotsOf(rows) !== layout)) {
    throw new Error('The profile has another key layout');
  }
  return read;
}
