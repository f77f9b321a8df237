import { toRaw } from 'vue';
import type { ListenerHandle } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';
import { recordOf } from '@/store/protocolStore';
import { isAcceptedInterface } from './identify';
import { LOSS_DELAY, reportLoss } from './inUse';
import { handleMouseNotify } from './mouseNotices';
import { updateCurrentProfile } from './profiles';
import { shell } from './shell';
import { isSameModel } from './twins';
import { forgetConnectedDevice, is24GSleeping, isOtaUpgrading } from './state';

/** Device state that tells whether a colour screen wants the computer's figures. */
const SCREEN_FIGURES = 6;

type Kind = 'reset' | 'mouse' | 'linkLoss' | 'sleep' | 'wake' | 'screen';
const removers = new Map<Kind, () => void>();

function removeListeners(kinds: Iterable<Kind> = [...removers.keys()]) {
  for (const kind of kinds) {
    removers.get(kind)?.();
    removers.delete(kind);
  }
}

/** Keeps a listener of the current device, once it is installed. */
async function keep(kind: Kind, installation: Promise<ListenerHandle | null>) {
  const deviceId = currentDeviceId.value;
  const removeListener = (await installation)?.removeListener;
  if (!removeListener) return;
  if (currentDeviceId.value === deviceId) removers.set(kind, removeListener);
  else removeListener();
}

async function handleReset(deviceId: string) {
  if (isOtaUpgrading.value) return;
  const record = recordOf(deviceId).value;
  if (
    currentDevice.value?.keyboardConfig?.routesName.includes('performance') &&
    record.magneticAxisRTConfig
  ) {
    delete record.magneticAxisRTConfig;
    await updateCurrentProfile(deviceId);
  }
  shell.reload();
}

function handleLinkLoss() {
  removeListeners(['linkLoss', 'sleep', 'wake']);
  is24GSleeping.value = false;
  forgetConnectedDevice();
  const entry = currentDevice.value;
  if (!entry) return;
  entry.isConnected = false;
  reportLoss(entry.device, LOSS_DELAY);
}

/** A device that was asked again and again stays silent. */
export function handleSilence(device: HIDDevice) {
  const used = currentDevice.value?.device;
  // Large uploads go to an interface of their own, which stands in no table.
  const isUsed = isAcceptedInterface(device)
    ? used === toRaw(device)
    : used !== undefined && isSameModel(used, device);
  // A receiver that is only asked what it is may stay silent: its keyboard sleeps, and nobody was using it.
  if (used && isUsed) reportLoss(used);
}

let isFeeding = false;

/** The feed, with the services that it asks, is loaded when a screen first wants it. */
async function feedScreen(isWanted: boolean) {
  if (isFeeding === isWanted) return;
  isFeeding = isWanted;
  const { startGetTftInfo, stopGetTftInfo } = await import('@/services/figureFeed');
  if (isFeeding) startGetTftInfo();
  else stopGetTftInfo();
}

function followScreen() {
  let isWanted: boolean | undefined;
  return (report: ArrayLike<number>) => {
    const wants = report[3] === 1;
    if (wants === isWanted) return;
    isWanted = wants;
    void feedScreen(wants);
  };
}

/** Listens to what the current device reports by itself. */
export async function followCurrentDevice() {
  removeListeners();
  const deviceId = currentDeviceId.value;
  const entry = currentDevice.value;
  if (entry?.deviceType === 'mouse')
    return keep('mouse', sendReport('startDeviceStateListener', deviceId, handleMouseNotify));

  await keep(
    'reset',
    sendReport('startResetListener', deviceId, () => handleReset(deviceId)),
  );
  if (entry?.keyboardConfig?.connectType === '2.4G') {
    await keep('linkLoss', sendReport('start24GDisconnectListener', deviceId, handleLinkLoss));
    await keep(
      'sleep',
      sendReport('start24GSleepListener', deviceId, () => (is24GSleeping.value = true)),
    );
    await keep(
      'wake',
      sendReport('start24GWakeListener', deviceId, () => (is24GSleeping.value = false)),
    );
  }
  if (entry?.keyboardConfig?.tftConfig?.isShowTftInfo) {
    await keep('screen', sendReport('startDeviceStateListener', deviceId, SCREEN_FIGURES, followScreen()));
  }
}

/** Leaves the current device alone: nothing more is heard from it or fed to it. */
export function leaveCurrentDevice() {
  currentDeviceId.value = '';
  removeListeners();
  is24GSleeping.value = false;
  void feedScreen(false);
}
