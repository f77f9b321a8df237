import { until } from '@vueuse/core';
import { DEVICE_NOTIFY_TYPE } from '@/protocol/mouse/commands';
import type { DeviceNotify } from '@/protocol/mouse/notices';
import { changesWritten, inTurn } from '@/store/changeQueue';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { recordOf, useProtocolStore } from '@/store/protocolStore';
import { saveActiveProfile, followHardwareProfile } from './profiles';
import { openingId } from './state';

type Field = Exclude<keyof DeviceNotify, 'type' | 'raw'>;

/** Puts the named fields of a notice into a block of the record, if the record has that block. */
function take(block: object | undefined, notice: DeviceNotify, ...fields: Field[]) {
  if (block) Object.assign(block, Object.fromEntries(fields.map((field) => [field, notice[field]])));
}

/** Keeps the record of the current mouse in step with changes made on the mouse itself. */
export function handleMouseNotify(notice: DeviceNotify) {
  if (currentDevice.value?.deviceType !== 'mouse') return;
  const record = useProtocolStore().deviceStorage;
  switch (notice.type) {
    case DEVICE_NOTIFY_TYPE.BATTERY:
      return take(record.deviceInfo, notice, 'batteryLevel', 'chargeStatus');
    case DEVICE_NOTIFY_TYPE.LIGHTING:
      take(record.mouseLedEffect, notice, 'mode', 'brightness', 'speed', 'colorMode');
      return take(record.mouseLedEffect, notice, 'red', 'green', 'blue');
    case DEVICE_NOTIFY_TYPE.DEVICE_STATE:
      return take(record.gameModeInfo, notice, 'reportRate', 'currentDpiIndex');
    case DEVICE_NOTIFY_TYPE.PROFILE:
      return void followMouseProfileSwitch(currentDeviceId.value, notice.currentProfile ?? 0);
  }
}

let isFollowingMouseProfile = false;
/** Quick fingers go on before the mouse was read: the last profile counts. */
let newestProfile = 0;

/** The user switched the hardware profile on the mouse: reads what the mouse does now. */
async function followMouseProfileSwitch(deviceId: string, index: number) {
  const { deviceInfo } = recordOf(deviceId).value;
  newestProfile = index;
  if (isFollowingMouseProfile || !deviceInfo.version || deviceInfo.currentProfile === index) return;
  isFollowingMouseProfile = true;
  // An opening may still be ending a switch that was cut off. Without one, not even a moment may pass before the start.
  if (openingId.value === deviceId) await until(openingId).not.toBe(deviceId);
  // From here on nobody begins a change. Those made before belong to the profile that the record is still about.
  profileSwitchBus.emit({ type: 'start', index, isUnasked: true });
  await changesWritten();
  await saveActiveProfile(deviceId);
  let followed: number;
  let success: boolean;
  do {
    followed = newestProfile;
    success = await inTurn(() => followHardwareProfile(deviceId));
  } while (success && followed !== newestProfile);
  profileSwitchBus.emit({ type: 'finish', index: followed, success });
  isFollowingMouseProfile = false;
}
