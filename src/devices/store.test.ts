/*
 * Drives the device store against simulated keyboards and receivers, and checks the shared device
 * table, the state of the simulated hardware and the calls to the stubbed shell. A typical test
 * plugs devices in, lets the store list or initialize them, then provokes an event such as an
 * unplug, a sleep or a restart. The store follows many such events asynchronously, so results are
 * polled with vi.waitFor or reached by advancing fake timers. Table and current id are imported
 * from their own module and not owned by the store, so a test can read them directly.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { sendReport } from '@/protocol/sendReport';
import { setLinkLossHandler } from '@/protocol/transport';
import { currentDevice, currentDeviceId, devices } from '@/store/deviceTable';
import { useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { kavri1k, kavri8k, plugIn, receiver, screens } from '~sim/index';
import { serveSimulatedModels } from '~sim/records';
import { handleSilence } from './listeners';
import { shell } from './shell';
import { openForViews } from './openForViews';
import { useHidDevicesStore } from './store';

/**
 * An id joins vendor id, product id and product name with colons, the order in which
 * waitForDeviceReconnect splits it again.
 */
const WIRED_8K = '14502:10059:KAVRI 8K';
const WIRED_1K = '3141:32982:KAVRI 1K';
/**
 * Behind a receiver the manufacturer and product codes of the keyboard follow the name, here 17
 * and 8.
 */
const BEHIND_RECEIVER = '3141:65278:2.4G Dongle:17:8';
const errorToast = vi.fn();

beforeEach(() => {
  vi.restoreAllMocks();
  // One vi.fn serves all tests, so its calls are cleared here, or one test would count the toasts
  // of another.
  errorToast.mockClear();
  // Without this global, startUp would throw before it attaches its listeners, and initialize
  // would answer false.
  vi.stubGlobal('$loadingBar', { start() {}, finish() {}, error() {} });
  vi.stubGlobal('$message', { error: errorToast });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(shell, 'deviceLost').mockImplementation(() => {});
  vi.spyOn(shell, 'reload').mockImplementation(() => {});
});

describe('start-up', () => {
  it('opens every served device and reads the one used last', async () => {
    const { keyboard } = plugIn(kavri8k(), kavri1k());
    // 3141 and 32982 name the 1K, so it must become current although the 8K is plugged in first.
    localStorage.setItem('historyConnect', JSON.stringify({ vendorId: 3141, productId: 32982 }));
    const store = useHidDevicesStore();

    // The second call gets the promise kept in `started`, so a single startUp serves both.
    const results = await Promise.all([store.initialize(), store.initialize()]);

    expect(results).toEqual([true, true]);
    expect([...devices.keys()].toSorted()).toEqual([WIRED_8K, WIRED_1K]);
    expect(currentDeviceId.value).toBe(WIRED_1K);
    expect(keyboard.vendor.opened).toBe(true);
    // Start-up opens all served devices but reads only the current one: the 8K is open, yet
    // nothing was sent to it.
    expect(keyboard.received()).toEqual([]);
    expect(JSON.parse(localStorage.getItem(WIRED_1K) ?? '{}').keyList).toHaveLength(6);
  });

  it('marks a device with corrupted firmware and shows nothing of it', async () => {
    plugIn(kavri8k({ corrupted: true }));
    const store = useHidDevicesStore();
    await store.initialize();
    expect(store.firmwareCorruptedDeviceId).toBe(WIRED_8K);
    // This ref lives in the state module, so a value left here would outlast the test.
    store.firmwareCorruptedDeviceId = '';
  });

  it('makes no other device current when the first one can not be opened', async () => {
    const { keyboard } = plugIn(kavri8k(), kavri1k());
    // The failing device drops out of the table. The 1K is still opened and listed, but it doesn't
    // step in as the current one, so initialize answers false.
    keyboard.failingOpens = 1;
    expect(await useHidDevicesStore().initialize()).toBe(false);
    expect([...devices.keys()]).toEqual([WIRED_1K]);
    expect(currentDeviceId.value).toBe('');
  });

  // One report of 32 items with 8 bits each, that is 32 bytes.
  const reports = (reportId: number) => [{ reportId, items: [{ reportSize: 8, reportCount: 32 }] }];
  // A vendor collection that declares some reports, but no output report 0, is passed over in
  // favour of the real vendor interface. One whose three lists are all empty is still accepted.
  it.each<[string, HIDCollectionInfo, 'first' | 'vendor']>([
    ['feature reports alone', { featureReports: reports(0) }, 'vendor'],
    ['input reports alone', { inputReports: reports(0) }, 'vendor'],
    ['an output report of another number', { outputReports: reports(5) }, 'vendor'],
    ['no reports at all', { inputReports: [], outputReports: [], featureReports: [] }, 'first'],
  ])('finds whom to speak to behind a vendor collection with %s', async (_, declared, expected) => {
    const { keyboard } = plugIn(kavri8k());
    // Its other collection has an output report 0, for the lock lights.
    const first = keyboard.interfaces[0]!;
    // 0xff00 lies in the vendor-defined range of HID usage pages. The collection goes onto the
    // first interface, which would be picked wrongly if the page alone decided.
    first.collections.push({ usagePage: 0xff00, ...declared });
    await useHidDevicesStore().reconnectDevices();
    expect(currentDevice.value?.device).toBe({ first, vendor: keyboard.vendor }[expected]);
  });

  it('leaves alone what this edition does not serve', async () => {
    const other = kavri1k();
    // The name differs from the served "KAVRI 1K" only in its small k, so the comparison has to
    // respect case.
    Object.assign(other.model, { productName: 'KAVRI 1k' });
    plugIn(other);
    expect(await useHidDevicesStore().initialize()).toBe(false);
    expect(devices.size).toBe(0);
  });
});

