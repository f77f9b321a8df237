import { t } from '@/i18n';
import type { TextKey } from '@/locales/textKey';
import { UPDATE_COMMANDS } from '@/protocol/default/commands';
import { reserveDevice } from '@/protocol/engine';
import { changesWritten } from '@/store/changeQueue';
import { currentDeviceId, deviceIdOf, devices } from '@/store/deviceTable';
import { waitMs } from '@/utils/timing';
import { shell } from '@/devices/shell';
import { finishLibraryWork } from '@/devices/profiles';
import { updatedDeviceId } from '@/devices/state';
import { useHidDevicesStore } from '@/devices/store';
import { isSameModel } from '@/devices/twins';
import { dialogs } from './dialogs';
import { forgetUpdateCheck } from './updateCheck';

/** A failure with a text of its own for the user. */
export class UpdateFailure extends Error {
  constructor(
    readonly textKey: TextKey,
    message: string,
  ) {
    super(message);
  }
}

function describeFailure(error: unknown) {
  console.error('The firmware update failed', error);
  return t(error instanceof UpdateFailure ? error.textKey : 'ota_firmware_upgrade_failed');
}

const RELOAD_DELAY = 2000;

interface HeldDevice {
  device: HIDDevice;
  setPercent: (percent: number) => void;
  /** Waits for the device to come back from a restart. */
  waitForReturn: () => Promise<HIDDevice | null>;
}

/** Keeps a device for its update, all its interfaces and what it restarts as; others of its model stay free. */
const reserveForUpdate = (deviceId: string, device: HIDDevice) =>
  reserveDevice(
    (other) => isSameModel(other, device) && (deviceIdOf(other) ?? deviceId) === deviceId,
    UPDATE_COMMANDS,
  );

/** Makes the device current once more, if it isn't, with nothing left to be written to it. */
async function openForUpdate(deviceId: string) {
  // Closed when another one was opened meanwhile.
  if (!devices.get(deviceId)?.device.opened) throw new Error('The device is gone');
  // Plugged in again during the preparation, it may stand beside another one.
  if (currentDeviceId.value !== deviceId) await useHidDevicesStore().openDevice(deviceId);
  await changesWritten();
  // Another profile may have been chosen during the preparation.
  await finishLibraryWork(deviceId);
  const bystanders = await navigator.hid.getDevices();
  const device = devices.get(deviceId)?.device;
  if (!device) throw new Error('The device is gone');
  return { device, bystanders };
}

/**
 * Runs the part of an update in which the device must be left alone: progress covers the page, and no one else talks to
 * the device or reconnects it. Success or failure is told once, at the end. A device that restarted is read anew with
 * the page.
 */
export async function updateDevice(
  deviceId: string,
  successText: string,
  install: (held: HeldDevice) => Promise<void>,
) {
  const store = useHidDevicesStore();
  let hasReturned = false;
  let failure: string | undefined;
  const { setPercent, close } = dialogs.showProgress();
  // As long as nothing is written, a failure needs no advice.
  const { device, bystanders } = await openForUpdate(deviceId).catch((error: unknown) => {
    close();
    throw error;
  });
  const release = reserveForUpdate(deviceId, device);
  store.isOtaUpgrading = true;
  // What comes while the device is there is another one, however alike.
  const noteBystander = ({ device }: HIDConnectionEvent) => {
    if (devices.get(deviceId)?.isConnected) bystanders.push(device);
  };
  navigator.hid.addEventListener('connect', noteBystander);
  try {
    await install({
      device,
      setPercent,
      async waitForReturn() {
        const device = await store.waitForDeviceReconnect(deviceId, undefined, bystanders);
        hasReturned ||= device !== null;
        return device;
      },
    });
    $message.success(successText);
  } catch (error) {
    failure = describeFailure(error);
  }
  navigator.hid.removeEventListener('connect', noteBystander);
  // Until the page starts anew, what it shows of the device is out of date: it stays covered.
  const isReadAnew = hasReturned && devices.get(deviceId)?.isConnected;
  if (isReadAnew && !failure) await waitMs(RELOAD_DELAY);
  close();
  const isRead = failure && dialogs.tellFailure(failure);
  if (isReadAnew) await isRead;
  store.isOtaUpgrading = false;
  const isGone = !isReadAnew && !devices.get(deviceId)?.isConnected;
  // It may run another version now.
  if (isGone || !failure) forgetUpdateCheck(deviceId);
  if (isReadAnew) shell.reload();
  if (isGone) store.removeDisconnectedDevice(deviceId);
  release();
  // It may have come back while no one was allowed to take it in.
  if (isGone) await store.reconnectDevices();
}

let isRunning = false;

/** One update at a time; the loading bar shows its preparation. */
export async function runUpdate<T>(
  prepare: () => Promise<T>,
  install: (prepared: T) => Promise<void>,
  deviceId = '',
) {
  if (isRunning) return;
  isRunning = true;
  updatedDeviceId.value = deviceId;
  $loadingBar.start();
  try {
    const prepared = await prepare();
    $loadingBar.finish();
    await install(prepared);
  } catch (error) {
    $loadingBar.error();
    $message.error(describeFailure(error));
  } finally {
    isRunning = false;
    updatedDeviceId.value = '';
  }
}
