/*
 * Puts an icon into the system tray, from which the window can be shown again or the program quit.
 * createTray does its work once per host, so a window created later adds neither a second icon nor
 * a second listener. The menu is rebuilt after each change of texts, because its labels are fixed
 * when it is built.
 */
import { build } from '@/config/build';
import { onMessagesChanged, translateMain } from './messages.ts';
import type { Host } from './platform.ts';
import { showMainWindow } from './showMainWindow.ts';

export function createTray(host: Host, icon: string | undefined) {
  if (!icon || host.tray) return;
  const { nativeImage, Tray } = host.platform;
  const image = nativeImage.createFromPath(icon);
  // The macOS menu bar shows an image at its own size.
  host.tray = new Tray(process.platform === 'darwin' ? image.resize({ height: 18 }) : image);
  host.tray.on('click', () => showMainWindow(host));
  buildTrayMenu(host);
  onMessagesChanged(() => buildTrayMenu(host));
}

export function buildTrayMenu(host: Host) {
  const { app, Menu } = host.platform;
  // While a tray exists, closing the window only hides it unless isQuitting is set.
  const quit = () => {
    host.isQuitting = true;
    app.quit();
  };
  host.tray?.setToolTip(build.appName);
  host.tray?.setContextMenu(
    Menu.buildFromTemplate([
      { label: translateMain('tray_show_window'), click: () => showMainWindow(host) },
      { type: 'separator' },
      { label: translateMain('tray_quit'), click: quit },
    ]),
  );
}
