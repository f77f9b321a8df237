/*
 * Breaks off changes to keys and travel at chosen reports, by refusal or by a lost cable, and
 * checks that the keyboard ends up as before or as after the change, never in between. Each case
 * first runs its change undisturbed to count the reports and note the outcome, then repeats it
 * from the same saved memory with a fault. Reopening the keyboard comes before each comparison,
 * because that is when the program can settle an unfinished change. The last test disturbs that
 * opening as well.
 */
import { clear } from 'idb-keyval';
import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope, reactive } from 'vue';
import { analog, type SimulatedKeyboard } from '~sim/index';
import { serveSimulatedModels } from '~sim/records';
import { useTravelModes } from '@/composables/performance/useTravelModes';
import { handleSilence } from '@/devices/listeners';
import { openForViews } from '@/devices/openForViews';
import { shell } from '@/devices/shell';
import { useHidDevicesStore } from '@/devices/store';
import { setLinkLossHandler } from '@/protocol/transport';
import { currentDeviceId } from '@/store/deviceTable';
import { holdDevice } from '@/store/heldDevice';
import { quietConsole } from '../../../tests/openKeyboard';
import { plugIn } from '../../../tests/plugIn';
import { advancedTypes, unbind } from './advancedBindings';
import { applyChange, assignAction, keysOf, rowsOf } from './keyBindings';
import { useDksEditor } from './useDksEditor';

const [A, F] = [49, 52];
/** Its sixteen bytes go out in two reports. */
const PLACE = 3;
const USAGE_Z = 29;

serveSimulatedModels();

beforeEach(async () => {
  // The browser database outlives a test, and anything left in it about an unfinished change would
  // be taken up by the next one.
  await clear();
  vi.stubGlobal('$message', { error() {}, success() {}, destroyAll() {} });
  vi.stubGlobal('$loadingBar', { start() {}, finish() {} });
  vi.spyOn(shell, 'deviceLost').mockReturnValue();
  quietConsole();
  setLinkLossHandler(handleSilence);
  // At the bare address nobody works with a device.
  history.replaceState(null, '', '/index.html');
});

/** A keyboard whose user has a travel of their own on each key, and a dynamic keystroke on F. */
async function open() {
  const { keyboard } = plugIn(analog());
  const { travel, dks, keys } = keyboard.memory;
  // Each slot gets values of its own, so travel that is lost or lands on another key can't go
  // unnoticed. With 128 slots, 100 + slot ends at 227 and still fits in a byte.
  for (let slot = 0; slot < 128; slot++) travel.set([1, 0, 100 + slot, 1, slot, 0, slot, 0], slot * 8);
  dks.set([16, 30, 30, 16, 0, 5, 0, 6, 0, 0, 0, 0, 1, 2, 0, 0], PLACE * 16);
  // The memory is filled before the device is opened, so that the program reads these values as
  // the user's. F's action is page 8 with place 3, which points at the sixteen bytes from 48 on.
  keys.set([8, PLACE, 0, 0], F * 4);
  await useHidDevicesStore().reconnectDevices();
  await openForViews(currentDeviceId.value);
  return keyboard;
}

/** Plugs it in anew, which ends whatever was wrong, and opens it. */
async function reopen(keyboard: SimulatedKeyboard, deviceId: string) {
  keyboard.heal();
  keyboard.replug();
  await useHidDevicesStore().reconnectDevices();
  expect(await openForViews(deviceId)).toBeTruthy();
}

/** What the keys do: the layer, with the keystrokes that its keys stand for, and the travel. */
function actionsOf({ memory: { keys, dks, travel, gameMode } }: SimulatedKeyboard) {
  const actions = Array.from({ length: 128 }, (_, slot) => {
    const [page, value = 0] = keys.subarray(slot * 4);
    // A keystroke counts by its content, not by its place: the same one stored in place 0 or 3
    // compares as equal, and bytes left in a place that no key uses are ignored.
    return page === 8 ? dks.slice(value * 16, value * 16 + 16) : keys.slice(slot * 4, slot * 4 + 4);
  });
  // As a string, two states can be compared by value with toBe and toContain.
  return JSON.stringify([actions.map((bytes) => [...bytes]), [...travel], gameMode[23]]);
}

function changeMode(name: string) {
  const modes = effectScope().run(() => useTravelModes(holdDevice()))!;
  return modes.changeMode(modes.modeList.find((mode) => mode.name === name)!);
}

async function saveKeystroke(slot: number) {
  const row = rowsOf('normal').findIndex((keys) => keys.some(({ value }) => value === slot));
  const col = rowsOf('normal')[row]!.findIndex(({ value }) => value === slot);
  const props = reactive({ selectItem: advancedTypes[2]!, selectKeys: [{ row, col }], isContinue: true });
  const view = effectScope();
  const { editor, dksInfo, changeStates } = view.run(() => useDksEditor(props, () => {}))!;
  dksInfo.drop(0, { name: 'Z', page: 'KEYBOARD', value: USAGE_Z });
  // F already has a keystroke, so the edit must differ from it, or the check that the change has
  // an effect would fail.
  changeStates(0, 3, 0);
  await editor.handleSave();
  view.stop();
}

