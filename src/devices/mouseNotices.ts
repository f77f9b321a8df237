import { currentDevice, currentDeviceId } from '@/store/deviceTable';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { useProtocolStore } from '@/store/protocolStore';
import { readCompletely, showCompleteRead } from './completeRead';
import { flushAutosave, switchProfile, syncHardwareProfiles } from './profiles';

const BATTERY = 2;
const LIGHTING = 3;
const PROFILE = 4;
const DEVICE_STATE = 7;

export interface MouseNotice {
  type: number;
  [field: string]: unknown;
}

/** Puts the named fields of a notice into a block of the record, if the record has that block. */
function take(block: object | undefined, notice: MouseNotice, ...fields: string[]) {
  if (block) Object.assign(block, Object.fromEntries(fields.map((field) => [field, notice[field]])));
}

/** Keeps the record of the current mouse in step with changes made on the mouse itself. */
export function handleMouseNotify(notice: MouseNotice) {
  if (currentDevice.value?.deviceType !== 'mouse') return;
  const record = useProtocolStore().deviceStorage;
  if (notice.type === BATTERY) take(record.deviceInfo, notice, 'batteryLevel', 'chargeStatus');
  if (notice.type === LIGHTING) {
    const fields = ['mode', 'brightness', 'speed', 'colorMode', 'red', 'green', 'blue'];
    take(record.mouseLedEffect, notice, ...fields);
  }
  if (notice.type === DEVICE_STATE) take(record.gameModeInfo, notice, 'reportRate', 'currentDpiIndex');
  if (notice.type === PROFILE) {
    void followMouseProfileSwitch(currentDeviceId.value, Number(notice.currentProfile));
  }
}

let isFollowingMouseProfile = false;

/** The user switched the hardware profile on the mouse: reads what the mouse does now. */
async function followMouseProfileSwitch(deviceId: string, index: number) {
  const { deviceInfo } = useProtocolStore().recordOf(deviceId).value;
  if (isFollowingMouseProfile || !deviceInfo.version || deviceInfo.currentProfile === index) return;
  isFollowingMouseProfile = true;
  let success = false;
  await flushAutosave(deviceId);
  profileSwitchBus.emit({ type: 'start', index });
  try {
    deviceInfo.currentProfile = index;
    const data = (await switchProfile(deviceId, index)) && (await readCompletely(deviceId));
    if (data) {
      await showCompleteRead(deviceId, data);
      success = await syncHardwareProfiles(deviceId);
    }
  } catch (error) {
    console.error("The mouse's profile switch can't be followed", error);
  } finally {
    profileSwitchBus.emit({ type: 'finish', index, success });
    isFollowingMouseProfile = false;
  }
}
