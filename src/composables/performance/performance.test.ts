/*
 * Tests the performance page against a simulated keyboard: travel and rapid trigger, switch types,
 * travel modes, dead zones and calibration. `openPage` opens the keyboard, sets up
 * `usePerformance` in an effect scope and returns helpers that select keys by slot and read their
 * bytes from the keyboard's memory. Changes are shown at once but written later, so the tests wait
 * for `changesWritten` before they look at the memory. Refusals are provoked with `failSends`, and
 * calibration runs in two ways, reported by the keyboard or asked for by the page.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { effectScope, nextTick, type EffectScope } from 'vue';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { changesWritten } from '@/store/changeQueue';
import { keysOf, resetKey } from '@/composables/keys/keyBindings';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { sendReport } from '@/protocol/sendReport';
import { devices } from '@/store/deviceTable';
import { holdDevice } from '@/store/heldDevice';
import { useProtocolStore } from '@/store/protocolStore';
import { switchTypesOf } from './switchTypes';
import { usePerformance } from './usePerformance';

/**
 * Slots of the keys: the `value` by which a key is found, and also its place in the travel table.
 */
const [W, A, S, D, ESCAPE, SPACEBAR] = [34, 49, 50, 51, 1, 83];
const SET_TRAVEL = 0x27;
const SET_GAME_MODE = 0x21;

const dialog = { warning: vi.fn(), success: vi.fn() };
const toasts = { error: vi.fn(), success: vi.fn(), warning: vi.fn(), destroyAll: vi.fn() };

/**
 * The two types differ in their greatest sensitivity and, where a test gives it, in the `axisInfo`
 * that the keyboard is matched by.
 */
const axisType = (value: 1 | 2, maxSensitivity: number, axisInfo?: number) => ({
  name: `axis_${value}` as const,
  value,
  axisInfo,
  minSensitivity: 0.01,
  maxSensitivity,
  sensitivityValue: 0.2,
});

async function openPage(changes: Partial<KeyboardConfig['performanceConfig']> = {}) {
  const opened = await openKeyboard(undefined, {
    routesName: ['performance', 'advancedKeys'],
    performanceConfig: {
      modeList: 'default',
      isShowDeadZone: true,
      isSwitchAxis: true,
      defaultAxisValue: 1,
      axisList: [axisType(1, 3.4), axisType(2, 3)],
      ...changes,
    },
  });
  await sendReport('deviceInit');
  const scope = effectScope();
  // Run in a scope of its own, so that a test can leave the page by stopping it.
  const page = scope.run(usePerformance)!;
  // The selection takes rows and columns, so each slot is first looked up in the key list. The
  // order of the slots is kept, which matters where the last key decides what is shown.
  const select = (...slots: number[]) =>
    page.selection.selectKeys(
      slots.map((slot) => {
        const row = page.keyList.value.findIndex((keys) => keys.some(({ value }) => value === slot));
        return { row, col: page.keyList.value[row]!.findIndex(({ value }) => value === slot) };
      }),
    );
  const { keyboard } = opened;
  // Eight bytes a key, in pairs with the low byte first: switch type, travel, press and release
  // sensitivity, the last three in hundredths. Slot 49 starts at 392.
  const bytesOf = (slot: number) => [...keyboard.memory.travel.subarray(slot * 8, slot * 8 + 8)];
  return { ...opened, scope, page, select, bytesOf };
}

/**
 * Looked up anew on each call, so that a test sees the current table even if the storage has been
 * replaced.
 */
const travel = () => useProtocolStore().deviceStorage.magneticAxisRT!;
/**
 * Changes the key in the record directly, without a write to the keyboard, to prepare a test.
 */
const bind = (slot: number, userKey: { name: string; page: 'MPT' }) =>
  Object.assign(
    keysOf('normal').find(({ value }) => value === slot)!,
    { userKey },
  );

beforeEach(() => {
  // The mocks are shared by the whole file, so calls counted in one test would show up in the
  // next.
  vi.clearAllMocks();
  vi.stubGlobal('$message', toasts);
  vi.stubGlobal('$dialog', dialog);
});

