import type { DialogOptions } from 'naive-ui';
import { t } from '@/i18n';
import { profileSwitchBus } from '@/store/profileSwitchBus';

/** Each takes back a question that stands. */
const withdrawals = new Set<() => void>();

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
      onClose: withdraw,
      onEsc: options.closeOnEsc === false ? undefined : withdraw,
      onAfterLeave() {
        withdrawals.delete(withdraw);
        unsubscribe();
        resolve(false);
      },
    });
    function withdraw() {
      // It can still be clicked while it fades.
      resolve(false);
      dialog.destroy();
    }
    withdrawals.add(withdraw);
    const unsubscribe = profileSwitchBus.on(() => isAboutProfile && withdraw());
  });

/** Takes back what is still being asked: the page or the device that it is about is gone. */
export const withdrawQuestions = () => withdrawals.forEach((withdraw) => withdraw());
