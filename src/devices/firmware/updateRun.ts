import { t } from '@/i18n';
import type { TextKey } from '@/locales/textKey';
import { devices } from '@/store/deviceTable';
import { waitMs } from '@/utils/timing';
import { shell } from '@/devices/shell';
import { useHidDevicesStore } from '@/devices/store';
import { dialogs } from './dialogs';

/** A failure with a text of its own for the user. */
export class UpdateFailure extends Error {
  constructor(
    readonly textKey: TextKey,
    message: string,
  ) {
    super(message);
  }
}

function reportFailure(error: unknown) {
  console.error('The firmware update failed', error);
  $message.error(t(error instanceof UpdateFailure ? error.textKey : 'ota_firmware_upgrade_failed'));
}

const RELOAD_DELAY = 2000;

interface HeldDevice {
  setPercent: (percent: number) => void;
  /** Waits for the device to come back from a restart. */
  waitForReturn: () => Promise<HIDDevice | null>;
}

/**
 * Runs the part of an update in which the device must be left alone: progress covers the page and no one else
 * reconnects. Success or failure is told once, at the end. A device that restarted is read anew with the page.
 */
export async function updateDevice(
  deviceId: string,
  successText: string,
  install: (held: HeldDevice) => Promise<void>,
) {
  const store = useHidDevicesStore();
  let hasReturned = false;
  const { setPercent, close } = dialogs.showProgress();
  const bystanders = await navigator.hid.getDevices();
  store.isOtaUpgrading = true;
  try {
    await install({
      setPercent,
      async waitForReturn() {
        const device = await store.waitForDeviceReconnect(deviceId, undefined, bystanders);
        hasReturned ||= device !== null;
        return device;
      },
    });
    $message.success(successText);
  } catch (error) {
    reportFailure(error);
  }
  // Until the page starts anew, what it shows of the device is out of date: the cover stays.
  const isReadAnew = hasReturned && devices.get(deviceId)?.isConnected;
  if (isReadAnew) await waitMs(RELOAD_DELAY);
  store.isOtaUpgrading = false;
  close();
  if (isReadAnew) shell.reload();
  else if (!devices.get(deviceId)?.isConnected) {
    store.removeDisconnectedDevice(deviceId);
    // It may have come back while no one was allowed to take it in.
    await store.reconnectDevices();
  }
}

let isRunning = false;

/** One update at a time; the loading bar shows its preparation. */
export async function runUpdate<T>(prepare: () => Promise<T>, install: (prepared: T) => Promise<void>) {
  if (isRunning) return;
  isRunning = true;
  $loadingBar.start();
  try {
    const prepared = await prepare();
    $loadingBar.finish();
    await install(prepared);
  } catch (error) {
    $loadingBar.error();
    reportFailure(error);
  } finally {
    isRunning = false;
  }
}
