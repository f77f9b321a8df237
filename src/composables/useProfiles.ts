/*
 * Gives the views of a device its profile list and the actions on it, and turns failures into
 * messages. Whatever changes the profile that the device runs takes one path: waiting changes are
 * written, the active profile is saved, the start is announced on the bus, the work runs and the
 * end is announced. The target of a running switch sits in a map outside the composable, so
 * callers for the same device see the same switch. Hardware profiles are a fixed set: an import
 * replaces one, and none can be added, copied or deleted here.
 */
import { computed, reactive, ref } from 'vue';
import { changesWritten } from '@/store/changeQueue';
import { orTell } from '@/devices/orTell';
import {
  copyProfile,
  createProfile,
  deleteProfile,
  getHardwareMaxProfile,
  getProfileConfig,
  MAX_LOCAL_PROFILES,
  renameProfile,
  saveActiveProfile,
  shownLibrary,
  switchAndApplyProfile,
  switchHardwareProfile,
} from '@/devices/profiles';
import { exportProfile, importProfile, type ImportResult } from '@/devices/profiles/files';
import { newProfileRecord } from '@/devices/profiles/newProfile';
import { t } from '@/i18n';
import type { TextKey } from '@/locales/textKey';
import { confirm } from '@/shell/confirm';
import { mayLeave } from '@/shell/unsavedWork';
import { holdDevice } from '@/store/heldDevice';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { waitMs } from '@/utils/timing';

/** The device settles before whoever streams to it goes on. */
const SETTLE_PAUSE = 100;

/** By device: the profile that a running switch leads to. */
const targets = reactive(new Map<string, number>());

