import type { DialogOptions, DialogReactive } from 'naive-ui';
import { t } from '@/i18n';
import { profileSwitchBus } from '@/store/profileSwitchBus';

const open = new Set<DialogReactive>();

interface Question extends DialogOptions {
  type?: 'warning' | 'success';
  /** Asked about the profile that the device is in: taken back when the device leaves it. */
  isAboutProfile?: boolean;
}

/** Asks the user before something is done; anything but the positive answer means no. */
export const confirm = (
  content: string,
  { type = 'warning', isAboutProfile = false, ...options }: Question = {},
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
        unsubscribe();
        resolve(false);
      },
    });
    open.add(dialog);
    const unsubscribe = profileSwitchBus.on(() => {
      if (!isAboutProfile) return;
      // It can still be clicked while it fades.
      resolve(false);
      dialog.destroy();
    });
  });

/** Takes back what is still being asked: the page that it is about is gone. */
export const withdrawQuestions = () => open.forEach((dialog) => dialog.destroy());
