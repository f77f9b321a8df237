import { defineStore } from 'pinia';
import { currentDevice, currentDeviceId, deviceIdOf, devices } from '@/store/deviceTable';
import { hasCorruptedFirmware } from './completeRead';
import {
  closeAllDevice,
  closeDevice,
  connectPluggedDevice,
  openDevice,
  reconnectDevices,
  requestDevices,
} from './connect';
import { isAcceptedInterface } from './identify';
import { closePulled, LOSS_DELAY, reportLoss } from './inUse';
import { leaveCurrentDevice } from './listeners';
import { openForViews } from './openForViews';
import {
  firmwareCorruptedDeviceId,
  forgetConnectedDevice,
  hasSilentReceiver,
  historyConnect,
  is24GSleeping,
  isDemoMode,
  isLoading,
  isOtaUpgrading,
} from './state';
import { waitForDeviceReconnect } from './waitForReturn';

/** Drops a device that went away. Only who was working with it is led home. */
function removeDisconnectedDevice(deviceId: string) {
  const entry = devices.get(deviceId);
  if (entry && currentDeviceId.value === deviceId) {
    reportLoss(entry.device, LOSS_DELAY);
    leaveCurrentDevice();
    forgetConnectedDevice();
  }
  devices.delete(deviceId);
}

function handleHidDisconnect({ device }: HIDConnectionEvent) {
  // Also one that stands in no table: it may be taking an upload, or being asked what it is.
  closePulled(device);
  const deviceId = deviceIdOf(device);
  const entry = deviceId && devices.get(deviceId);
  if (!entry) return;
  if (isOtaUpgrading.value && deviceId === currentDeviceId.value) {
    entry.isConnected = false;
    return;
  }
  removeDisconnectedDevice(deviceId);
}

function handleHidConnect({ device }: HIDConnectionEvent) {
  if (isAcceptedInterface(device)) void connectPluggedDevice();
}

/** Reads the device that became current at start-up, so that its views can open at once. */
async function readCurrentDevice() {
  const deviceId = currentDeviceId.value;
  const data = deviceId && (await openForViews(deviceId));
  if (data) firmwareCorruptedDeviceId.value = hasCorruptedFirmware(data) ? deviceId : '';
}

async function startUp() {
  $loadingBar.start();
  try {
    navigator.hid.addEventListener('disconnect', handleHidDisconnect);
    navigator.hid.addEventListener('connect', handleHidConnect);
    const isConnected = await reconnectDevices();
    await readCurrentDevice();
    return isConnected;
  } finally {
    $loadingBar.finish();
  }
}

/** The devices that the program has open, and everything that opens, closes and follows them. */
export const useHidDevicesStore = defineStore('hidDevices', () => {
  const isSupported = Boolean(navigator.hid);
  let started: Promise<boolean> | undefined;

  /** Finds, opens and reads the attached devices, once a run however often it is called. */
  async function initialize() {
    if (!isSupported) return false;
    started ??= startUp().catch((error: unknown) => {
      console.error('Device management failed to start', error);
      started = undefined;
      return false;
    });
    return started;
  }

  return {
    devices,
    currentDeviceId,
    currentDevice,
    isLoading,
    isDemoMode,
    isSupported,
    historyConnect: historyConnect(),
    is24GSleeping,
    hasSilentReceiver,
    isOtaUpgrading,
    firmwareCorruptedDeviceId,
    initialize,
    requestDevices,
    openDevice,
    closeDevice,
    closeAllDevice,
    reconnectDevices,
    connectPluggedDevice,
    waitForDeviceReconnect,
    removeDisconnectedDevice,
  };
});