describe('travel of the selected keys', () => {
  it('goes to the keys that were selected when it was set, in one write', async () => {
    const { keyboard, page, select, bytesOf } = await openPage();
    select(A, D);
    page.handleSaveRTSettings(0.3);
    page.handleFastTriggerChange({ ...page.fastTrigger.value, isOpenFast: true, sensitivityValue: 0.15 });
    // Selecting another key before the write must not redirect the change: A and D get it, and S
    // keeps its 1.2.
    select(S);
    expect(page.triggerTripValue.value).toBe(1.2);
    await changesWritten();
    // 0.3 is stored as 30, and without separate sensitivities the 0.15 goes to press and release
    // alike.
    expect(bytesOf(A)).toEqual([1, 0, 30, 0, 15, 0, 15, 0]);
    expect(bytesOf(D)).toEqual(bytesOf(A));
    expect(bytesOf(S)).toEqual([1, 0, 120, 0, 0, 0, 0, 0]);
    // The address in bytes 3 and 4 has its low byte first. Only one packet starts at 0, so the
    // table went out once for both changes.
    const packets = keyboard.received(SET_TRAVEL).map((report) => report[3]! + report[4]! * 256);
    expect(packets.filter((address) => address === 0)).toHaveLength(1);
  });

  it('shows again what the keyboard holds after a refused write', async () => {
    quietConsole();
    const { keyboard, page, select } = await openPage();
    select(A);
    // Enough failures for the write to be given up: the page shows 2 while it is pending, and 1.2
    // again afterwards.
    keyboard.failSends({ command: SET_TRAVEL, count: 4 });
    page.handleSaveRTSettings(2);
    expect(page.triggerTripValue.value).toBe(2);
    await changesWritten();
    expect(page.triggerTripValue.value).toBe(1.2);
    expect(travel()[A]!.triggerKeyStroke).toBe(1.2);
  });

  it('leaves the depths of a three-depth key alone, and doesn’t take them for its travel', async () => {
    const { page, select } = await openPage();
    bind(A, { name: 'MPT', page: 'MPT' });
    // For such a key these fields are depths. Read as sensitivities they would look like an open
    // rapid trigger.
    Object.assign(travel()[A]!, { triggerKeyStroke: 0.6, pressRT: 2, releaseRT: 3 });
    // The three-depth key comes last, and the page still shows no rapid trigger for the selection.
    select(D, A);
    expect(page.fastTrigger.value.isOpenFast).toBe(false);
    // Goes to D alone, although both keys are selected.
    page.handleSaveRTSettings(0.5);
    await changesWritten();
    expect(travel()[A]).toMatchObject({ triggerKeyStroke: 0.6, pressRT: 2, releaseRT: 3 });
    expect(travel()[D]).toMatchObject({ triggerKeyStroke: 0.5, pressRT: 0, releaseRT: 0 });
  });

  it('keeps the sensitivities of a rapid trigger that is turned off, as long as its keys stay selected', async () => {
    const { page, select } = await openPage();
    // Waits for each write, so that every switch starts from what the previous one has stored.
    const turn = async (isOpenFast: boolean, changes = {}) => {
      page.handleFastTriggerChange({ ...page.fastTrigger.value, ...changes, isOpenFast });
      await changesWritten();
    };
    select(A);
    await turn(true, { isOpenSeparateSensitivity: true, downSensitivityValue: 0.3, upSensitivityValue: 0.5 });
    await turn(false);
    expect(travel()[A]).toMatchObject({ pressRT: 0, releaseRT: 0 });
    // The table holds zeros by now, so 0.3 and 0.5 can only come from what the page remembers for
    // this selection.
    await turn(true);
    expect(travel()[A]).toMatchObject({ pressRT: 0.3, releaseRT: 0.5 });
    await turn(false);
    // Another selection drops the remembered values, and the defaults show again.
    select(S);
    expect(page.fastTrigger.value).toMatchObject({ isOpenSeparateSensitivity: false, sensitivityValue: 0.2 });
  });

  it('writes what waits when the page is left', async () => {
    const { scope, page, select } = await openPage();
    select(A);
    page.handleSaveRTSettings(0.7);
    // The change is still waiting at this point; stopping the scope has to send it rather than
    // drop it.
    scope.stop();
    await vi.waitFor(() => expect(travel()[A]!.triggerKeyStroke).toBe(0.7));
  });
});

