/*
 * Hands Electron's modules, the development server's address and the resources folder to
 * startHost, which thus takes its platform as an argument.
 */
import {
  app,
  BrowserWindow,
  dialog,
  ipcMain,
  Menu,
  nativeImage,
  nativeTheme,
  protocol,
  screen,
  session,
  shell,
  Tray,
} from 'electron';
import { startHost } from './main.ts';

startHost(
  {
    app,
    BrowserWindow,
    dialog,
    ipcMain,
    Menu,
    nativeImage,
    nativeTheme,
    protocol,
    screen,
    session,
    shell,
    Tray,
  },
  { devServerUrl: process.env.DEV_SERVER_URL, resources: process.resourcesPath },
).catch((error: unknown) => {
  // Unlike quit, exit asks no window before it ends the program.
  console.error('The program could not start:', error);
  app.exit(1);
});
