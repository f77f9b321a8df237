import { beforeEach, expect, it, vi } from 'vitest';
import { kavri8k } from '~sim/index';
import { useProtocol } from '@/composables/useProtocol';
import type { LayoutKey } from '@/config/deviceConfig';
import type { UserKey } from '@/config/protocols/records';
import { sendReport } from '@/config/protocols/sendReport';
import { currentDeviceId } from '@/store/deviceTable';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { applyChange, assignAction, keysOf, resetKey, resetLayer, writeLayer } from './keyBindings';

const [Q, W, A, D] = [33, 34, 49, 51];
const B: UserKey = { name: 'B', page: 'KEYBOARD', value: 5 };
const keyOn = (slot: number, layer: 'normal' | 'fn' = 'normal'): LayoutKey =>
  keysOf(layer).find(({ value }) => value === slot)!;

const toasts = { success: vi.fn(), error: vi.fn(), destroyAll: vi.fn() };

async function open() {
  const opened = await openKeyboard(kavri8k());
  await sendReport('getKeyData');
  await sendReport('getFnKeyData');
  useProtocol();
  return opened;
}

beforeEach(() => {
  vi.stubGlobal('$message', toasts);
  vi.clearAllMocks();
});

it('takes a pair apart when one of its keys gets another action', async () => {
  const { keyboard } = await open();
  const pair: UserKey = { name: 'SOCD', page: 'SOCD', param1: 1, param2: 4, param3: 7 };
  await assignAction('normal', [keyOn(A), keyOn(D)], pair);
  expect(keyboard.slot(D)).toEqual([11, 1, 4, 7]);

  await assignAction('normal', [keyOn(A)], B);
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
  keyOn(Q).userKey = { name: 'MPT', page: 'MPT' };
  keyOn(W).userKey = { name: 'DKS0', page: 'DKS', value: 0 };
  keyOn(W, 'fn').userKey = { name: 'DKS1', page: 'DKS', value: 1 };

  expect(await applyChange(() => resetLayer('normal', true))).toBe(true);
  expect(record.value.magneticAxisRT[Q]).toEqual({
    ...travel,
    triggerKeyStroke: 1.2,
    pressRT: 0,
    releaseRT: 0,
  });
  expect(record.value.magneticAxisRT[A]!.pressRT).toBe(2);
  expect(record.value.magneticAxisDKS.map(({ index }) => index)).toEqual([1]);
  expect(keyboard.slot(Q)).toEqual([0, 0, 0, 0]);
});

it('shows what a key of the Fn layer does after its reset', async () => {
  const { keyboard } = await open();
  const F1 = 1;
  const factory = { ...keyOn(F1, 'fn').userKey };
  const factorySlot = keyboard.slot(F1, 'fnKeys');
  expect(factory.page).toBeDefined();
  await assignAction('fn', [keyOn(F1, 'fn')], B);
  // Keyboards may put their own function into an emptied slot.
  keyboard.onReceived = () => keyboard.memory.fnKeys.set(factorySlot, F1 * 4);
  await applyChange(() => resetKey('fn', keyOn(F1, 'fn')));
  expect(keyOn(F1, 'fn').userKey).toEqual(factory);
  expect(toasts.success).toHaveBeenCalledOnce();
});

it('runs changes one after the other, and drops one whose keyboard is no longer current', async () => {
  await open();
  const steps: string[] = [];
  const change = (name: string) => async () => {
    steps.push(`${name} starts`);
    const written = await writeLayer('normal');
    steps.push(`${name} ends`);
    return written;
  };
  await Promise.all([applyChange(change('first')), applyChange(change('second'))]);
  expect(steps).toEqual(['first starts', 'first ends', 'second starts', 'second ends']);

  const late = applyChange(change('third'));
  currentDeviceId.value = 'another';
  expect(await late).toBe(false);
  expect(steps).toHaveLength(4);
});

it('tells of no success when the write failed', async () => {
  quietConsole();
  const { keyboard } = await open();
  keyboard.unplug();
  expect(await applyChange(() => assignAction('normal', [keyOn(Q)], B))).toBe(false);
  expect(toasts.success).not.toHaveBeenCalled();
});
