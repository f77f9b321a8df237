/*
 * Runs operations through `sendReport` and `sendReportFromDevice` on the device that
 * `openKeyboard` sets up and checks what the caller gets back. The cases go from the choice of
 * device and protocol to the outcome of a failure, which is null for a read and false for a
 * command. The last case sets both handlers, to tell a refused command from a lost link.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { openKeyboard, quietConsole } from '../../tests/openKeyboard';
import { currentDeviceId, devices } from '@/store/deviceTable';
// Loaded here, so that no test waits for it.
import './default';
import './mouse';
import { sendReport, sendReportFromDevice, setRefusalHandler } from './sendReport';
import { setLinkLossHandler } from './transport';

afterEach(() => vi.restoreAllMocks());

it('operations get the current or the named device, its configuration record and the arguments', async () => {
  const { keyboard, device } = await openKeyboard();
  expect(await sendReport('getGameMode')).toHaveProperty('sleepTime');
  currentDeviceId.value = '';
  expect(await sendReport('getSingleKeyData', 'keyboard', 33)).toHaveLength(1);
  expect(await sendReportFromDevice('getDeviceInfo', device, undefined, false)).toHaveProperty('version');
  expect([...new Set(keyboard.log.map(({ command }) => command))]).toEqual([0x11, 0x12, 0x10]);
});

it('a mouse without a named protocol is talked to as a mouse', async () => {
  const { device } = await openKeyboard();
  const entry = devices.get('keyboard')!;
  // The mouse's config names no protocol, so `protocolOf` falls back to `mouse` by the device
  // type.
  Object.assign(entry, { deviceType: 'mouse', keyboardConfig: null, mouseConfig: { routesName: [] } });
  quietConsole();
  const send = vi.spyOn(device, 'sendReport').mockRejectedValue(new Error('no mouse'));
  await sendReport('getDeviceInfo');
  expect(new Uint8Array(send.mock.calls[0]![1] as ArrayBuffer)[1]).toBe(0xa0);
});

it('every failure gives null and is logged; false stays false', async () => {
  const { error } = quietConsole();
  expect(await sendReport('getGameMode')).toBeNull();
  const { keyboard } = await openKeyboard();
  expect(await sendReport('noSuchOperation' as 'getGameMode')).toBeNull();
  expect(await sendReport('getGameMode', 'other')).toBeNull();
  keyboard.unplug();
  expect(await sendReport('getGameMode')).toBeNull();
  expect(await sendReport('resetAll')).toBe(false);
  // Four calls match: the one before a device is open, the unknown name, the unknown id and the
  // unplugged keyboard. The pattern leaves out what `resetAll` logs.
  expect(error.mock.calls.filter(([text]) => /getGameMode|noSuchOperation/.test(String(text)))).toHaveLength(
    4,
  );
});

it('a refused write is told, and a silent device reported', async () => {
  quietConsole();
  const tellRefusal = vi.fn();
  const tellLoss = vi.fn();
  setRefusalHandler(() => tellRefusal);
  setLinkLossHandler(tellLoss);
  vi.stubGlobal('location', { pathname: '/index.html' });
  const { keyboard } = await openKeyboard();
  // Clears the counts first, so that each triple holds the answer, the refusals and the losses of
  // one piece of work.
  const toldAfter = async (work: () => Promise<unknown>) => {
    vi.clearAllMocks();
    return [await work(), tellRefusal.mock.calls.length, tellLoss.mock.calls.length];
  };

  keyboard.failSends({ count: 1 });
  expect(await toldAfter(() => sendReport('resetAll'))).toEqual([false, 1, 0]);
  // `commands` holds false for this name, so the caller gets the false but the user is not told.
  expect(await toldAfter(() => sendReport('setLedSyncAnimation', '', []))).toEqual([false, 0, 0]);
  const withoutMacros = undefined as never;
  expect(await toldAfter(() => sendReport('setMacroData', '', withoutMacros))).toEqual([false, 1, 0]);
  keyboard.unplug();
  expect(await toldAfter(() => sendReport('setFnKeyData', '', []))).toEqual([false, 1, 1]);
  // `restoreAllMocks` does not bring back stubbed globals, so the stub is undone here.
  vi.unstubAllGlobals();
});
