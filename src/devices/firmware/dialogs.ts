import { effectScope, h, nextTick, ref, watch } from 'vue';
import { t } from '@/i18n';
import { currentDeviceId, devices } from '@/store/deviceTable';
import type { UpdateCheck } from './updateCheck';
import UpdateOffer from './UpdateOffer.vue';
import UpdateProgress from './UpdateProgress.vue';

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
  log: string,
  onAccept: () => void,
) {
  const dialog = $dialog.info({
    title: t('update_title'),
    positiveText: t('update_btn'),
    positiveButtonProps: { type: 'primary' },
    maskClosable: false,
    content: () => h(UpdateOffer, { version: String(latestVersion?.v), currentVersion, log }),
    onPositiveClick: onAccept,
    onAfterLeave: () => stopWatching(),
  });
  const stopWatching = watchDisconnect(currentDeviceId.value, () => dialog.destroy());
}

const askBeforeLeaving = (event: BeforeUnloadEvent) => event.preventDefault();

/** Covers the page until the update is over; nothing but `close` takes it away. */
export function showProgress() {
  const percent = ref(0);
  const dialog = $dialog.create({
    title: t('isp_text1'),
    showIcon: false,
    closable: false,
    maskClosable: false,
    closeOnEsc: false,
    content: () => h(UpdateProgress, { percent: percent.value }),
  });
  window.addEventListener('beforeunload', askBeforeLeaving);
  function close() {
    window.removeEventListener('beforeunload', askBeforeLeaving);
    // A dialog can only be taken away once it is drawn.
    void nextTick(() => dialog.destroy());
  }
  return { percent, close };
}
