/** What device management asks of the page around it. */
export const shell = {
  /** The device in use went away: lead the user home and say so. */
  deviceLost: () => {},
  /** The device was reset: everything has to be read again. */
  reload: () => location.reload(),
};

export const setDeviceLostHandler = (handler: () => void) => void (shell.deviceLost = handler);
