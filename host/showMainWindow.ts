/*
 * Brings the main window to the front, restoring it if minimised; without a window it does
 * nothing.
 */
import type { Host } from './platform.ts';

export function showMainWindow({ mainWindow }: Host) {
  if (!mainWindow) return;
  if (mainWindow.isMinimized()) mainWindow.restore();
  mainWindow.show();
  mainWindow.focus();
}
