/*
 * Installs firmware over a device's ordinary interface, or leaves the offer to the other update
 * dialog where the device takes it differently. After the user accepts, the device judges the
 * firmware first, then the file is fetched, and only then is it written, through the boot program
 * if the entry asks for that. Failures travel as exceptions to runUpdate: an UpdateFailure names
 * the text for the user, a plain Error stands for a general failure.
 */
import type { DeviceInfo } from '@/records/deviceRecord';
import type { BareArguments, OperationName } from '@/protocol/operations';
import { NO_ANSWER } from '@/protocol/default/commands';
import { sendReportFromDevice } from '@/protocol/sendReport';
import { t } from '@/i18n';
import type { FirmwareUpdateEntry } from '@/services/api/firmware';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { getFileNameFromUrl } from '@/shell/files';
import { waitMs } from '@/utils/timing';
import { offerUpdate, watchDisconnect } from './dialogs';
import { fetchFirmwareImage } from './image';
import { useUpdateState, type UpdateCheck } from './updateCheck';
import { runUpdate, UpdateFailure, updateDevice } from './updateRun';
import { saveFirmware, showUpdateDialog } from './useFirmwareUpdate';

/** Devices with this frame version take an update over their ordinary interface. */
const OVER_THE_AIR_FRAMES = 1;
/**
 * A device that answers at once gets 10 times 500 ms, so 5 seconds, to start the wanted program.
 */
const POLLS = 10;
const POLL_PERIOD = 500;
/** A silent device would take much longer to fail each poll. */
const LONGEST_START = 8000;

/** The update's operations, on the bare device: they need no record, and the device may run its boot program. */
const ask = <Name extends OperationName>(operation: Name, device: HIDDevice, ...args: BareArguments<Name>) =>
  sendReportFromDevice(operation, device, 'default', ...args);

/**
 * The 8 seconds cover the whole wait, not one poll. If each answer took 2 seconds, polls would end
 * after 2.5, 5 and 7.5 seconds, with no time for a fourth. A missing answer, or one from the other
 * program, just leads to the next poll.
 */
async function waitForRunningArea(device: HIDDevice, area: 'app' | 'boot') {
  const end = waitMs(LONGEST_START).then(() => 'over' as const);
  for (let poll = 0; poll < POLLS; poll++) {
    await waitMs(POLL_PERIOD);
    const info = await Promise.race([ask('getDeviceSystemInfo', device), end]);
    if (info === 'over') break;
    if (info?.runningArea === area) return info;
  }
  throw new Error(`The device does not run its "${area}" program`);
}

async function send(
  deviceId: string,
  device: HIDDevice,
  image: Uint8Array,
  onProgress: (percent: number) => void,
) {
  const abort = new AbortController();
  const stopWatching = watchDisconnect(deviceId, () => abort.abort());
  const options = { onProgress, abortSignal: abort.signal };
  const result = await ask('sendFirmwareInfo', device, image, options);
  // The watch ends before the result is judged, so a failed transfer doesn't leave it behind, and
  // the restart that follows a good one doesn't count as a disconnect.
  stopWatching();
  if (!result?.ok) {
    throw new UpdateFailure('ota_firmware_send_failed', `The transfer stopped with status ${result?.status}`);
  }
}

function install(entry: FirmwareUpdateEntry, info: Partial<DeviceInfo>) {
  // Kept from the start, because another device may become current while the file loads.
  const deviceId = currentDeviceId.value;
  const offered = Number.parseFloat(String(entry.v));

  async function prepare() {
    const device = devices.get(deviceId)?.device;
    if (!device) throw new Error('The device is gone');
    const { manufacturer = 0, product = 0 } = info;
    const answer = await ask('verifyFirmwareInfo', device, manufacturer, product);
    // Silence is sorted out before ok is looked at, so that only a real answer is told as a
    // refusal.
    if (!answer || answer.status === NO_ANSWER) throw new Error('The device does not answer');
    if (!answer.ok) throw new UpdateFailure('ota_firmware_verify_failed', 'The device refuses this firmware');
    return fetchFirmwareImage(entry.file_name, entry.sha256);
  }

  const write = (image: Uint8Array) =>
    updateDevice(
      deviceId,
      t('ota_firmware_upgrade_success'),
      async ({ device, setPercent, waitForReturn }) => {
        // A restarted device can come back as another HID object, so the later steps go to target.
        let target = device;
        // A device with corrupted firmware runs its boot program already.
        if (entry.isBootUpdate && info.firmwareStatus === 0) {
          if (!(await ask('enterDeviceBoot', target)))
            throw new Error('The device does not enter its boot program');
          const returned = await waitForReturn();
          // No return is fine while the old object is still open: it stays the target, and the
          // poll below finds out whether the boot program runs.
          if (!returned && !target.opened)
            throw new Error('The device stayed away after entering its boot program');
          target = returned ?? target;
          await waitForRunningArea(target, 'boot');
        }
        await send(deviceId, target, image, setPercent);
        setPercent(100);
        const updated = await waitForReturn();
        if (!updated) throw new Error('The device stayed away after the update');
        const { appVersion } = await waitForRunningArea(updated, 'app');
        // With 1.2 offered, a device that reports 1.19 has failed, while 1.2 or higher passes.
        if (appVersion < offered) throw new Error(`The device still runs version ${appVersion}`);
      },
    );

  return runUpdate(prepare, write, deviceId);
}

/** Offers an update that goes to the device over its ordinary interface. */
function showOtaUpdateDialog(result: UpdateCheck, info: Partial<DeviceInfo>) {
  const entry = result.latestVersion;
  if (!result.hasUpdate || !entry) return;
  offerUpdate(
    result,
    () =>
      void (entry.isHex ? install(entry, info) : saveFirmware(entry, getFileNameFromUrl(entry.file_name))),
  );
}

/** Offers an update the way that the device takes it. */
function showFittingUpdateDialog(result: UpdateCheck, info: Partial<DeviceInfo>) {
  if (info.frameVersion === OVER_THE_AIR_FRAMES) showOtaUpdateDialog(result, info);
  else showUpdateDialog(result);
}

export const useOtaUpdate = () => ({
  hasUpdate: useUpdateState().hasNewVersion,
  showOtaUpdateDialog,
  showFittingUpdateDialog,
});