describe('switch types', () => {
  it('change after a question, limit the travel, and are confirmed once they are written', async () => {
    const { keyboard, page, select, bytesOf } = await openPage();
    // More than the 3 that the second switch type allows, so that the change has to limit it.
    travel()[A]!.triggerKeyStroke = 3.4;
    select(A);
    // A already has the first type, so no question is asked.
    void page.handleChangeAxis(page.switchTypes[0]!);
    expect(dialog.warning).not.toHaveBeenCalled();

    quietConsole();
    keyboard.failSends({ command: SET_TRAVEL, count: 4 });
    const refused = page.handleChangeAxis(page.switchTypes[1]!);
    // Answers the question by calling the handler that was passed to the mocked dialog.
    dialog.warning.mock.lastCall![0].onPositiveClick();
    await refused;
    expect(dialog.success).not.toHaveBeenCalled();
    void page.handleChangeAxis(page.switchTypes[1]!);
    dialog.warning.mock.lastCall![0].onPositiveClick();
    await vi.waitFor(() => expect(dialog.success).toHaveBeenCalledOnce());
    // Type 2, and the travel of 3.4 cut to 3: 300 is 1 * 256 + 44, low byte first.
    expect(bytesOf(A).slice(0, 4)).toEqual([2, 0, 300 & 0xff, 1]);
  });

  it('follow what the keyboard says it was built with', () => {
    const config = { defaultAxisValue: 1, axisList: [axisType(1, 3), axisType(2, 3, 7)] };
    // 7 is the `axisInfo` of the second type, which therefore wins over the configured default of
    // 1.
    expect(switchTypesOf(config, 7).initial).toBe(2);
    // With 13 the first type is replaced by another one, while the second stays.
    expect(switchTypesOf(config, 13).list.map(({ name }) => name)).toEqual([
      'he-jin-huang-lan-zhou',
      'axis_2',
    ]);
    // `toBe` asks for the very same array: a 0 from the keyboard leaves the configured list
    // untouched.
    expect(switchTypesOf(config, 0).list).toBe(config.axisList);
  });
});