/** The profiles of the device that is current when this is called; every view of the device shares them. */
export function useProfiles() {
  const { deviceId, record, mouseConfig } = holdDevice();

  const hardwareProfiles = computed(() => getHardwareMaxProfile(record.value.deviceInfo));
  const isHardwareProfile = computed(() => hardwareProfiles.value > 0);
  // A count of 0 hardware profiles falls through to the local limit.
  const MAX_PROFILES = computed(() => hardwareProfiles.value || MAX_LOCAL_PROFILES);
  const library = shownLibrary(deviceId);
  const profileList = computed(() => library.value?.profileList ?? []);
  // During a switch the target already counts as active: going from 0 to 2 shows 2 at once, and
  // the library's own index again when the target is removed, also after a failure.
  const activeProfile = computed(() => targets.get(deviceId) ?? library.value?.currentProfileIndex ?? 0);
  // Hardware profiles never reach it, since an import there replaces one instead of adding.
  const isImportLimitReached = computed(
    () => !isHardwareProfile.value && profileList.value.length >= MAX_PROFILES.value,
  );
  const isProfileSwitching = computed(() => targets.has(deviceId));
  const showLimitModal = ref(false);

  const initProfileConfig = async () => void (await getProfileConfig(deviceId));

  /** Saves what the user has changed so far; nothing may go on that would lose it. */
  async function saveChanges() {
    const isSaved = await saveActiveProfile(deviceId);
    if (!isSaved) $message.error(t('write_error'));
    return isSaved;
  }

  /** Runs work that gives the device another profile, announced to whoever else talks to the device. */
  async function whileSwitching(index: number, work: () => Promise<boolean>) {
    // Set before the first await, so that a second switch request finds `isProfileSwitching` true.
    targets.set(deviceId, index);
    try {
      // Waiting writes have to be done before the save and before the start is announced, because
      // from then on the writers drop new changes.
      await changesWritten();
      // A failed save ends here: neither start nor finish is emitted, and the finally block clears
      // the target.
      if (!(await saveChanges())) return;
      profileSwitchBus.emit({ type: 'start', index });
      let success = false;
      try {
        success = await work();
      } catch (error) {
        // Caught here so that the finish event still follows the start; without it, writers would
        // go on dropping changes.
        console.error('The profile switch failed', error);
      }
      await waitMs(SETTLE_PAUSE);
      profileSwitchBus.emit({ type: 'finish', index, success });
    } finally {
      targets.delete(deviceId);
    }
  }

  async function handleSwitchProfile(index: number) {
    // The question about unsaved work comes last, so that it isn't asked for a switch that won't
    // happen anyway.
    if (index === activeProfile.value || isProfileSwitching.value || !(await mayLeave())) return;
    await whileSwitching(index, async () => {
      const switchTo = isHardwareProfile.value ? switchHardwareProfile : switchAndApplyProfile;
      return orTell(
        deviceId,
        () => switchTo(deviceId, index),
        () => $message.error(t('write_error')),
      );
    });
  }

  /** Refuses what would add a profile to a full list or to the device's own ones. */
  function mayAdd() {
    if (isImportLimitReached.value) showLimitModal.value = true;
    // With hardware profiles this is false without the limit dialog, as the limit is never reached
    // there.
    return !isHardwareProfile.value && !isImportLimitReached.value;
  }

  async function tellFailure(change: Promise<unknown>) {
    // Only a falsy result is told here; a rejection passes on to the caller.
    if (!(await change)) $message.error(t('write_error'));
  }

  /** The list may have become full since it was asked for. */
  function tellNotAdded(text: TextKey) {
    if (isImportLimitReached.value) showLimitModal.value = true;
    else $message.error(t(text));
  }

  async function handleCreateProfile() {
    if (mayAdd() && !(await createProfile(deviceId, newProfileRecord(deviceId)))) tellNotAdded('write_error');
  }

  async function handleCopyProfile(index: number) {
    if (!mayAdd()) return;
    // Only the active profile is asked about and saved first; a declined question or a failed save
    // ends the copy.
    if (index === activeProfile.value && !((await mayLeave()) && (await saveChanges()))) return;
    if (!(await copyProfile(deviceId, index))) tellNotAdded('write_error');
  }

  /** Asks before a profile is lost for good. */
  const mayLose = (index: number, question: TextKey, isAboutProfile = false) =>
    confirm(t(question, { name: profileList.value[index]?.profileName }), { isAboutProfile });

  async function handleDeleteProfile(index: number) {
    if (isHardwareProfile.value || !(await mayLose(index, 'profile_delete_ask'))) return;
    await tellFailure(deleteProfile(deviceId, index));
  }

  const handleRenameProfile = (index: number, name: string) =>
    tellFailure(renameProfile(deviceId, index, name));

  async function handleExportProfile(index: number) {
    // `saveChanges` has already told the user about a failure.
    if (index === activeProfile.value && !(await saveChanges())) return;
    await exportProfile(deviceId, index);
  }

  /** Replaces the profile that the device is running. */
  async function importOntoDevice(file: File, replaceIndex: number) {
    // Stays the answer when the save fails or the import throws, because `whileSwitching` returns
    // no result itself.
    let result: ImportResult = { success: false };
    // The device may have changed to another one while the user was asked.
    if (replaceIndex !== activeProfile.value) return result;
    await whileSwitching(replaceIndex, async () => {
      result = await importProfile(deviceId, file, { replaceIndex });
      return result.success;
    });
    return result;
  }

  async function handleImportFile(file: File) {
    if (isProfileSwitching.value) return;
    if (isImportLimitReached.value) {
      showLimitModal.value = true;
      return;
    }
    const isReplacing = isHardwareProfile.value;
    if (isReplacing && !(await mayLeave())) return;
    // Noted before the question, so that `importOntoDevice` can compare it with the profile that
    // is active after the answer.
    const replaced = activeProfile.value;
    if (isReplacing && !(await mayLose(replaced, 'profile_replace_ask', true))) return;
    let result: ImportResult;
    const success = await orTell(
      deviceId,
      async () => {
        // Replacing changes the running profile and so takes the switching path; an import into
        // the local list doesn't.
        result = await (isReplacing ? importOntoDevice(file, replaced) : importProfile(deviceId, file));
        return result.success;
      },
      () => tellNotAdded(result.failure ?? 'profile_import_failed'),
    );
    if (!success) return;
    $message.success(t('profile_import_success'));
  }

  /** Takes the first profile among files that were dropped together. */
  async function handleDropFiles(files: File[]) {
    if (files.length === 0) return;
    // Name or type is enough: of a.png, b.json and c.json, b.json is imported.
    const file = files.find(({ name, type }) => name.endsWith('.json') || type === 'application/json');
    if (file) await handleImportFile(file);
    else $message.warning(t('profile_import_failed'));
  }

  // Hardware profiles offer rename and export; a local one adds copy, and delete too unless it is
  // active.
  const getProfileOptions = (index: number) => [
    { label: t('sty_name1'), key: 'rename' },
    ...(isHardwareProfile.value ? [] : [{ label: t('sty_name2'), key: 'copy' }]),
    { label: t('sty_name3'), key: 'export' },
    ...(isHardwareProfile.value || index === activeProfile.value
      ? []
      : [{ label: t('sty_name4'), key: 'delete' }]),
  ];

  const showRenameModal = ref(false);
  const currentRenameIndex = ref<number>();
  const modalRenameValue = ref('');

  function openRenameModal(index: number) {
    currentRenameIndex.value = index;
    modalRenameValue.value = profileList.value[index]?.profileName ?? '';
    showRenameModal.value = true;
  }

  function closeRenameModal() {
    showRenameModal.value = false;
    currentRenameIndex.value = undefined;
    modalRenameValue.value = '';
  }

  async function confirmModalRename() {
    // Compared with undefined because 0 is a valid index.
    if (currentRenameIndex.value === undefined) return;
    await handleRenameProfile(currentRenameIndex.value, modalRenameValue.value);
    // Closes after a refused rename too; `tellFailure` has shown the message by then.
    closeRenameModal();
  }

  return {
    listTitle: (mouseConfig ? 'title' : 'keyFile') as TextKey,
    MAX_PROFILES,
    isHardwareProfile,
    isImportLimitReached,
    profileList,
    activeProfile,
    isProfileSwitching,
    showRenameModal,
    showLimitModal,
    modalRenameValue,
    initProfileConfig,
    openRenameModal,
    closeRenameModal,
    confirmModalRename,
    getProfileOptions,
    handleSwitchProfile,
    handleCreateProfile,
    handleCopyProfile,
    handleDeleteProfile,
    handleRenameProfile,
    handleImportFile,
    handleDropFiles,
    handleExportProfile,
  };
}
