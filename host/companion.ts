import { execFile } from 'node:child_process';
import { access } from 'node:fs/promises';
import { connect } from 'node:net';
import { win32 } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';

const port = 9191;

/** Tells whether the companion service takes connections. */
export function isLocalServiceRunning(servicePort = port): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect({ host: '127.0.0.1', port: servicePort, timeout: 800 });
    const answer = (running: boolean) => {
      socket.destroy();
      resolve(running);
    };
    socket.once('connect', () => answer(true));
    socket.once('timeout', () => answer(false));
    socket.once('error', () => answer(false));
  });
}

async function runShell(program: string, args: string[], folder: string) {
  try {
    await promisify(execFile)(program, args, { cwd: folder, windowsHide: true });
  } catch (error) {
    const { message, stderr } = error as Error & { stderr?: string };
    throw new Error(stderr?.trim() || message, { cause: error });
  }
}

/** What the start of the service asks of the system. */
export const system = {
  isWindows: process.platform === 'win32',
  windowsFolder: process.env.SystemRoot ?? 'C:\\Windows',
  isLocalServiceRunning: () => isLocalServiceRunning(),
  access: (file: string) => access(file),
  runShell,
  wait: (milliseconds: number) => wait(milliseconds),
};

// The shell takes the typographic single quotes for plain ones, so they are doubled as well.
const quoted = (path: string) => `'${path.replace(/['\u2018-\u201b]/g, '$&$&')}'`;

/** Starts the companion service from its folder, on Windows only. A failure is logged and holds nothing up. */
export async function startLocalService(folder: string, sys = system) {
  if (!sys.isWindows || (await sys.isLocalServiceRunning())) return;
  try {
    const program = win32.join(folder, 'Music.exe');
    await sys.access(program);
    const command = `Start-Process -FilePath ${quoted(program)} -WorkingDirectory ${quoted(folder)} -Verb RunAs`;
    // By its full path: a program of the same name elsewhere must not get the elevation.
    const shell = win32.join(sys.windowsFolder, 'System32', 'WindowsPowerShell', 'v1.0', 'powershell.exe');
    await sys.runShell(shell, ['-NoProfile', '-NonInteractive', '-Command', command], folder);
    for (let probe = 0; probe < 20; probe++) {
      if (await sys.isLocalServiceRunning()) return console.log('The companion service has started.');
      await sys.wait(500);
    }
    console.warn(`Music.exe was started, but port ${port} is not ready.`);
  } catch (error) {
    console.error('The companion service did not start:', error);
  }
}
