import { hasCorruptedFirmware, readCompletely, showCompleteRead } from './completeRead';
import { beginLast, comesLast, endMending, whileOpening } from '@/protocol/mending';
import { sendStep } from '@/protocol/sendReport';
import { takeUnwritten } from '@/protocol/unwritten';
import { finishSwitch, syncHardwareProfiles, updateCurrentProfile } from './profiles';
import { openingId } from './state';
import { dropDamagedParts, writeLeftOver } from './storedParts';

async function readForViews(deviceId: string) {
  await dropDamagedParts(deviceId);
  let data = await readCompletely(deviceId);
  if (!data || hasCorruptedFirmware(data)) return data;
  // After a switch that was cut off the device does parts of two profiles, which belong to neither.
  const state = await finishSwitch(deviceId);
  if (state === 'restored') data = await readCompletely(deviceId);
  if (!data || !state) return null;
  // What followed a switch that was cut off belongs to neither profile.
  if (state === 'restored') takeUnwritten(deviceId);
  else if (!(await writeLeftOver(deviceId))) return null;
  if (comesLast(deviceId, 'setMacroData')) {
    beginLast(deviceId);
    if (!(await sendStep('getMacroData', deviceId))) return null;
  }
  endMending(deviceId);
  showCompleteRead(deviceId);
  if (!(await syncHardwareProfiles(deviceId))) await updateCurrentProfile(deviceId);
  return data;
}

/**
 * Reads an open device for its views and takes what it does into its active profile. Null when it doesn't answer;
 * corrupted firmware is only reported.
 */
export async function openForViews(deviceId: string) {
  openingId.value = deviceId;
  try {
    return await whileOpening(deviceId, () => readForViews(deviceId));
  } finally {
    if (openingId.value === deviceId) openingId.value = '';
  }
}