describe('a keyboard behind its receiver', () => {
  // The receiver is the same in all cases; what it tells of the keyboard decides. Product 8 is
  // served, 9 is not, and a silent keyboard gives no codes from which to build an id.
  it.each([
    ['is known by its codes', { manufacturer: 17, product: 8 }, false, [BEHIND_RECEIVER]],
    ['is refused when its codes are unknown', { manufacturer: 17, product: 9 }, false, []],
    ['stays away while it sleeps', {}, true, []],
  ])('%s', async (_, info, silent, expected) => {
    const { keyboard } = plugIn(receiver(info));
    keyboard.silent = silent;
    await useHidDevicesStore().reconnectDevices();
    expect([...devices.keys()]).toEqual(expected);
  });

  it('holds up no other one while it sleeps, and follows when it wakes', async () => {
    const { keyboard } = plugIn(receiver(), kavri1k());
    keyboard.silent = true;
    await useHidDevicesStore().initialize();
    expect([...devices.keys()]).toEqual([WIRED_1K]);
    // initialize has already resolved without the sleeper. Waking it only after a question has
    // reached it makes sure that the wake falls into the time of asking.
    await vi.waitFor(() => expect(keyboard.received(), 'it is still being asked').not.toHaveLength(0));
    keyboard.wake();
    // A Map keeps the order of insertion, so the late keyboard stands second, and it must not take
    // over as the current device.
    await vi.waitFor(() => expect([...devices.keys()]).toEqual([WIRED_1K, BEHIND_RECEIVER]));
    expect(currentDeviceId.value).toBe(WIRED_1K);
  });

  it('is opened first where it was used last', async () => {
    // The history holds the ids of the receiver itself, without the codes of the keyboard behind
    // it.
    localStorage.setItem('historyConnect', JSON.stringify({ vendorId: 3141, productId: 65278 }));
    plugIn(kavri1k(), receiver());
    await useHidDevicesStore().initialize();
    expect(currentDeviceId.value).toBe(BEHIND_RECEIVER);
  });

  it('is followed through sleep, wake and the loss of its link', async () => {
    const { keyboard } = plugIn(receiver());
    const store = useHidDevicesStore();
    await store.initialize();

    // The checks follow without an await, so the notice of sleep must be handled synchronously.
    keyboard.sleep();
    expect(store.is24GSleeping).toBe(true);
    keyboard.wake();
    expect(store.is24GSleeping).toBe(false);

    // The fake clock has to be in place before the link is lost, or the timer started by the loss
    // would be a real one that advanceTimersByTime can't fire. Two losses within the delay still
    // lead to one deviceLost.
    vi.useFakeTimers();
    keyboard.loseLink();
    keyboard.loseLink();
    expect(currentDevice.value?.isConnected).toBe(false);
    vi.advanceTimersByTime(1500);
    vi.useRealTimers();
    expect(shell.deviceLost).toHaveBeenCalledOnce();
  });
});

