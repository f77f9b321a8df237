/** A device's profiles, as far as the program needs them from its start; `files` and `newProfile` are loaded with their list. */
export { profileSwitchBus } from '@/store/profileSwitchBus';
export { saveActiveProfile, scheduleAutosave } from './autosave';
export {
  applyProfileToDeviceStorage,
  copyProfile,
  createProfile,
  deleteProfile,
  finishLibraryWork,
  getHardwareMaxProfile,
  getProfileConfig,
  MAX_LOCAL_PROFILES,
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
export {
  finishSwitch,
  followHardwareProfile,
  keptByComputer,
  saveOpened,
  switchAndApplyProfile,
  switchHardwareProfile,
} from './switching';
