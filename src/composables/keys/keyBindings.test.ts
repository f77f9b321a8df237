/*
 * Runs key changes against a simulated keyboard and compares what its slots hold with what the
 * stored record says. The tests of bindings, resets, queueing and failed writes start with `open`,
 * which reads both layers. The last two go through the device store instead, as they need
 * switching and replugging. Changes started with `applyChange` queue up, while a bare
 * `assignAction` writes outside the queue and shows no toast.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { kavri1k, kavri8k, plugIn } from '~sim/index';
import { useProtocol } from '@/composables/useProtocol';
import type { LayoutKey, UserKey } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { useHidDevicesStore } from '@/devices/store';
import { plainCopy } from '@/utils/plainCopy';
import { holdDevice } from '@/store/heldDevice';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { applyChange, assignAction, changeKey, keysOf, resetKey, resetLayer, rowsOf } from './keyBindings';

/**
 * Matrix values, which index the keyboard's slots and the travel table. They are not key codes: A
 * is 49 here, but 4 in the pair below.
 */
const [F1, Q, W, A, D] = [1, 33, 34, 49, 51];
const B: UserKey = { name: 'B', page: 'KEYBOARD', value: 5 };
/**
 * Returns the record's own key, so setting `userKey` on it edits the record without a write. The
 * default device is held anew at each call.
 */
const keyOn = (slot: number, layer: 'normal' | 'fn' = 'normal', device = holdDevice()): LayoutKey =>
  keysOf(layer, device).find(({ value }) => value === slot)!;

/**
 * `confirmWrite` calls `destroyAll` before `success`, so both must exist.
 */
const toasts = { success: vi.fn(), error: vi.fn(), destroyAll: vi.fn() };

async function open() {
  const opened = await openKeyboard(kavri8k());
  await sendReport('getKeyData');
  await sendReport('getFnKeyData');
  useProtocol();
  return opened;
}

// The toasts are shared by the tests, so counts such as `toHaveBeenCalledOnce` hold only after
// clearing.
beforeEach(() => {
  vi.stubGlobal('$message', toasts);
  vi.clearAllMocks();
});

it('takes a pair apart when one of its keys gets another action', async () => {
  const { keyboard } = await open();
  // `param2` and `param3` are the key codes of A and D, by which `boundTogether` finds the
  // partner.
  const pair: UserKey = { name: 'SOCD', page: 'SOCD', param1: 1, param2: 4, param3: 7 };
  await assignAction(holdDevice(), 'normal', [keyOn(A), keyOn(D)], pair);
  expect(keyboard.slot(D)).toEqual([11, 1, 4, 7]);

  await assignAction(holdDevice(), 'normal', [keyOn(A)], B);
  // Only A gets the new action, yet D ends empty, because clearing one half of a pair clears the
  // other before the layer is written.
  expect([keyboard.slot(A), keyboard.slot(D)]).toEqual([
    [2, 0, 5, 0],
    [0, 0, 0, 0],
  ]);
});

it('frees the travel and the keystroke slot of a binding that goes', async () => {
  const { record, keyboard } = await open();
  const travel = { axisType: 5, isWholeFast: true, isRivuzadMode: false, triggerKeyStroke: 0.6 };
  record.value.magneticAxisRT = Array.from({ length: 128 }, () => ({ ...travel, pressRT: 2, releaseRT: 3 }));
  const slot = { makeValue1: 1, makeValue2: 2, breakValue1: 2, breakValue2: 1 };
  const actions = { action1: 4, action2: 0, action3: 0, action4: 0 };
  const none = [0, 0, 0, 0];
  const states = {
    action1States: [1, 0, 0, 0],
    action2States: none,
    action3States: none,
    action4States: none,
  };
  record.value.magneticAxisDKS = [0, 1].map((index) => ({ index, ...slot, ...actions, ...states }));
  // Set straight on the record: Q has a multi-point binding, W uses keystroke slot 0 on the normal
  // layer and slot 1 on Fn.
  keyOn(Q).userKey = { name: 'MPT', page: 'MPT' };
  keyOn(W).userKey = { name: 'DKS0', page: 'DKS', value: 0 };
  keyOn(W, 'fn').userKey = { name: 'DKS1', page: 'DKS', value: 1 };

  expect(await applyChange(holdDevice(), () => resetLayer(holdDevice(), 'normal', true))).toBe(true);
  // The reset touches just the trip and the two sensitivities; the switch type and modes stay.
  expect(record.value.magneticAxisRT[Q]).toEqual({
    ...travel,
    triggerKeyStroke: 1.2,
    pressRT: 0,
    releaseRT: 0,
  });
  // A had no multi-point binding, so its travel must survive.
  expect(record.value.magneticAxisRT[A]!.pressRT).toBe(2);
  // Slot 0 lost its only user, while slot 1 is still bound on the Fn layer, which was not reset.
  expect(record.value.magneticAxisDKS.map(({ index }) => index)).toEqual([1]);
  expect(keyboard.slot(Q)).toEqual([0, 0, 0, 0]);
});

