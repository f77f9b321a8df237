import { defineStore } from 'pinia';
import { currentDevice, currentDeviceId, deviceIdOf, devices } from '@/store/deviceTable';
import { hasCorruptedFirmware, readCompletely, showCompleteRead } from './completeRead';
import {
  closeAllDevice,
  closeDevice,
  connectPluggedDevice,
  openDevice,
  reconnectDevices,
  requestDevices,
} from './connect';
import { isAcceptedInterface, plainIdentity } from './identify';
import { leaveCurrentDevice } from './listeners';
import { syncHardwareProfiles, updateCurrentProfile } from './profiles';
import { reportLossSoon } from './shell';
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

function removeDisconnectedDevice(deviceId: string) {
  devices.delete(deviceId);
  if (currentDeviceId.value === deviceId) leaveCurrentDevice();
  forgetConnectedDevice();
  reportLossSoon();
}

function handleHidDisconnect({ device }: HIDConnectionEvent) {
  const deviceId = deviceIdOf(device) ?? plainIdentity(device).deviceId;
  const entry = devices.get(deviceId);
  if (!entry) return;
  if (isOtaUpgrading.value && deviceId === currentDeviceId.value) entry.isConnected = false;
  else removeDisconnectedDevice(deviceId);
}

function handleHidConnect({ device }: HIDConnectionEvent) {
  if (isAcceptedInterface(device)) void connectPluggedDevice();
}

/** Reads the device that became current at start-up, so that its views can open at once. */
async function readCurrentDevice() {
  const deviceId = currentDeviceId.value;
  const data = deviceId && (await readCompletely(deviceId));
  if (!data) return;
  const isCorrupted = hasCorruptedFirmware(data);
  firmwareCorruptedDeviceId.value = isCorrupted ? deviceId : '';
  if (isCorrupted) return;
  showCompleteRead(deviceId);
  if (!(await syncHardwareProfiles(deviceId))) await updateCurrentProfile(deviceId);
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
    waitForDeviceReconnect,
    removeDisconnectedDevice,
  };
});
