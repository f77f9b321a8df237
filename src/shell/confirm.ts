import type { DialogOptions, DialogReactive } from 'naive-ui';
import { t } from '@/i18n';

const open = new Set<DialogReactive>();

/** Asks the user before something is done; anything but the positive answer means no. */
export const confirm = (
  content: string,
  { type = 'warning', ...options }: DialogOptions & { type?: 'warning' | 'success' } = {},
) =>
  new Promise<boolean>((resolve) => {
    const dialog = $dialog[type]({
      title: t('update_title'),
      content,
      positiveText: t('confirm'),
      negativeText: t('cancel'),
      maskClosable: false,
      ...options,
      onPositiveClick: () => resolve(true),
      onNegativeClick: () => resolve(false),
      onAfterLeave() {
        open.delete(dialog);
        resolve(false);
      },
    });
    open.add(dialog);
  });

/** Takes back what is still being asked: the page that it is about is gone. */
export const withdrawQuestions = () => open.forEach((dialog) => dialog.destroy());