it.each([
  ['of a key', () => resetKey(holdDevice(), 'fn', keyOn(F1, 'fn'))],
  ['of the layer', () => resetLayer(holdDevice(), 'fn', true)],
])('shows the function that an Fn key has again after the reset %s', async (_, reset) => {
  const { keyboard } = await open();
  const factory = plainCopy(keyOn(F1, 'fn').userKey);
  expect(factory?.page).toBe('FUNC');
  await assignAction(holdDevice(), 'fn', [keyOn(F1, 'fn')], B);
  await applyChange(holdDevice(), reset);
  // The keyboard holds an empty slot, so the factory function can return to the record only by the
  // read that follows the write.
  expect(keyboard.slot(F1, 'fnKeys')).toEqual([0, 0, 0, 0]);
  expect(keyOn(F1, 'fn').userKey).toEqual(factory);
  expect(toasts.success).toHaveBeenCalledOnce();
});

it('runs changes one after the other, on the keyboard that they were made for', async () => {
  const { keyboard, record } = await open();
  const device = holdDevice();
  const steps: string[] = [];
  const change = (name: string, action: UserKey) =>
    applyChange(device, async () => {
      steps.push(`${name} starts`);
      // The key is looked up inside the change, when its turn has come.
      const written = await assignAction(device, 'normal', [keyOn(Q, 'normal', device)], action);
      steps.push(`${name} ends`);
      return written;
    });
  const position = { row: 2, col: 2 };
  const slot = rowsOf('normal')[2]![2]!.value;
  // Not awaited yet: the other keyboard opens while these are under way or waiting.
  const changes = [
    change('first', B),
    change('second', { ...B, value: 6 }),
    changeKey(device, 'normal', position, (key) => assignAction(device, 'normal', [key], B)),
  ];
  const other = await openKeyboard(kavri1k(), {}, 'other');
  // Gives the other record rows of keys, so that a change gone astray would show there.
  other.record.value.keyList = plainCopy(other.config.keyList);
  const before = plainCopy(other.record.value);
  expect(await Promise.all(changes)).toEqual([true, true, true]);
  // The third change logs no steps. No second start before the first end proves that the two never
  // overlap.
  expect(steps).toEqual(['first starts', 'first ends', 'second starts', 'second ends']);
  expect(keyboard.slot(slot)).toEqual([2, 0, 5, 0]);
  expect(record.value.keyList[2]![2]!.userKey).toEqual(B);
  expect(other.record.value).toEqual(before);
  expect(other.keyboard.received()).toEqual([]);
});

it('tells of no success when a write failed, and shows what the keyboard does', async () => {
  quietConsole();
  const { keyboard, record } = await open();
  const before = plainCopy(record.value);
  keyboard.unplug();
  expect(await applyChange(holdDevice(), () => assignAction(holdDevice(), 'normal', [keyOn(Q)], B))).toBe(
    false,
  );
  expect(toasts.success).not.toHaveBeenCalled();
  // `assignAction` edits the record before it writes, so a failure must not leave those edits
  // behind.
  expect(record.value).toEqual(before);
});

it('writes what still waits before the user goes on to another keyboard', async () => {
  vi.stubGlobal('$loadingBar', { start() {}, finish() {} });
  const { keyboard } = plugIn(kavri8k(), kavri1k());
  const store = useHidDevicesStore();
  await store.initialize();
  const device = holdDevice();
  const changes = [Q, A].map((slot) =>
    applyChange(device, () => assignAction(device, 'normal', [keyOn(slot, 'normal', device)], B)),
  );
  // Switches to the other keyboard before the two changes are awaited.
  await store.openDevice([...store.devices.keys()].find((id) => id !== device.deviceId)!);
  expect(await Promise.all(changes)).toEqual([true, true]);
  expect([keyboard.slot(Q), keyboard.slot(A)]).toEqual([
    [2, 0, 5, 0],
    [2, 0, 5, 0],
  ]);
});

it('writes nothing to a keyboard that came back and was not read yet', async () => {
  vi.stubGlobal('$loadingBar', { start() {}, finish() {} });
  const { keyboard } = plugIn(kavri8k());
  const store = useHidDevicesStore();
  await store.initialize();
  const device = holdDevice();
  keyboard.replug();
  // The store must hold the replugged device first, or the refusal would merely show that it was
  // away.
  await vi.waitFor(() => expect(store.devices.get(device.deviceId)?.device).toBe(keyboard.vendor));
  const writes = keyboard.received(0x22).length;
  // `mayRead` is left false, so the change is refused before it runs and the record keeps its old
  // action too.
  expect(await applyChange(device, () => assignAction(device, 'normal', [keyOn(Q)], B))).toBe(false);
  expect(keyboard.received(0x22)).toHaveLength(writes);
  expect(keyOn(Q).userKey?.name).not.toBe('B');
});
