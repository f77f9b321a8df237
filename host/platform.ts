import type * as Electron from 'electron';
import type { Trust } from './trust.ts';

/** The pieces of the desktop platform that the host works with. */
export type Platform = Pick<
  typeof Electron,
  | 'app'
  | 'BrowserWindow'
  | 'dialog'
  | 'ipcMain'
  | 'Menu'
  | 'nativeImage'
  | 'nativeTheme'
  | 'protocol'
  | 'screen'
  | 'session'
  | 'shell'
  | 'Tray'
>;

export interface Host {
  readonly platform: Platform;
  readonly trust: Trust;
  /** Address of the page that the main window shows. */
  readonly startPage: string;
  /** True when the page comes from a development server. */
  readonly developing: boolean;
  /** Folder of the program's package.json. */
  readonly root: string;
  /** Folder that holds the companion service's own. */
  readonly resources: string;
  mainWindow?: Electron.BrowserWindow;
  tray?: Electron.Tray;
  isQuitting: boolean;
}