const replaceKeystroke = () => {
  const device = holdDevice();
  // Looked up when the change runs, so that it gets the key from the record as it is by then.
  const key = () => keysOf('normal', device).find(({ value }) => value === F)!;
  const action = { name: 'Z', page: 'KEYBOARD', value: USAGE_Z } as const;
  return applyChange(device, () => assignAction(device, 'normal', [key()], action));
};

const faults: Record<string, (keyboard: SimulatedKeyboard, skip: number) => void> = {
  'is refused'(keyboard, skip) {
    keyboard.failSends({ skip, count: 4 });
  },
  'loses its cable'(keyboard, skip) {
    // Counted from the present length of the log: with 40 entries and a skip of 1, the cable goes
    // once the log exceeds 41, so one report gets through and the second is the last.
    const end = keyboard.log.length + skip;
    keyboard.onReceived = () => keyboard.log.length > end && keyboard.unplug();
  },
};

it.each<{ name: string; start?: string; change: () => Promise<unknown>; fault: string }>(
  Object.keys(faults).flatMap((fault) => [
    { name: 'towards another travel mode', start: 'custom', change: () => changeMode('work'), fault },
    { name: 'back to the user’s own travel', start: 'work', change: () => changeMode('custom'), fault },
    { name: 'to a new keystroke', change: () => saveKeystroke(A), fault },
    { name: 'of a keystroke', change: () => saveKeystroke(F), fault },
    { name: 'from a keystroke to a character', change: replaceKeystroke, fault },
    { name: 'that deletes a keystroke', change: () => unbind(holdDevice(), [F]), fault },
  ]),
)('a change $name that $fault early or late is done or undone', async ({ start, change, fault }) => {
  const keyboard = await open();
  const own = [...keyboard.memory.travel];
  // The user's own travel is noted before this switch, since work replaces it in the keyboard's
  // memory.
  if (start === 'work') await changeMode(start);
  const deviceId = currentDeviceId.value;
  const memory = keyboard.firmware.save();
  const before = actionsOf(keyboard);
  const first = keyboard.log.length;
  await change();
  const reports = keyboard.log.length - first;
  const after = actionsOf(keyboard);
  expect(after).not.toBe(before);

  // The first, second, middle and last report: a change of 10 reports is broken at 0, 1, 5 and 9.
  for (const skip of [0, 1, Math.floor(reports / 2), reports - 1]) {
    // Restored before reopening, so that the program reads the old state and doesn't go on from
    // the result of the previous round.
    keyboard.firmware.restore(memory);
    await reopen(keyboard, deviceId);
    faults[fault]!(keyboard, skip);
    await change();
    // Left in place, the handler would pull the cable again during the reopening, as the log is
    // already past its end.
    keyboard.onReceived = undefined;
    await reopen(keyboard, deviceId);
    expect([before, after], `at report ${skip}`).toContain(actionsOf(keyboard));
    if (start) {
      // Whichever way the change ended, the user's own travel must still be there to return to,
      // byte for byte.
      await changeMode('custom');
      expect([...keyboard.memory.travel], `at report ${skip}`).toEqual(own);
    }
  }
});

it.each(Object.keys(faults))('the user’s own travel outlasts an opening that %s too', async (fault) => {
  const keyboard = await open();
  const own = [...keyboard.memory.travel];
  const deviceId = currentDeviceId.value;
  // Whatever the fault under test, the change itself loses its cable after 12 reports. The fault
  // then strikes the opening that follows.
  faults['loses its cable']!(keyboard, 12);
  await changeMode('work');
  keyboard.onReceived = undefined;
  keyboard.plug();
  await useHidDevicesStore().reconnectDevices();
  // The travel, which is written first, is written in many reports.
  const SET_TRAVEL = 0x27;
  if (fault === 'is refused') keyboard.failSends({ command: SET_TRAVEL, skip: 3, count: 4 });
  else {
    const before = keyboard.received(SET_TRAVEL).length;
    // Counts only travel reports from this opening: with 20 received before, the cable goes at the
    // 24th, in the middle of writing the travel back.
    keyboard.onReceived = () => keyboard.received(SET_TRAVEL).length > before + 3 && keyboard.unplug();
  }
  const isLost = fault === 'loses its cable';
  // A refused report still lets the keyboard open, while a lost cable makes the opening fail. In
  // both cases the next undisturbed one has to bring the travel back.
  expect(Boolean(await openForViews(deviceId))).toBe(!isLost);
  keyboard.onReceived = undefined;
  await reopen(keyboard, deviceId);
  expect([...keyboard.memory.travel]).toEqual(own);
  expect(keyboard.memory.gameMode[23]).toBe(0);
});
