/*
 * Looks for a browser by building a list of full paths and taking the first that is a runnable
 * file. The order of the lists is therefore the order of preference, and PATH comes before the
 * usual install folders. Environment, platform and file check are parameters, so the search can be
 * run for a system other than the present one.
 */
import { accessSync, constants, statSync } from 'node:fs';
import { posix, win32 } from 'node:path';

const commands = [
  'chromium',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'microsoft-edge-stable',
  'chromium-browser',
  'chrome',
  'msedge',
];
const windowsPrograms = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
  'Chromium\\Application\\chrome.exe',
];
const macPrograms = ['Google Chrome', 'Microsoft Edge', 'Chromium'];

function isProgram(file: string) {
  try {
    accessSync(file, constants.X_OK);
    // A folder can pass the check for execution as well, so the kind of file is asked too.
    return statSync(file).isFile();
  } catch {
    return false;
  }
}

function usualPlaces(env: NodeJS.ProcessEnv, platform: NodeJS.Platform) {
  const { join } = platform === 'win32' ? win32 : posix;
  // An empty entry would turn into a bare name relative to the current folder.
  const folders = (env.PATH ?? env.Path ?? '').split(platform === 'win32' ? ';' : ':').filter(Boolean);
  const suffix = platform === 'win32' ? '.exe' : '';
  // The name counts before the folder: chromium in the last folder wins over google-chrome in the
  // first.
  const onPath = commands.flatMap((name) => folders.map((folder) => join(folder, name + suffix)));
  if (platform === 'win32') {
    const roots = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA].filter((root) => !!root);
    return [...onPath, ...roots.flatMap((root) => windowsPrograms.map((name) => join(root!, name)))];
  }
  if (platform === 'darwin') {
    return [...onPath, ...macPrograms.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`)];
  }
  return onPath;
}

/** Finds an installed Chromium-family browser; CONFIGURATOR_BROWSER names one outright. */
export function findBrowser(env = process.env, platform = process.platform, isThere = isProgram) {
  const places = env.CONFIGURATOR_BROWSER ? [env.CONFIGURATOR_BROWSER] : usualPlaces(env, platform);
  return places.find(isThere);
}
