/** A device's profiles: kept on the computer, switched, saved as they change, and carried in files. */
export { profileSwitchBus } from '@/store/profileSwitchBus';
export { flushAutosave, saveActiveProfile, scheduleAutosave } from './autosave';
export { exportProfile, importProfile, type ImportResult } from './files';
export {
  applyProfileToDeviceStorage,
  copyProfile,
  createProfile,
  deleteProfile,
  finishLibraryWork,
  getHardwareMaxProfile,
  getProfileConfig,
  renameProfile,
  saveProfileConfig,
  shownLibrary,
  switchProfile,
  syncDeviceStorageToProfile,
  updateCurrentProfile,
  updateProfile,
  type Profile,
  type ProfileConfig,
} from './library';
export { newProfileRecord } from './newProfile';
export {
  finishSwitch,
  followHardwareProfile,
  switchAndApplyProfile,
  switchHardwareProfile,
  syncHardwareProfiles,
} from './switching';