describe('travel modes', () => {
  const modeOf = (page: ReturnType<typeof usePerformance>, name: string) =>
    page.modeList.find((mode) => mode.name === name)!;

  it('set the whole keyboard, and give the user’s own travel back', async () => {
    const { keyboard, page, select, bytesOf } = await openPage();
    select(A);
    // The user's own travel, which the mode must cover and later give back.
    page.handleSaveRTSettings(0.9);
    await page.handleChangeMode(modeOf(page, 'game'));
    expect(page.currentModeName.value).toBe('game');
    expect(page.selectedKeys.value).toEqual([]);
    // The keyboard stores the mode as well: 3 for this one, and 0 for the user's own travel in the
    // refusal test below.
    expect(keyboard.memory.gameMode[23]).toBe(3);
    // Each key has its own travel in this mode: 44 + 256 is 300, or 3.0, for the space bar, 0.5
    // for W and 1.5 for Escape.
    expect(bytesOf(SPACEBAR)).toEqual([1, 0, 44, 1, 10, 0, 10, 0]);
    expect(bytesOf(W)).toEqual([1, 0, 50, 0, 16, 0, 16, 0]);
    expect(bytesOf(ESCAPE)).toEqual([1, 0, 150, 0, 0, 0, 0, 0]);

    await page.handleChangeMode(modeOf(page, 'custom'));
    // A returns to its 0.9 and Escape, which was never set, to 1.2; the mode's sensitivities are
    // gone from both.
    expect(bytesOf(A)).toEqual([1, 0, 90, 0, 0, 0, 0, 0]);
    expect(bytesOf(ESCAPE)).toEqual([1, 0, 120, 0, 0, 0, 0, 0]);
  });

  it('keep switch types and three depths, and forget them in the user’s own travel when the key is reset', async () => {
    const { page } = await openPage();
    const depths = { triggerKeyStroke: 0.6, pressRT: 2, releaseRT: 3 };
    for (const slot of [A, D]) {
      bind(slot, { name: 'MPT', page: 'MPT' });
      Object.assign(travel()[slot]!, depths);
    }
    await page.handleChangeMode(modeOf(page, 'work'));
    // Changed while the mode is active. The return to the user's own travel must bring back 1.2
    // but keep this type.
    travel()[ESCAPE]!.axisType = 2;
    expect(travel()[A]).toMatchObject(depths);
    // Resetting D in the mode has to reach the saved travel too. Otherwise its old depths would
    // come back with the custom mode, as those of A rightly do.
    await resetKey(
      holdDevice(),
      'normal',
      keysOf('normal').find(({ value }) => value === D)!,
    );
    await page.handleChangeMode(modeOf(page, 'custom'));
    expect(travel()[A]).toMatchObject(depths);
    expect(travel()[D]).toMatchObject({ triggerKeyStroke: 1.2, pressRT: 0, releaseRT: 0 });
    expect(travel()[ESCAPE]).toMatchObject({ triggerKeyStroke: 1.2, axisType: 2 });
  });

  it('stay as they are when the keyboard refuses the travel', async () => {
    quietConsole();
    const { keyboard, page } = await openPage();
    keyboard.failSends({ command: SET_TRAVEL, count: 4 });
    // The travel is refused, so neither the shown mode nor the stored mode byte may move on, and
    // Escape keeps 1.2.
    await page.handleChangeMode(modeOf(page, 'game'));
    expect(page.currentModeName.value).toBe('custom');
    expect(keyboard.memory.gameMode[23]).toBe(0);
    expect(travel()[ESCAPE]!.triggerKeyStroke).toBe(1.2);
  });
});

it('dead zones go out in hundredths, and go back when they are refused', async () => {
  quietConsole();
  const { keyboard, page } = await openPage();
  const zone = page.deadZone!;
  zone.handleTriggerDeadZone(true);
  // 0.29 * 100 is slightly below 29 in floating point, so cutting it off instead of rounding would
  // send 28.
  zone.topDeadZone.value = 0.29;
  await changesWritten();
  expect([...keyboard.memory.gameMode.subarray(8, 10)]).toEqual([29, 30]);
  keyboard.failSends({ command: SET_GAME_MODE, count: 4 });
  // Shown as closed at once; after the refusal both the switch and the 0.29 return.
  zone.handleTriggerDeadZone(false);
  expect(zone.isOpenDeadZone.value).toBe(false);
  await changesWritten();
  expect(zone.isOpenDeadZone.value).toBe(true);
  expect(zone.topDeadZone.value).toBe(0.29);
});

