import { watch } from 'vue';
import { hasUnsavedWork } from '@/shell/unsavedWork';

/** What device management asks of the page around it. */
export const shell = {
  /** The device in use went away: lead the user home and say so. */
  deviceLost: () => {},
  /** The device was reset: everything has to be read again. */
  reload() {
    location.reload();
    // Who is asked and stays to save something gets there afterwards.
    watch(hasUnsavedWork, () => location.reload(), { once: true });
  },
};

export const setDeviceLostHandler = (handler: () => void) => void (shell.deviceLost = handler);
