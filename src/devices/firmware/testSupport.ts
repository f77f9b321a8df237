/*
 * Stands in for the page, the file server and the connected device, so that an update can run from
 * offer to end in a test. The page replaces the globals that an update reports to and keeps what
 * they were given; tests read it from there. The server's address becomes the API address, against
 * which a firmware path is resolved.
 */
import type { DialogOptions } from 'naive-ui';
import { vi } from 'vitest';
import { updateDialogs } from '@/components/firmware/updateDialogs';
import { build } from '@/config/build';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { startLocalServer } from '../../../tests/localServer';
import { setUpdateDialogs } from './dialogs';

/** The page around an update: what the user is shown, and a hand that presses the offer's button. */
export function standInForPage() {
  const message = { success: vi.fn(), error: vi.fn() };
  const dialogs: (DialogOptions & { isOpen: boolean })[] = [];
  const open = (options: DialogOptions) => {
    const dialog = { ...options, isOpen: true };
    dialogs.push(dialog);
    // The entry stays in the list and only its flag changes, so a test can still see dialogs that
    // were closed.
    return { destroy: () => (dialog.isOpen = false) };
  };
  vi.stubGlobal('$message', message);
  /** What failed, in a dialog that is read and closed at once. */
  const failures: unknown[] = [];
  function fail({ title, onAfterLeave }: DialogOptions) {
    failures.push(title);
    onAfterLeave?.();
  }
  vi.stubGlobal('$dialog', { info: open, create: open, error: fail });
  setUpdateDialogs(updateDialogs);
  vi.stubGlobal('$loadingBar', { start: vi.fn(), finish: vi.fn(), error: vi.fn() });
  vi.spyOn(console, 'error').mockReturnValue();
  // The offer is the first dialog to open, so it is the one accepted; without a dialog nothing
  // happens.
  const accept = () => dialogs[0]?.onPositiveClick?.(new MouseEvent('click'));
  return { message, dialogs, failures, accept };
}

/** The maker's file server. */
export async function serveImage(
  image: string | Uint8Array,
  status = 200,
  type = 'application/octet-stream',
) {
  const { url } = await startLocalServer((_, response) =>
    response.writeHead(status, { 'Content-Type': type }).end(image),
  );
  // The path isn't looked at, so "/fw/a.bin" gets this image too.
  build.apiUrl = url;
}

export function makeCurrent(device: HIDDevice) {
  const keyboardConfig = { connectType: 'USB', routesName: [], keyList: [] } as unknown as KeyboardConfig;
  devices.set('pad', {
    device,
    isConnected: true,
    deviceType: 'keyboard',
    keyboardConfig,
    mouseConfig: null,
  });
  currentDeviceId.value = 'pad';
}
