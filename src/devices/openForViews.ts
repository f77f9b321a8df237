import { hasCorruptedFirmware, readCompletely, showCompleteRead } from './completeRead';
import { beginLast, comesLast, endMending, prepareOpening, setAnswerCheck } from '@/protocol/mending';
import { protocolOf, sendReportFromDevice, sendStep } from '@/protocol/sendReport';
import { forgetUnwritten } from '@/protocol/unwritten';
import { finishSwitch, saveOpened } from './profiles';
import { devices } from '@/store/deviceTable';
import { openingId } from './state';
import { dropDamagedParts, writeLeftOver } from './storedParts';

setAnswerCheck(async (deviceId, device) => {
  const protocol = protocolOf(devices.get(deviceId)!);
  return (await sendReportFromDevice('getDeviceInfo', device, protocol, false)) !== null;
});

async function readForViews(deviceId: string) {
  await dropDamagedParts(deviceId);
  let data = await readCompletely(deviceId);
  if (!data || hasCorruptedFirmware(data)) return data;
  // After a switch that was cut off the device does parts of two profiles, which belong to neither.
  const state = await finishSwitch(deviceId);
  if (state === 'restored') data = await readCompletely(deviceId);
  if (!data || !state) return null;
  // What followed a switch that was cut off belongs to neither profile.
  if (state !== 'restored' && !(await writeLeftOver(deviceId))) return null;
  forgetUnwritten(deviceId);
  // Reading the macros also brings back those that were put off.
  if (comesLast(deviceId, 'setMacroData')) {
    beginLast(deviceId);
    if (!(await sendStep('getMacroData', deviceId))) return null;
  }
  // Until its library says so, a switch isn't over.
  if (!(await saveOpened(deviceId)) && state === 'restored') return null;
  endMending(deviceId);
  showCompleteRead(deviceId);
  return data;
}

const MOST_TRIES = 3;

/**
 * Reads an open device for its views and takes what it does into its active profile. Null when it doesn't answer;
 * corrupted firmware is only reported.
 */
export async function openForViews(deviceId: string) {
  openingId.value = deviceId;
  const hidNow = () => devices.get(deviceId)?.device;
  const attempt = prepareOpening(deviceId);
  try {
    for (let tries = 1; ; tries++) {
      const hid = hidNow();
      const data = await attempt(() => readForViews(deviceId));
      // One that starts anew over a write is back as another object, often before its answer is missed.
      const isBack = hidNow()?.opened && hidNow() !== hid;
      const isCancelled = openingId.value !== deviceId;
      if (data || !isBack || isCancelled || tries === MOST_TRIES) return data;
    }
  } finally {
    if (openingId.value === deviceId) openingId.value = '';
  }
}
