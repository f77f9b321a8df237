import { effectScope, watch } from 'vue';
import { t } from '@/i18n';
import { currentDeviceId, devices } from '@/store/deviceTable';
import type { UpdateCheck } from './updateCheck';

/** What an update shows of itself. */
interface UpdateDialogs {
  /** Offers an update; the returned function takes the offer back. */
  offer: (
    texts: { version: string; currentVersion: string; log: string },
    onAccept: () => void,
    onClosed: () => void,
  ) => () => void;
  /** Covers the page until the update is over. */
  showProgress: () => { setPercent: (percent: number) => void; close: () => void };
  /** Says that the update failed, and what to do; ends when the user has read it. */
  tellFailure: (reason: string) => Promise<void>;
}

export let dialogs: UpdateDialogs;
export const setUpdateDialogs = (provided: UpdateDialogs) => void (dialogs = provided);

/** Calls back when the device stops being the connected current one. Lives on without any view. */
export function watchDisconnect(deviceId: string, callback: () => void) {
  const scope = effectScope(true);
  scope.run(() =>
    watch(
      () => currentDeviceId.value === deviceId && devices.get(deviceId)?.isConnected === true,
      (isConnected) => !isConnected && callback(),
      { flush: 'sync' },
    ),
  );
  return () => scope.stop();
}

/** Offers an update of the current device; the offer goes away with the device. */
export function offerUpdate(
  { latestVersion, currentVersion }: UpdateCheck,
  onAccept: () => void,
  log?: string | null,
) {
  const texts = {
    version: String(latestVersion?.v),
    currentVersion,
    log: log?.trim() || t('update_firmware'),
  };
  const takeBack = dialogs.offer(texts, onAccept, () => stopWatching());
  const stopWatching = watchDisconnect(currentDeviceId.value, takeBack);
}
