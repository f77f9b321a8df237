/** What device management asks of the page around it. */
export const shell = {
  /** The current device went away: lead the user home and say so. */
  deviceLost: () => {},
  /** The device was reset: everything has to be read again. */
  reload: () => location.reload(),
};

export const setDeviceLostHandler = (handler: () => void) => void (shell.deviceLost = handler);

const LOSS_DELAY = 1500;

/** Tells the page of a loss after a moment in which the device's last events settle. */
export const reportLossSoon = (afterwards?: () => void) =>
  setTimeout(() => {
    shell.deviceLost();
    afterwards?.();
  }, LOSS_DELAY);
