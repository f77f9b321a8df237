/*
 * Checks the start of the companion service on a made-up Windows machine, whose system calls are
 * mocks that a test can replace one by one. The waiting is mocked too, so twenty polls take no
 * time. The port probe alone is tried on a real socket.
 */
import { createServer, type AddressInfo } from 'node:net';
import { beforeEach, expect, test, vi } from 'vitest';
import { isLocalServiceRunning, startLocalService, type system } from './companion.ts';

/** A Windows machine on which the service answers from the given probe on. */
function machine(changes: Partial<typeof system> = {}, readyAtProbe = 2) {
  // By default probe 1, before the start, finds no service, and probe 2, the first poll after it,
  // does. With 1 the service runs from the outset, with Infinity it never comes up.
  let probes = 0;
  return {
    isWindows: true,
    windowsFolder: 'C:\\Windows',
    isLocalServiceRunning: vi.fn(async () => ++probes >= readyAtProbe),
    access: vi.fn(async () => {}),
    runShell: vi.fn(async () => {}),
    wait: vi.fn(async () => {}),
    ...changes,
  };
}

beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});

test('the service is started with elevation, and no quote in its path ends the path', async () => {
  const sys = machine();
  // The path holds typographic and plain quotes, which PowerShell takes alike. In the command each
  // one is doubled, while the working folder passed beside it stays unchanged.
  await startLocalService("C:\\Joe\u2019s \u2018game\u2019 'n' co", sys);
  expect(sys.runShell).toHaveBeenCalledExactlyOnceWith(
    'C:\\Windows\\System32\\WindowsPowerShell\\v1.0\\powershell.exe',
    [
      '-NoProfile',
      '-NonInteractive',
      '-Command',
      "Start-Process -FilePath 'C:\\Joe’’s ‘‘game’’ ''n'' co\\Music.exe' -WorkingDirectory 'C:\\Joe’’s ‘‘game’’ ''n'' co' -Verb RunAs",
    ],
    "C:\\Joe’s ‘game’ 'n' co",
  );
});

test('a running service is left alone, and other systems are not even probed', async () => {
  const running = machine({}, 1);
  await startLocalService('C:\\Music', running);
  expect(running.runShell).not.toHaveBeenCalled();
  const elsewhere = machine({ isWindows: false });
  await startLocalService('/Music', elsewhere);
  expect(elsewhere.isLocalServiceRunning).not.toHaveBeenCalled();
});

test('no failure holds up the start of the program', async () => {
  const fail = async () => {
    throw new Error('refused');
  };
  const withoutProgram = machine({ access: fail });
  await startLocalService('C:\\Music', withoutProgram);
  expect(withoutProgram.runShell).not.toHaveBeenCalled();
  await startLocalService('C:\\Music', machine({ runShell: fail }));
  // One error comes from the missing program, which stops the start before the shell, and one from
  // the shell itself.
  expect(console.error).toHaveBeenCalledTimes(2);

  const silent = machine({}, Infinity);
  await startLocalService('C:\\Music', silent);
  expect(silent.wait).toHaveBeenCalledTimes(20);
  expect(console.warn).toHaveBeenCalledOnce();
});

test('a probe tells a listening port from a closed one', async () => {
  const server = createServer();
  // Port 0 lets the system pick a free port; once the server is closed, the same port refuses the
  // connection.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  expect(await isLocalServiceRunning(port)).toBe(true);
  await new Promise((resolve) => server.close(resolve));
  expect(await isLocalServiceRunning(port)).toBe(false);
});