describe('plugging and unplugging', () => {
  it('leaves the current device alone when another one is plugged in', async () => {
    const { hid, keyboard } = plugIn(kavri1k());
    const store = useHidDevicesStore();
    await store.initialize();
    const { vendor } = keyboard;
    const close = vi.spyOn(vendor, 'close');
    // The model used last is forgotten whenever any device goes away.
    store.historyConnect = {};
    // The new device is put in front of the current one, so a choice by mere order would switch to
    // it.
    hid.devices.unshift(kavri8k());
    hid.devices[0]?.plug(hid);

    await vi.waitFor(() => expect(devices.size).toBe(2));
    // A further listing must neither change the current device nor close it in order to open it
    // again.
    await store.reconnectDevices(false);
    expect(currentDeviceId.value).toBe(WIRED_1K);
    expect(close).not.toHaveBeenCalled();
  });

  it('lets go of an unplugged device and takes it in again', async () => {
    const { keyboard } = plugIn(kavri8k());
    await useHidDevicesStore().initialize();
    const old = keyboard.vendor;
    // The spy sits on the interface as it was before the unplug, because the listeners have to be
    // taken off that very object.
    const removed = vi.spyOn(old, 'removeEventListener');

    vi.useFakeTimers();
    keyboard.unplug();
    // Runs past LOSS_DELAY, after which the loss passed to reportLoss by removeDisconnectedDevice
    // reaches the shell.
    vi.advanceTimersByTime(1500);
    vi.useRealTimers();
    expect(devices.size).toBe(0);
    expect(currentDeviceId.value).toBe('');
    expect(removed).toHaveBeenCalled();
    expect(shell.deviceLost).toHaveBeenCalledOnce();

    keyboard.plug();
    // The unplug left no current device, so the one that returns becomes current again.
    await vi.waitFor(() => expect(currentDeviceId.value).toBe(WIRED_8K));
    expect(currentDevice.value?.device).toBe(keyboard.vendor);
  });

  // Outside an update the disconnect handler deletes the entry; during one it only marks the entry
  // as not connected. closePulled runs ahead of both branches, so the pending send must end either
  // way.
  it.each([false, true])('waits for no re-send to a pulled device (in an update: %s)', async (isUpdated) => {
    const { keyboard } = plugIn(kavri8k());
    const store = useHidDevicesStore();
    await store.initialize();
    const { vendor, bulk } = keyboard;
    // The bulk interface stands in no table. It is opened by hand to show that a pulled interface
    // is closed even so.
    await bulk.open();
    store.isOtaUpgrading = isUpdated;
    // The device goes the moment the report arrives, so no answer can follow.
    keyboard.onReceived = () => keyboard.unplug();
    const ended = vi.fn();

    vi.useFakeTimers();
    // Not awaited here, since its end may depend on the clock that is advanced below. It must
    // resolve with null and not reject.
    void sendReport('getLEDEffect').then(ended);
    // The time of the one answer that was on its way.
    await vi.advanceTimersByTimeAsync(500);
    vi.useRealTimers();
    store.isOtaUpgrading = false;
    expect(ended).toHaveBeenCalledWith(null);
    expect([vendor.opened, bulk.opened]).toEqual([false, false]);
  });

  it.each([
    ['unplugged while it is written to', true, 1],
    ['unplugged while another one is in use', false, 0],
  ])('tells what the user loses, once: %s', async (_, isCurrent, count) => {
    // With this handler both the disconnect event and the unanswered sends can report a loss, and
    // the two together must still count as one.
    setLinkLossHandler(handleSilence);
    const { keyboard } = plugIn(kavri8k(), kavri1k());
    const store = useHidDevicesStore();
    await store.initialize();
    // After start-up the 8K is current; opening the 1K turns it into the bystander of the second
    // case.
    if (!isCurrent) await store.openDevice(WIRED_1K);
    const history = plainCopy(store.historyConnect);
    vi.useFakeTimers();
    keyboard.unplug();
    // The fake clock stands still during this await, so both sends must end without any timer or
    // the test would hang.
    await Promise.all([sendReport('getLEDEffect', WIRED_8K), sendReport('getMacroData', WIRED_8K)]);
    await vi.advanceTimersByTimeAsync(3000);
    vi.useRealTimers();
    expect(shell.deviceLost).toHaveBeenCalledTimes(count);
    expect(devices.has(WIRED_8K)).toBe(false);
    // removeDisconnectedDevice forgets the last used model only when the current device goes, so
    // losing another one leaves the history as it was.
    if (!isCurrent) expect(store.historyConnect).toEqual(history);
  });

  it('is told also when an earlier used device takes the place of the lost one', async () => {
    const lost = kavri8k();
    plugIn(kavri1k(), lost);
    const store = useHidDevicesStore();
    await store.initialize();
    // Both get opened and read, and the 8K comes last so that it is the current one when it is
    // lost.
    for (const deviceId of [WIRED_1K, WIRED_8K]) {
      await store.openDevice(deviceId);
      await openForViews(deviceId);
    }
    lost.replug();
    await vi.waitFor(() => expect(currentDeviceId.value).toBe(WIRED_1K));
    // Real timers run here and the loss is told with a delay, so waitFor gets 3000 ms in place of
    // its default of 1000.
    await vi.waitFor(() => expect(shell.deviceLost).toHaveBeenCalledOnce(), 3000);
  });

  it('keeps two keyboards of one model apart', async () => {
    const twin = kavri8k();
    const { keyboard } = plugIn(kavri8k(), twin);
    const store = useHidDevicesStore();
    await store.initialize();
    twin.unplug();
    expect(currentDevice.value?.device).toBe(keyboard.vendor);
    twin.plug();

    // The one that restarts is waited for, however present the other is.
    const bystanders = await navigator.hid.getDevices();
    // During an update the disconnect handler keeps the entry, into which the returning object can
    // then be put.
    store.isOtaUpgrading = true;
    keyboard.restart();
    // The bystanders contain the twin, which agrees in vendor id, product id and name and would be
    // adopted by the first scan. They were listed before the restart, as the returning object must
    // not be among them. Passing undefined keeps the timeout of 15 seconds.
    const returned = await store.waitForDeviceReconnect(WIRED_8K, undefined, bystanders);
    store.isOtaUpgrading = false;
    expect(returned).toBe(keyboard.vendor);

    // The other one keeps its record and its profiles.
    keyboard.unplug();
    // The twin stays "#2" although the plain id is free again; moving up would hand it the record
    // of the other keyboard.
    await vi.waitFor(() => expect([...devices.keys()]).toEqual([`${WIRED_8K}#2`]));
    expect(devices.get(`${WIRED_8K}#2`)?.device).toBe(twin.vendor);
  });

  it('offers the screen of a keyboard that has one, beside one of its model without', async () => {
    serveSimulatedModels();
    plugIn(screens({ tftDirection: 255 }), screens());
    const store = useHidDevicesStore();
    await store.initialize();
    const ids = [...devices.keys()];
    for (const deviceId of ids) {
      await store.openDevice(deviceId);
      expect(await openForViews(deviceId)).toBeTruthy();
    }
    // Both entries are of one model, so a configuration shared by model would give them the same
    // routes.
    const routes = ids.map((deviceId) => devices.get(deviceId)!.keyboardConfig!.routesName);
    expect(routes.map((names) => names.includes('tft'))).toEqual([false, true]);
  });

  it('knows keyboards of one model by their numbers, whatever the order in which they come', async () => {
    const [first, second] = [kavri1k({ serialNumber: 'A' }), kavri1k({ serialNumber: 'B' })];
    const { hid } = plugIn(first, second);
    const store = useHidDevicesStore();
    await store.initialize();
    const ids = [WIRED_1K, `${WIRED_1K}#2`];
    // Reading stores a record with the serial number under each id, and tellApart later compares
    // against these numbers.
    for (const deviceId of ids) {
      await store.openDevice(deviceId);
      expect(await openForViews(deviceId)).toBeTruthy();
    }
    const found = () => ids.map((deviceId) => devices.get(deviceId)?.device);
    expect(found()).toEqual([first.vendor, second.vendor]);

    await store.closeAllDevice();
    for (const device of [first, second]) device.unplug();
    hid.devices.reverse();
    // B comes back alone and first. The plain id and "#2" are both free and stored, but B's number
    // matches the record of "#2", so tellApart picks that and leaves the plain id for A.
    second.plug();
    await vi.waitFor(() => expect(found()).toEqual([undefined, second.vendor]));
    first.plug();
    await vi.waitFor(() => expect(found()).toEqual([first.vendor, second.vendor]));
  });

  it('reads everything anew after a reset on the keyboard', async () => {
    const { keyboard } = plugIn(kavri8k());
    await useHidDevicesStore().initialize();
    keyboard.noticeReset();
    await vi.waitFor(() => expect(shell.reload).toHaveBeenCalledOnce());
  });

  it('waits through a restart during an update and keeps the entry', async () => {
    const { keyboard } = plugIn(kavri8k());
    const store = useHidDevicesStore();
    await store.initialize();
    store.isOtaUpgrading = true;
    keyboard.restart();
    const returned = await store.waitForDeviceReconnect(WIRED_8K);
    store.isOtaUpgrading = false;

    expect(returned).toBe(keyboard.vendor);
    expect(currentDevice.value).toMatchObject({ isConnected: true, device: keyboard.vendor });
    // Nothing restarts now. The attached object is the one already in the table and doesn't count
    // as returned, so the wait ends with null after 20 ms.
    expect(await store.waitForDeviceReconnect(WIRED_8K, 20)).toBeNull();
  });
});

