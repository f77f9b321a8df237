import type { ListenerHandle } from '@/config/protocols/records';
import { sendReport } from '@/config/protocols/sendReport';
import { startGetTftInfo, stopGetTftInfo } from '@/services/figureFeed';
import { currentDevice, currentDeviceId } from '@/store/deviceTable';
import { useProtocolStore } from '@/store/protocolStore';
import { handleMouseNotify } from './mouseNotices';
import { updateCurrentProfile } from './profiles';
import { reportLossSoon, shell } from './shell';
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

async function listen(kind: Kind, operation: string, ...args: unknown[]) {
  const deviceId = currentDeviceId.value;
  const removeListener = (await sendReport<ListenerHandle>(operation, deviceId, ...args))?.removeListener;
  if (!removeListener) return;
  if (currentDeviceId.value === deviceId) removers.set(kind, removeListener);
  else removeListener();
}

async function handleReset(deviceId: string) {
  if (isOtaUpgrading.value) return;
  const record = useProtocolStore().recordOf(deviceId).value;
  if (
    currentDevice.value?.keyboardConfig?.routesName.includes('performance') &&
    record.magneticAxisRTConfig
  ) {
    delete record.magneticAxisRTConfig;
    await updateCurrentProfile(deviceId);
  }
  shell.reload();
}

let isLinkLossPending = false;

function handleLinkLoss() {
  if (isLinkLossPending) return;
  isLinkLossPending = true;
  removeListeners(['linkLoss', 'sleep', 'wake']);
  is24GSleeping.value = false;
  if (currentDevice.value) currentDevice.value.isConnected = false;
  forgetConnectedDevice();
  reportLossSoon(() => (isLinkLossPending = false));
}

function followScreen() {
  let isWanted: boolean | undefined;
  return (report: ArrayLike<number>) => {
    const wants = report[3] === 1;
    if (wants === isWanted) return;
    isWanted = wants;
    if (wants) startGetTftInfo();
    else stopGetTftInfo();
  };
}

/** Listens to what the current device reports by itself. */
export async function followCurrentDevice() {
  removeListeners();
  const deviceId = currentDeviceId.value;
  const entry = currentDevice.value;
  if (entry?.deviceType === 'mouse') return listen('mouse', 'startDeviceStateListener', handleMouseNotify);

  await listen('reset', 'startResetListener', () => handleReset(deviceId));
  if (entry?.keyboardConfig?.connectType === '2.4G') {
    await listen('linkLoss', 'start24GDisconnectListener', handleLinkLoss);
    await listen('sleep', 'start24GSleepListener', () => (is24GSleeping.value = true));
    await listen('wake', 'start24GWakeListener', () => (is24GSleeping.value = false));
  }
  if (entry?.keyboardConfig?.tftConfig?.isShowTftInfo) {
    await listen('screen', 'startDeviceStateListener', SCREEN_FIGURES, followScreen());
  }
}

/** Leaves the current device alone: nothing more is heard from it or fed to it. */
export function leaveCurrentDevice() {
  currentDeviceId.value = '';
  removeListeners();
  is24GSleeping.value = false;
  stopGetTftInfo();
}
