import type { Host } from './platform.ts';

/** What the platform takes for granted to the page: its devices, and the clipboard, which it can write but never read. */
const granted = new Set<string>(['hid', 'clipboard-sanitized-write']);
/** What the page may ask for besides: the companion service on this machine, and what it plays. */
const grantedOnRequest = new Set<string>([
  'clipboard-sanitized-write',
  'local-network-access',
  'loopback-network',
  'display-capture',
]);

/** The start page sees every attached HID device as granted and may hear the computer; nothing else gets any. */
export function setupPermissions({ platform, trust }: Host) {
  const session = platform.session.defaultSession;

  session.setPermissionCheckHandler(
    (_contents, permission, requestingOrigin, { isMainFrame, requestingUrl, securityOrigin }) =>
      granted.has(permission) &&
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

  // Sound comes with a picture only: the page gets its own, never the screen's.
  session.setDisplayMediaRequestHandler(({ frame, userGesture, audioRequested }, answer) => {
    const isGranted = frame !== null && trust.isTrustedFrame(frame) && userGesture && audioRequested;
    answer(isGranted ? { video: frame, audio: 'loopback' } : null);
  });
}
