import { defineAsyncComponent, h, nextTick, ref } from 'vue';
import { t } from '@/i18n';
import UpdateOffer from './UpdateOffer.vue';

// Seldom needed, and this module is there from the start.
const UpdateProgress = defineAsyncComponent(() => import('./UpdateProgress.vue'));

/** Offers an update; the returned function takes the offer back. */
function offer(
  texts: { version: string; currentVersion: string; log: string },
  onAccept: () => void,
  onClosed: () => void,
) {
  const dialog = $dialog.info({
    title: t('update_title'),
    positiveText: t('update_btn'),
    positiveButtonProps: { type: 'primary' },
    maskClosable: false,
    content: () => h(UpdateOffer, texts),
    onPositiveClick: onAccept,
    onAfterLeave: onClosed,
  });
  return () => dialog.destroy();
}

const askBeforeLeaving = (event: BeforeUnloadEvent) => event.preventDefault();

/** Covers the page until the update is over; nothing but `close` takes it away. */
function showProgress() {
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
  return { setPercent: (value: number) => void (percent.value = value), close };
}

/** Says that the update failed, and what to do; ends when the user has read it. */
const tellFailure = (reason: string) =>
  new Promise<void>((resolve) => {
    $dialog.error({
      title: reason,
      content: t('update_repeat'),
      positiveText: t('confirm'),
      maskClosable: false,
      onAfterLeave: resolve,
    });
  });

export const updateDialogs = { offer, showProgress, tellFailure };
