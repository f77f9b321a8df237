import { profileSwitchBus } from '@/store/profileSwitchBus';
import { syncDeviceStorageToProfile } from './library';

const DELAY = 500;

/** Devices whose record changed since it was last saved into the active profile. */
const pending = new Map<string, ReturnType<typeof setTimeout> | undefined>();

/** Saves the device's record into its active profile now; a waiting autosave is done with that. */
export function saveActiveProfile(deviceId: string) {
  clearTimeout(pending.get(deviceId));
  pending.delete(deviceId);
  return syncDeviceStorageToProfile(deviceId);
}

/** Call it on each change of a device's record: the active profile follows when the changes pause. */
export function scheduleAutosave(deviceId: string) {
  clearTimeout(pending.get(deviceId));
  // Between the start and the finish of a switch the record belongs to neither profile.
  pending.set(
    deviceId,
    profileSwitchBus.isSwitching.value ? undefined : setTimeout(saveActiveProfile, DELAY, deviceId),
  );
}

profileSwitchBus.on(() => {
  for (const deviceId of pending.keys()) scheduleAutosave(deviceId);
});
