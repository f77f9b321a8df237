/*
 * Checks that changes still under way when the page closes get to the keyboard from the next page.
 * The cases leave changes unfinished on a slow or silent keyboard, then act out a page change:
 * pagehide fires, the browser's store is kept as it stood, the state in memory is emptied and the
 * keyboard is plugged in again. Opening the views then has to bring the keyboard up to date from
 * what was stored. Through atHome a case can alter the keyboard between the pages.
 */
import { clear } from 'idb-keyval';
import { beforeEach, expect, it, vi } from 'vitest';
import { assignAction, changeKey } from '@/composables/keys/keyBindings';
import { usePendingChange } from '@/composables/usePendingChange';
import type { LedEffect } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { standAgain, waitingWrites, watchPageHiding } from '@/store/changeQueue';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { holdDevice } from '@/store/heldDevice';
import { forgetPersistedRefs } from '@/store/persisted';
import { plainCopy } from '@/utils/plainCopy';
import { kavri8k, plugIn, type SimulatedKeyboard } from '~sim/index';
import { openForViews } from './openForViews';
import { useHidDevicesStore } from './store';

const SLOT_Q = 33;
const SLOT_A = 49;

watchPageHiding();

beforeEach(async () => {
  await clear();
  vi.stubGlobal('$loadingBar', { start() {}, finish() {}, error() {} });
  vi.stubGlobal('$message', { error() {}, success() {}, destroyAll() {} });
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

async function open(info?: Parameters<typeof kavri8k>[0]) {
  const { keyboard } = plugIn(kavri8k(info));
  await useHidDevicesStore().initialize();
  return { keyboard, device: holdDevice() };
}

/**
 * Looks the key up by its slot, which must occur in keyList, as there is no fallback for a slot
 * that isn't found. Callers leave the promise unawaited, so that the page goes while the change is
 * under way.
 */
const bind = (slot: number, name: string, value: number) => {
  const device = holdDevice();
  const rows = device.record.value.keyList;
  const row = rows.findIndex((keys) => keys.some((key) => key.value === slot));
  const position = { row, col: rows[row]!.findIndex((key) => key.value === slot) };
  return changeKey(device, 'normal', position, (key) =>
    assignAction(device, 'normal', [key], { name, page: 'KEYBOARD', value }),
  );
};

/** The page closes, takes what it remembers with it, and another one finds the keyboard. */
async function changePage(keyboard: SimulatedKeyboard, atHome = () => {}) {
  dispatchEvent(new Event('pagehide'));
  // The page runs no further than the end of the event.
  for (let turn = 0; turn < 200; turn++) await Promise.resolve();
  // This copy is what the old page managed to store. The store is refilled from it below, which
  // drops whatever unplugging or atHome causes to be written.
  const left = { ...localStorage };
  keyboard.unplug();
  atHome();
  localStorage.clear();
  Object.assign(localStorage, left);
  // A real new page loads its modules afresh. Here they stay loaded, so what they hold in memory
  // is emptied by hand before the keyboard returns.
  forgetPersistedRefs();
  waitingWrites.clear();
  standAgain();
  devices.clear();
  keyboard.latency = 0;
  keyboard.plug();
  await useHidDevicesStore().reconnectDevices();
}

async function startAnew(keyboard: SimulatedKeyboard, atHome = () => {}) {
  const deviceId = currentDeviceId.value;
  await changePage(keyboard, atHome);
  expect(await openForViews(deviceId)).toBeTruthy();
}

it('keeps what was changed a moment before the page goes, key changes that queue too', async () => {
  const { keyboard, device } = await open();
  keyboard.latency = 20;
  const { change } = usePendingChange((effect: LedEffect) => sendReport('setLEDEffect', '', effect));
  change({ ...plainCopy(device.record.value.ledEffect!), speed: 1 });
  // Three changes of one key queue up, and the last has to win: usage 7 gives [2, 0, 7, 0] below.
  for (const usage of [5, 6, 7]) void bind(SLOT_Q, 'x', usage);
  void bind(SLOT_A, 'C', 6);
  await startAnew(keyboard);
  expect(keyboard.slot(SLOT_Q)).toEqual([2, 0, 7, 0]);
  expect(keyboard.slot(SLOT_A)).toEqual([2, 0, 6, 0]);
  expect(keyboard.memory.ledEffect[10]).toBe(1);
  expect(holdDevice().record.value.ledEffect?.speed).toBe(1);
});

it('finds room for the changes where the store of the browser is full', async () => {
  const { keyboard } = await open();
  const { change } = usePendingChange((effect: LedEffect) => sendReport('setLEDEffect', '', effect));
  // Bound before the spy is installed, as the mock would otherwise call itself.
  const store = localStorage.setItem.bind(localStorage);
  const sizeOf = (items: object) => JSON.stringify(items).length;
  const fullSize = sizeOf(localStorage);
  const setItem = vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
    // The size is reckoned with the new text in place of the old one, so a write fails if it would
    // make the store larger than it was at the start. A new item therefore needs room made
    // elsewhere.
    if (sizeOf({ ...localStorage, [key]: text }) > fullSize) throw new DOMException('', 'QuotaExceededError');
    store(key, text);
  });
  keyboard.latency = 20;
  change({ ...plainCopy(holdDevice().record.value.ledEffect!), speed: 1 });
  void bind(SLOT_Q, 'B', 5);
  await startAnew(keyboard, () => setItem.mockRestore());
  expect(keyboard.slot(SLOT_Q)).toEqual([2, 0, 5, 0]);
  expect(keyboard.memory.ledEffect[10]).toBe(1);
});

