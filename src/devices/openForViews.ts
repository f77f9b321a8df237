import { hasCorruptedFirmware, readCompletely, showCompleteRead } from './completeRead';
import { holdDevice } from '@/store/heldDevice';
import { finishSwitch, keptByComputer, syncHardwareProfiles, updateCurrentProfile } from './profiles';

/** A read brings the device's part of the record anew. What the computer added may have been damaged in its store. */
async function dropDamaged(deviceId: string) {
  const { checkRecord } = await import('./recordCheck');
  const device = holdDevice(deviceId);
  const record = device.record.value;
  const added = Object.fromEntries(keptByComputer.map((part) => [part, record[part]]));
  for (const { part, message } of checkRecord(added, device, { isOwn: true }).faults) {
    console.error(`A part of the record is left out: ${message}`);
    delete record[part];
  }
}

/**
 * Reads an open device for its views and takes what it does into its active profile. Null when it doesn't answer;
 * corrupted firmware is only reported.
 */
export async function openForViews(deviceId: string) {
  await dropDamaged(deviceId);
  let data = await readCompletely(deviceId);
  if (!data || hasCorruptedFirmware(data)) return data;
  // After a switch that was cut off the device does parts of two profiles, which belong to neither.
  const state = await finishSwitch(deviceId);
  if (state === 'restored') data = await readCompletely(deviceId);
  if (!data || !state) return null;
  showCompleteRead(deviceId);
  if (!(await syncHardwareProfiles(deviceId))) await updateCurrentProfile(deviceId);
  return data;
}