describe('opening and choosing', () => {
  it('never lets a listing and an opening overlap', async () => {
    const { keyboard } = plugIn(kavri8k(), kavri1k());
    const store = useHidDevicesStore();
    await store.reconnectDevices();
    // All three start at once. The opening asked for last must win, and the listing between them
    // must not leave its interface closed.
    await Promise.all([store.openDevice(WIRED_1K), store.reconnectDevices(), store.openDevice(WIRED_8K)]);
    expect(currentDeviceId.value).toBe(WIRED_8K);
    expect(keyboard.vendor.opened).toBe(true);
  });

  it('opens and changes the chosen one of two keyboards of one model', async () => {
    const twin = kavri8k();
    const { hid, keyboard } = plugIn(kavri8k(), twin);
    const store = useHidDevicesStore();
    await store.initialize();
    // The twin is given speed 1 and the first keyboard 5, so a write that reaches the wrong one
    // shows in the memories.
    for (const chosen of [twin, keyboard]) {
      hid.choose = () => chosen;
      expect(await store.requestDevices()).toBe(true);
      expect(currentDevice.value?.device).toBe(chosen.vendor);
      expect(await openForViews(currentDeviceId.value)).toBeTruthy();
      const { ledEffect } = plainCopy(useProtocolStore().deviceStorage);
      await sendReport('setLEDEffect', '', { ...ledEffect!, speed: chosen === twin ? 1 : 5 });
    }
    expect([keyboard, twin].map(({ memory }) => memory.ledEffect[10])).toEqual([5, 1]);
    // The record of "#2" must still hold the twin's 1 after the other keyboard was set to 5.
    expect(useProtocolStore().recordOf(`${WIRED_8K}#2`).value.ledEffect?.speed).toBe(1);
  });

  it.each([
    ['a keyboard', kavri8k(), { productName: 'Another keyboard' }],
    ['a receiver that tells of a keyboard', receiver({ product: 9 }), {}],
  ])('gives %s without a record back when it is chosen', async (_, other, names) => {
    Object.assign(other.model, names);
    const { keyboard } = plugIn(other);
    const store = useHidDevicesStore();
    expect(await store.requestDevices()).toBe(false);
    expect(errorToast).toHaveBeenCalledWith('message_tarvolux_error');
    // The permission given in the chooser is withdrawn, so the refused device isn't listed as
    // granted later.
    expect(keyboard.granted).toBe(false);
  });
});
