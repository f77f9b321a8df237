import { t } from '@/i18n';
import { sendStep } from '@/protocol/sendReport';

/** Tells the user when an upload to a screen could reach another keyboard of the same model in its place. */
export async function mayReachTwin(deviceId: string) {
  const hasTwin = await sendStep('hasUploadTwin', deviceId);
  if (hasTwin) $message.error(t('upload_twin'));
  return hasTwin;
}
