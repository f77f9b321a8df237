import { contextBridge, ipcRenderer } from 'electron';

// Built as one CommonJS file: a sandboxed page can load nothing else.
contextBridge.exposeInMainWorld('hostBridge', {
  setLocale: (language: string, catalogue: Record<string, string>) =>
    ipcRenderer.send('i18n:set-locale', language, catalogue),
  setTheme: (mode: string) => ipcRenderer.send('theme:set', mode),
});