describe('calibration', () => {
  const [START, STOP, STATUS] = [0x69, 0x6a, 0x68];

  // Sets up the page a second time, because the frame version that makes it ask for the strokes
  // has to be in the record first. The returned scope and page are those of the second set-up.
  async function openPolled() {
    const opened = await openPage();
    opened.keyboard.latency = 1;
    useProtocolStore().deviceStorage.deviceInfo.frameVersion = 1;
    const scope = effectScope();
    const page = scope.run(usePerformance)!;
    return { ...opened, scope, page, calibration: page.calibration };
  }

  it('shows the strokes that a keyboard reports by itself', async () => {
    const { keyboard, page } = await openPage();
    const { calibration } = page;
    await calibration.handleResetKeys();
    keyboard.move(A, 170);
    // A function, so that each check finds the key in the current list.
    const keyA = () => calibration.calibrationKeyList.value.flat().find(({ value }) => value === A)!;
    // 170 is half of the full 340, so the height is 50 percent.
    await vi.waitFor(() => expect(keyA().calibrationHeight).toBe(50));
    expect(calibration.currentKey.value?.value).toBe(A);
    keyboard.move(A, 340);
    // The background colour marks a calibrated key, and appears after the full stroke.
    await vi.waitFor(() => expect(keyA().bgColor).toBeTruthy());
    expect(calibration.progress.value.calibrated).toBe(1);
    await calibration.handleSaveCalibration();
    expect(calibration.isShowCalibrationDrawer.value).toBe(false);
    expect(keyboard.received(0x65)).toHaveLength(1);
  });

  it('goes on after a refusal; what is calibrated stays green until it is cleared', async () => {
    quietConsole();
    const { keyboard, calibration } = await openPolled();
    const isGreen = () =>
      calibration.calibrationKeyList.value.flat().find(({ value }) => value === A)!.bgColor !== undefined;
    // Not awaited, since it lasts until the calibration ends; the test awaits `run` after saving.
    const run = calibration.handleResetKeys();
    await vi.waitFor(() => expect(keyboard.received(STATUS).length).toBeGreaterThan(0));
    keyboard.move(A, 340);
    await vi.waitFor(() => expect(isGreen()).toBe(true));
    // From here on the keyboard no longer counts A as calibrated, so a key that stays green is
    // remembered by the page.
    keyboard.firmware.switches.calibrated.clear();
    keyboard.failSends({ command: STATUS, count: 4 });
    const asked = keyboard.received(STATUS).length;
    // More than 30 further requests after four failures show that the asking hasn't stopped.
    await vi.waitFor(() => expect(keyboard.received(STATUS).length).toBeGreaterThan(asked + 30));
    expect(isGreen()).toBe(true);
    // Released before clearing, so that a key still held down isn't calibrated again right away.
    keyboard.move(A, 0);
    await calibration.handleClearCalibration();
    await vi.waitFor(() => expect(isGreen()).toBe(false));
    await calibration.handleSaveCalibration();
    await run;
  });

  // Both ways of leaving have to end the loop, so that `run` settles, and send a single stop
  // command.
  it.each([
    ['the view is left', (scope: EffectScope) => scope.stop()],
    ['the page is closed', () => void dispatchEvent(new Event('pagehide'))],
  ])('asks until it is stopped, and stops once when %s', async (_, leave) => {
    const { keyboard, scope, calibration } = await openPolled();
    const run = calibration.handleResetKeys();
    await vi.waitFor(() => expect(keyboard.received(STATUS).length).toBeGreaterThan(30));
    leave(scope);
    await run;
    await vi.waitFor(() => expect(keyboard.received(STOP)).toHaveLength(1));
  });

  it('stops the keyboard also when it is ended while it still starts', async () => {
    const { keyboard, calibration } = await openPolled();
    // Holds back the answer to the start, so that saving falls into the time before it arrives.
    keyboard.delayAnswers(50, { command: START });
    const run = calibration.handleResetKeys();
    await vi.waitFor(() => expect(keyboard.received(START)).toHaveLength(1));
    await calibration.handleSaveCalibration();
    await run;
    // The keyboard has received the start, so it needs a stop even though no status was ever asked
    // for.
    expect(keyboard.received(STOP)).toHaveLength(1);
    expect(keyboard.received(STATUS)).toHaveLength(0);
  });

  it('ends with the device, with a refused start, and without keys', async () => {
    quietConsole();
    const { keyboard, deviceId, calibration } = await openPolled();
    // A refused start closes the drawer again, and the promise settles instead of rejecting.
    keyboard.failSends({ command: START, count: 4 });
    await calibration.handleResetKeys();
    expect(calibration.isShowCalibrationDrawer.value).toBe(false);

    const run = calibration.handleResetKeys();
    await vi.waitFor(() => expect(keyboard.received(STATUS).length).toBeGreaterThan(0));
    devices.get(deviceId)!.isConnected = false;
    // Lets the watchers notice the lost connection before the run is awaited.
    await nextTick();
    await run;
    expect(calibration.isShowCalibrationDrawer.value).toBe(false);

    devices.get(deviceId)!.isConnected = true;
    // With no keys there is nothing to calibrate, and the drawer stays closed although the device
    // is connected again.
    useProtocolStore().deviceStorage.keyList = [];
    await calibration.handleResetKeys();
    expect(calibration.isShowCalibrationDrawer.value).toBe(false);
  });
});
