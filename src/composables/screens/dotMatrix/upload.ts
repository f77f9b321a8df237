import type { OnProgress } from '@/composables/animations/useLongWork';
import { sendReport, sendStep } from '@/protocol/sendReport';
import type { DeviceInfo } from '@/records/deviceRecord';
import { mayReachTwin } from '../mayReachTwin';
import { encodeLedAnimation, ledFrameLimitOf, type LedAnimation, type LedScreen } from './ledAnimation';

/**
 * Clears a screen, if an upload can follow; false when it had better not. The screen may go on with what it shows: only
 * the upload tells whether it works.
 */
export async function clearForUpload(deviceId: string) {
  if (await mayReachTwin(deviceId)) return false;
  if (await sendStep('canUpload', deviceId)) await sendStep('clearLedData', deviceId);
  return true;
}

/** Shows as much of an animation as the screen takes, in place of what it showed. */
export async function uploadLedAnimation(
  deviceId: string,
  animation: LedAnimation,
  screen: LedScreen,
  info: Partial<DeviceInfo>,
  onProgress: OnProgress,
) {
  if (!(await clearForUpload(deviceId))) return false;
  const { head, colors } = encodeLedAnimation(animation, screen, ledFrameLimitOf(info));
  return sendReport('setLedUserAnimation', deviceId, head, colors, onProgress);
}