it('leaves the other profile of the keyboard alone', async () => {
  const { keyboard } = await open({ maxProfile: 2 });
  keyboard.latency = 20;
  void bind(SLOT_Q, 'B', 5);
  // The change was meant for the profile that was active before. 20 is the HID usage of Q, so the
  // slot must keep its old binding.
  await startAnew(keyboard, () => (keyboard.firmware.currentProfile = 2));
  expect(keyboard.slot(SLOT_Q)).toEqual([2, 0, 20, 0]);
});

it('tells a keyboard that refuses one of the changes the others all the same', async () => {
  const { keyboard, device } = await open();
  keyboard.silent = true;
  const { change } = usePendingChange((effect: LedEffect) => sendReport('setLEDEffect', '', effect));
  change({ ...plainCopy(device.record.value.ledEffect!), speed: 1 });
  void bind(SLOT_Q, 'B', 5);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await startAnew(keyboard, () => {
    keyboard.silent = false;
    // The sends of the lighting effect keep failing, and the key change has to get through
    // regardless.
    keyboard.failSends({ command: 0x23, count: 999 });
  });
  expect(keyboard.memory.ledEffect[10]).not.toBe(1);
  expect(keyboard.slot(SLOT_Q)).toEqual([2, 0, 5, 0]);
});

it('loses none of the changes where the next page is left too, while the keyboard hangs at them', async () => {
  const { keyboard, device } = await open();
  // Saved before the change, so restoring it undoes whatever did reach the keyboard. Usage 5 can
  // then come only from what the pages remembered.
  const before = keyboard.firmware.save();
  keyboard.latency = 20;
  void bind(SLOT_Q, 'B', 5);
  await changePage(keyboard, () => keyboard.firmware.restore(before));
  keyboard.delayAnswers(60_000, { command: 0x22, count: 999 });
  const told = keyboard.received(0x22).length;
  const opening = openForViews(device.deviceId);
  // The second page must have begun to send the change before it is left, or the hanging would not
  // be tested.
  await vi.waitFor(() => expect(keyboard.received(0x22).length).toBeGreaterThan(told));
  await startAnew(keyboard, () => {
    keyboard.heal();
    keyboard.firmware.restore(before);
  });
  expect(keyboard.slot(SLOT_Q)).toEqual([2, 0, 5, 0]);
  await opening;
});
