/** What device management asks of the page around it. */
export const shell = {
  /** The device in use went away: lead the user home and say so, unless something else tells it. */
  deviceLost: (_isTold: boolean) => {},
  /** The device was reset: everything has to be read again. */
  reload: () => location.reload(),
};

export const setDeviceLostHandler = (handler: typeof shell.deviceLost) => void (shell.deviceLost = handler);
