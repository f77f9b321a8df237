import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { kavri1k, kavri8k, plugIn, type SimulatedHid, type SimulatedKeyboard } from '~sim/index';
import { sendReport, setRefusalHandler } from '@/protocol/sendReport';
import { setLinkLossHandler } from '@/protocol/transport';
import { currentDeviceId, deviceIdOf, devices } from '@/store/deviceTable';
import { waitMs } from '@/utils/timing';
import { recordOf } from '@/store/protocolStore';
import { takeIntoUse } from '../inUse';
import { createProfile, switchAndApplyProfile } from '../profiles';
import { shell } from '../shell';
import { useHidDevicesStore } from '../store';
import { fetchFirmwareImage } from './image';
import { standInForPage } from './testSupport';
import { useUpdateState } from './updateCheck';
import { useOtaUpdate } from './useOtaUpdate';

vi.mock('./image');

/**
 * The bytes run from 0 to 250 and start over, so byte 251 is 0 and byte 256 is 5. As 251 is prime,
 * neighbouring blocks of 32 or 64 bytes differ, and a lost or swapped block shows in the
 * comparison.
 */
const image = Uint8Array.from({ length: 9000 }, (_, index) => index % 251);
const info = { manufacturer: 17, product: 63, firmwareStatus: 0 };
/**
 * The keyboard must report at least this v afterwards: 1.20 parses to 1.2 and passes, 1.19 falls
 * short. Without isHex the offer would save the file instead of installing it.
 */
const entry = { productId: 32982, productName: 'KAVRI 1K', v: 1.2, file_name: 'a.bin', isHex: true };

let page: ReturnType<typeof standInForPage>;
let hid: SimulatedHid;
let keyboard: SimulatedKeyboard;
let reload: ReturnType<typeof vi.spyOn>;

