/*
 * Drives the settings page: it shows the stored settings as editable values, writes changes back,
 * and handles reset and update checks. Controls change one reactive object, and a writer then
 * merges it into the stored record and sends that. The record changes only after the device has
 * accepted the write. An effect copies the record back into the controls whenever no write or
 * profile switch is under way, which also undoes refused changes.
 */
import { computed, reactive, ref, toRefs, watch, watchEffect } from 'vue';
import { useRouter } from 'vue-router';
import { build } from '@/config/build';
import type { EnduranceMode } from '@/config/deviceConfig';
import { useLatestWrite } from '@/composables/useLatestWrite';
import { sendReport } from '@/protocol/sendReport';
import { useFirmwareUpdate } from '@/devices/firmware/useFirmwareUpdate';
import { useOtaUpdate } from '@/devices/firmware/useOtaUpdate';
import { updateCurrentProfile } from '@/devices/profiles';
import { is24GSleeping } from '@/devices/state';
import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';
import { confirm, withdrawQuestions } from '@/shell/confirm';
import { tellAfterReload } from '@/shell/toasts';
import { currentDevice } from '@/store/deviceTable';
import { holdDevice } from '@/store/heldDevice';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { getAssetUrl } from '@/utils/assets';
import { plainCopy } from '@/utils/plainCopy';
import { throttleFn } from '@/utils/timing';
import {
  forceReportRate,
  readSettings,
  settingEntriesOf,
  writeSettings,
  type DeviceSettings,
} from './deviceSettings';

const CHECK_PERIOD = 1000;
const RELOAD_DELAY = 500;
/**
 * These two are values of the model's endurance modes, compared with currentEnduranceMode.
 */
const POWER_SAVING = 1;
const ESPORTS = 3;

