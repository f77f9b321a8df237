import { t } from '@/i18n';

/** Asks the user before something is done; anything but "Confirm" means no. */
export const confirm = (content: string) =>
  new Promise<boolean>((resolve) => {
    $dialog.warning({
      title: t('update_title'),
      content,
      positiveText: t('confirm'),
      negativeText: t('cancel'),
      maskClosable: false,
      onPositiveClick: () => resolve(true),
      onNegativeClick: () => resolve(false),
      onAfterLeave: () => resolve(false),
    });
  });
