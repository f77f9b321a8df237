import { watch } from 'vue';
import { hasUnsavedWork } from '@/shell/unsavedWork';

/** What device management asks of the page around it. */
export const shell = {
  /** The device in use went away: lead the user home and say so, unless something else tells it. */
  deviceLost: (_isTold: boolean) => {},
  /** The device was reset: everything has to be read again. */
  reload() {
    location.reload();
    // Who is asked and stays to save something gets there afterwards.
    watch(hasUnsavedWork, () => location.reload(), { once: true });
  },
};

export const setDeviceLostHandler = (handler: typeof shell.deviceLost) => void (shell.deviceLost = handler);