/** The settings that the device keeps, its reset and its update. */
export function useSettings() {
  const router = useRouter();
  // The page belongs to the device that was current when it was opened.
  const { deviceId, record, keyboardConfig } = holdDevice();

  const readStored = () => readSettings(record.value.gameModeInfo ?? {}, keyboardConfig);
  // This object must stay the same one: the refs given to the page point into it, so new values
  // are assigned to it rather than replacing it.
  const settings = reactive(readStored());

  const enduranceConfig = keyboardConfig?.settingsConfig?.enduranceConfig ?? [];
  const currentEnduranceItem = computed(() =>
    enduranceConfig.find(({ value }) => value === settings.currentEnduranceMode),
  );
  // Models without endurance modes are never locked, whatever power mode their record holds.
  const isReportRateLocked = computed(
    () => enduranceConfig.length > 0 && settings.currentEnduranceMode === POWER_SAVING,
  );

  /** The controls as they stand on the page, with their texts. */
  const settingEntries = computed(() =>
    settingEntriesOf(settings, keyboardConfig).map(({ field, title, note, choices, unit }) => ({
      field,
      value: settings[field],
      title: field === 'tftTimeMode' ? joinTexts('TFT', t(title)) : t(title),
      note: note && t(note),
      choices: choices?.map(({ value, text }) => ({
        value,
        label: text ? t(text) : joinTexts(value, unit ? t(unit) : ''),
      })),
      isLocked: isReportRateLocked.value && ['reportRate', 'wirelessReportRate'].includes(field),
    })),
  );

  const writer = useLatestWrite<void>(async () => {
    const stored = record.value.gameModeInfo;
    // Without a stored record there are no other fields to send along, so nothing is written.
    if (!stored) return;
    // Applied again at each write, so a rate that was changed some other way can't go out together
    // with power saving.
    if (isReportRateLocked.value) forceReportRate(settings, 1000, keyboardConfig);
    // The settings come last and win; fields they don't own, such as officeMode, keep their stored
    // values.
    const changed = { ...plainCopy(stored), ...writeSettings(settings, keyboardConfig) };
    if (await sendReport('setGameMode', deviceId, changed)) record.value.gameModeInfo = changed;
  });
  // Also after a refused write, and when another profile brings settings of its own.
  watchEffect(() => {
    // Copying during a write would overwrite what the user changed meanwhile. Both flags are
    // tracked, so the effect runs again when they clear.
    if (!writer.isBusy.value && !profileSwitchBus.isSwitching.value) Object.assign(settings, readStored());
  });
  const handleSaveKeyboardSettings = () => writer.soon();

  function changeSetting(field: keyof DeviceSettings, value: number | boolean) {
    Object.assign(settings, { [field]: value });
    handleSaveKeyboardSettings();
  }

  // Expects isOpenSleepMode to be set already. Switching on with a time of 0 starts at 1, since 0
  // would be read back as off; a time above 0 stays.
  function handleSleepModeToggle(isOn: boolean) {
    if (!isOn) settings.sleepTime = 0;
    else if (settings.sleepTime === 0) settings.sleepTime = 1;
    handleSaveKeyboardSettings();
  }

  function handleEnduranceClick({ value }: EnduranceMode) {
    // A click on the chosen mode must not reset a report rate that the user picked in it.
    if (value === settings.currentEnduranceMode) return;
    settings.currentEnduranceMode = value;
    // Each mode but esports starts at 1000 Hz, yet only power saving locks the rate there. In the
    // middle mode the user can raise it again.
    forceReportRate(settings, value === ESPORTS ? 8000 : 1000, keyboardConfig);
    handleSaveKeyboardSettings();
  }

  // The page outlives its device by a moment, in which another one of its model may come and get its id.
  const device = currentDevice.value?.device;
  // Compares the device objects and not the ids, as a second keyboard may come under the same id.
  const hasDevice = computed(() => currentDevice.value?.isConnected && currentDevice.value.device === device);
  // A reset gets no answer: one that a sleeping keyboard missed would pass for done.
  const canReset = computed(() => hasDevice.value && !is24GSleeping.value);
  // Any change takes open questions back, so an answer can't reach a device that has gone or
  // fallen asleep.
  watch(canReset, withdrawQuestions);

  async function handleResetAll() {
    if (!canReset.value || !(await confirm(t('reset_message'), { isAboutProfile: true }))) return;
    // A device that tells of its reset has the page start anew before it answers.
    const takeBack = tellAfterReload(t('macro_success'));
    // After a refusal, which is told, all stays as it is.
    if (!(await sendReport('resetAll', deviceId))) return takeBack();
    // The kept copy of this configuration no longer fits after the reset; its removal is passed on
    // to the current profile before the page reloads.
    if (record.value.magneticAxisRTConfig) {
      delete record.value.magneticAxisRTConfig;
      await updateCurrentProfile(deviceId);
    }
    setTimeout(() => location.reload(), RELOAD_DELAY);
  }

  const { hasUpdate, isLatestVersion, checkDeviceUpdate } = useFirmwareUpdate();
  const { showFittingUpdateDialog } = useOtaUpdate();
  // Throttled, so that quick clicks don't each start a check.
  const handleUpdate = throttleFn(async () => {
    const info = record.value.deviceInfo;
    const update = await checkDeviceUpdate(info, { deviceId });
    // No result means that the check failed, which is told apart from a check that found nothing
    // new.
    if (!update) $message.error(`${t('inspect')}: ${t('error')}`);
    else if (!update.hasUpdate) $message.success(t('update_error'));
    else showFittingUpdateDialog(update, info);
  }, CHECK_PERIOD);

  const productName = device?.productName ?? '';
  const firmwareName = computed(() => `${productName} v${record.value.deviceInfo.version ?? '0.00'}`);
  const hasUpdateCheck = build.apiUrl !== '';
  // The order matters: without an update address there is no note, a found update comes first, and
  // only then does it tell a confirmed latest version from one not checked yet.
  const updateNote = computed(() => {
    if (!hasUpdateCheck) return '';
    if (hasUpdate.value) return `🎉 ${productName} ${t('versionUpgrade')}`;
    return t(isLatestVersion.value ? 'versionName' : 'update_unchecked');
  });

  const menuList = computed(() => [
    { name: t('settingView'), tab: 0, badge: false },
    { name: t('keyNameSey'), tab: 1, badge: false },
    { name: t('updateName'), tab: 2, badge: hasUpdate.value },
  ]);
  const activeMenu = ref(0);

  // Spreading toRefs gives the page one ref for each setting, and writing to it changes the shared
  // object. That alone sends nothing; a handler has to start the write.
  return {
    ...toRefs(settings),
    settingEntries,
    changeSetting,
    productName,
    firmwareName,
    keyboardConfig,
    menuList,
    activeMenu,
    handleMenuClick: ({ tab }: { tab: number }) => void (activeMenu.value = tab),
    isReportRateLocked,
    handleSleepModeToggle,
    handleSaveKeyboardSettings,
    enduranceConfig,
    enduranceModeImages: Object.fromEntries(
      [1, 2, 3].map((mode) => [mode, getAssetUrl(`images/endurance-${mode}.svg`)]),
    ),
    currentEnduranceItem,
    handleEnduranceClick,
    handleResetAll,
    hasNewVersion: hasUpdate,
    updateNote,
    hasUpdateCheck,
    handleUpdate,
    // Where the program was opened on this page there is nothing to go back to.
    handleBack: () => (router.options.history.state.back ? router.back() : void router.replace('/')),
    handleHelp: () => void window.open(keyboardConfig?.settingsConfig?.helpLink),
  };
}

export type ShownSetting = ReturnType<typeof useSettings>['settingEntries']['value'][number];
