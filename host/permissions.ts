import type { Host } from './platform.ts';

/** What the page may ask for besides its devices: reaching the companion service on this machine. */
const grantedOnRequest = new Set<string>(['local-network-access', 'loopback-network']);

/** The start page sees every attached HID device as granted; nothing else gets any. */
export function setupHidPermissions({ platform, trust }: Host) {
  const session = platform.session.defaultSession;

  session.setPermissionCheckHandler(
    (_contents, permission, requestingOrigin, { isMainFrame, requestingUrl, securityOrigin }) =>
      permission === 'hid' &&
      trust.isTrustedOrigin(securityOrigin ?? requestingOrigin) &&
      // Asked about an origin as a whole, the platform names no document, and no main frame either.
      (requestingUrl === undefined || (isMainFrame && trust.isStartPage(requestingUrl))),
  );

  // Without this handler the platform would grant every request: camera, screen, position...
  session.setPermissionRequestHandler((_contents, permission, answer, { isMainFrame, requestingUrl }) =>
    answer(grantedOnRequest.has(permission) && isMainFrame && trust.isStartPage(requestingUrl)),
  );

  session.setDevicePermissionHandler(
    ({ deviceType, origin }) => deviceType === 'hid' && trust.isTrustedOrigin(origin),
  );

  session.on('select-hid-device', (event, { frame, deviceList }, choose) => {
    event.preventDefault();
    const device = trust.isTrustedFrame(frame) ? deviceList[0] : undefined;
    if (device) choose(device.deviceId);
    else choose();
  });
}