beforeEach(async () => {
  page = standInForPage();
  reload = vi.spyOn(shell, 'reload').mockReturnValue();
  setLinkLossHandler(() => false);
  vi.mocked(fetchFirmwareImage).mockResolvedValue(image);
  ({ hid, keyboard } = plugIn(kavri1k()));
  keyboard.firmware.nextVersion = '1.20';
  await useHidDevicesStore().initialize();
  // Faked only after initialize, as any timer that it waits for would otherwise stand still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function update(change: object = {}, device = info) {
  const latestVersion = { ...entry, ...change };
  useOtaUpdate().showOtaUpdateDialog({ hasUpdate: true, currentVersion: '1.1', latestVersion }, device);
  // Accepting starts the installation but gives no promise to wait for, so the clock is moved
  // instead. A minute is well above the two polling phases of at most 8 seconds each.
  page.accept();
  await vi.advanceTimersByTimeAsync(60_000);
}

// The last column counts restarts: one after the image is written, and one before it where the
// boot command is sent. Firmware status 1 skips that command, which leaves one.
it.each([
  ['directly', {}, info, 1],
  ['through the boot program', { isBootUpdate: true }, info, 2],
  [
    'where corrupted firmware left the boot program running',
    { isBootUpdate: true },
    { ...info, firmwareStatus: 1 },
    1,
  ],
])('updates a keyboard %s, and not its twin', async (_, change, device, restarts) => {
  kavri1k().plug(hid);
  const restart = vi.spyOn(keyboard, 'restart');
  await update(change, device);
  expect(keyboard.firmware.update.image).toEqual(image);
  expect(restart).toHaveBeenCalledTimes(restarts);
  expect(page.message.success.mock.calls).toHaveLength(1);
  expect(page.message.error).not.toHaveBeenCalled();
  expect(devices.get(currentDeviceId.value)?.device).toBe(keyboard.vendor);
  expect(reload).toHaveBeenCalledOnce();
});

// A row holds the expected text, a step that spoils the update and an optional change to the
// entry. Plain errors end as ota_firmware_upgrade_failed; the two other texts come with an
// UpdateFailure, from the check and from the transfer.
it.each<[string, string, () => unknown, object?]>([
  ['is made for another model', 'ota_firmware_verify_failed', () => (keyboard.firmware.info.product = 1)],
  [
    'loses its device before it is verified',
    'ota_firmware_upgrade_failed',
    () => (keyboard.onReceived = () => keyboard.received(0x81).length && keyboard.unplug()),
  ],
  [
    "can't be fetched",
    'ota_firmware_upgrade_failed',
    () => vi.mocked(fetchFirmwareImage).mockRejectedValue(new Error()),
  ],
  [
    'meets a device that stays away after its boot command',
    'ota_firmware_upgrade_failed',
    () => (keyboard.comesBack = false),
    { isBootUpdate: true },
  ],
  [
    'meets a device that stays away afterwards',
    'ota_firmware_upgrade_failed',
    () => (keyboard.comesBack = false),
  ],
  [
    'leaves the old version running',
    'ota_firmware_upgrade_failed',
    () => (keyboard.firmware.nextVersion = '1.19'),
  ],
  [
    'gets no more answers',
    'ota_firmware_send_failed',
    () => keyboard.loseAnswers({ command: 0x83, count: 1000, skip: 50 }),
  ],
  [
    'loses its device on the way',
    'ota_firmware_send_failed',
    () => {
      keyboard.onReceived = () => keyboard.received(0x83).length === 100 && keyboard.unplug();
    },
  ],
])('tells once why an update failed that %s', async (_, text, arrange, change) => {
  arrange();
  await update(change);
  // Messages and failures are put together, so an error that is told in both ways, or twice,
  // breaks the comparison.
  expect([...page.message.error.mock.calls.flat(), ...page.failures]).toEqual([text]);
  expect(page.message.success).not.toHaveBeenCalled();
  // The first dialog is the offer. A failure before the writing may never open the second, which
  // then counts as closed.
  expect(page.dialogs[1]?.isOpen ?? false).toBe(false);
  expect(useHidDevicesStore().isOtaUpgrading).toBe(false);
  expect(devices.size).toBe(keyboard.interfaces.length ? 1 : 0);
});

it('does not take a twin that is plugged in meanwhile for the keyboard that restarts', async () => {
  const twin = kavri1k();
  hid.devices.unshift(twin);
  // In a boot update the image goes out after the first restart, so the twin turns up before the
  // second.
  keyboard.onReceived = () => keyboard.received(0x83).length === 100 && twin.plug(hid);
  await update({ isBootUpdate: true });
  expect(page.failures).toEqual([]);
  expect(devices.get(currentDeviceId.value)?.device).toBe(keyboard.vendor);
});

it('announces the version no more that a keyboard may have taken which came back late', async () => {
  const { deviceUpdateMap } = useUpdateState();
  const deviceId = currentDeviceId.value;
  deviceUpdateMap.value = { [deviceId]: true, other: true };
  // Nothing returns, so the update has failed before the keyboard is plugged in again. It may run
  // the new version by then: its own mark has to go, while that of the other device stays.
  keyboard.comesBack = false;
  await update();
  keyboard.plug();
  await vi.advanceTimersByTimeAsync(1000);
  expect([...devices.keys()]).toEqual([deviceId]);
  expect(deviceUpdateMap.value).toEqual({ other: true });
});

it('ends without advice when another keyboard was opened while the file came', async () => {
  const other = kavri8k();
  other.plug(hid);
  await vi.advanceTimersByTimeAsync(1000);
  const otherId = deviceIdOf(other.vendor)!;
  vi.mocked(fetchFirmwareImage).mockImplementation(async () => {
    await useHidDevicesStore().openDevice(otherId);
    return image;
  });
  await update();
  expect(page.failures).toEqual([]);
  expect(page.message.error.mock.calls).toEqual([['ota_firmware_upgrade_failed']]);
  expect(page.dialogs[1]?.isOpen).toBe(false);
  expect(currentDeviceId.value).toBe(otherId);
});

it('has its keyboard to itself, while others go on', async () => {
  const twin = kavri1k();
  twin.plug(hid);
  await vi.advanceTimersByTimeAsync(1000);
  const twinId = deviceIdOf(twin.vendor)!;
  const tellRefusal = vi.fn();
  setRefusalHandler(() => tellRefusal);
  const during: number[] = [];
  const others: number[] = [];
  keyboard.onReceived = () => {
    if (useHidDevicesStore().isOtaUpgrading) during.push(keyboard.log.at(-1)!.command);
  };
  twin.onReceived = () => useHidDevicesStore().isOtaUpgrading && others.push(twin.log.at(-1)!.command);
  // As lights do that follow the music.
  const playing = new AbortController();
  const play = async (id: string) => {
    while (!playing.signal.aborted) {
      await sendReport('setMusicData', id, [1, 255, 0, 0], 0);
      await waitMs(10);
    }
  };
  void play(currentDeviceId.value);
  void play(twinId);
  await vi.advanceTimersByTimeAsync(100);
  // Proves that the stream reaches the keyboard before the update; otherwise its absence later
  // would mean nothing.
  expect(keyboard.received(0x32).length).toBeGreaterThan(5);

  await update({ isBootUpdate: true });
  playing.abort();
  expect(page.message.success).toHaveBeenCalledOnce();
  // The stream's 0x32 must be missing here. toSorted compares as text, which works because 128,
  // 130 and 131 have three digits each.
  expect([...new Set(during)].toSorted()).toEqual([0x80, 0x82, 0x83]);
  expect(others.length).toBeGreaterThan(100);
  expect(tellRefusal).not.toHaveBeenCalled();
});

it('goes on with a keyboard that was plugged in again while the file came', async () => {
  const deviceLost = vi.spyOn(shell, 'deviceLost').mockReturnValue();
  // reportLoss passes over devices that are not in use, so deviceLost would not be called without
  // this.
  takeIntoUse(keyboard.vendor);
  // The other one becomes current when this one goes.
  const other = kavri8k();
  hid.devices.unshift(other);
  other.plug(hid);
  await vi.advanceTimersByTimeAsync(1000);
  vi.mocked(fetchFirmwareImage).mockImplementation(async () => {
    keyboard.replug();
    // Longer than the LOSS_DELAY of 1500 ms, so a delayed report of the loss still falls into the
    // download.
    await waitMs(3000);
    return image;
  });
  await update();
  expect(page.message.success).toHaveBeenCalledOnce();
  expect(reload).toHaveBeenCalledOnce();
  expect(deviceLost.mock.calls).toEqual([[true]]);
});

it('lets a change of profile end that began while the file came', async () => {
  const deviceId = currentDeviceId.value;
  await sendReport('deviceInit', deviceId);
  await createProfile(deviceId, recordOf(deviceId).value);
  let switching: Promise<boolean> | undefined;
  vi.mocked(fetchFirmwareImage).mockImplementation(async () => {
    // Not awaited, so the image arrives while the switch is still running and both want the same
    // keyboard.
    switching = switchAndApplyProfile(deviceId, 1);
    return image;
  });
  await update();
  expect(await switching).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(page.message.success).toHaveBeenCalledOnce();
});

it('takes the offer back when the device goes away', async () => {
  useOtaUpdate().showOtaUpdateDialog({ hasUpdate: true, currentVersion: '1.1', latestVersion: entry }, info);
  keyboard.unplug();
  expect(page.dialogs[0]?.isOpen).toBe(false);
});

it.each([
  ['directly', {}],
  ['in its boot program', { isBootUpdate: true }],
])('ends as any loss does when the keyboard is unplugged while it is written %s', async (_, change) => {
  const deviceLost = vi.spyOn(shell, 'deviceLost').mockReturnValue();
  takeIntoUse(keyboard.vendor);
  keyboard.onReceived = () => keyboard.received(0x83).length === 100 && keyboard.unplug();
  await update(change);
  expect(deviceLost.mock.calls).toEqual([[true]]);
  expect(devices.size).toBe(0);
  expect(reload).not.toHaveBeenCalled();

  // While the count still stood at 100, the handler would pull the keyboard out again at its next
  // report.
  keyboard.onReceived = undefined;
  keyboard.plug();
  await vi.advanceTimersByTimeAsync(5000);
  expect(devices.get(currentDeviceId.value)?.device).toBe(keyboard.vendor);
});

it('does not keep the page covered while a keyboard stays silent', async () => {
  const restart = vi.spyOn(keyboard, 'restart').mockImplementation(() => {
    keyboard.silent = true;
    setTimeout(() => keyboard.replug(), 10);
  });
  const latestVersion = entry;
  useOtaUpdate().showOtaUpdateDialog({ hasUpdate: true, currentVersion: '1.1', latestVersion }, info);
  page.accept();
  // With fake timers, vi.waitFor moves the clock itself in small steps, so the 15 seconds below
  // count from the restart. They outlast the 8 that polling may take.
  await vi.waitFor(() => expect(restart).toHaveBeenCalled());
  await vi.advanceTimersByTimeAsync(15_000);
  expect(page.dialogs[1]?.isOpen).toBe(false);
  expect(page.failures).toEqual(['ota_firmware_upgrade_failed']);
});
