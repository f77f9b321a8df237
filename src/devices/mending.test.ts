/*
 * Lets simulated keyboards and mice fail in the middle of a write, then checks how many openings
 * it takes until their views open and what the device and its profile library hold afterwards. A
 * test first gets an open device with known macros from open, then goAt arms the device to vanish
 * at a chosen command. Next, openAgain acts as a new page, and its trouble callback puts a failure
 * into each opening. The simulated device keeps its memory between openings, so what one opening
 * leaves behind is what the next one finds.
 */
import { clear } from 'idb-keyval';
import { beforeEach, expect, test, vi } from 'vitest';
import { kavri8k, mouse, type SimulatedKeyboard } from '~sim/index';
import { serveSimulatedModels } from '~sim/records';
import type { MacroData, MouseStorage } from '@/records/deviceRecord';
import { sendStep } from '@/protocol/sendReport';
import { keepUnwritten } from '@/protocol/unwritten';
import { currentDeviceId } from '@/store/deviceTable';
import { forgetPersistedRefs } from '@/store/persisted';
import { recordOf } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { quietConsole } from '../../tests/openKeyboard';
import { plugIn } from '../../tests/plugIn';
import { openForViews } from './openForViews';
import {
  createProfile,
  getProfileConfig,
  switchAndApplyProfile,
  updateCurrentProfile,
  updateProfile,
} from './profiles';
import { useHidDevicesStore } from './store';

serveSimulatedModels();

beforeEach(async () => {
  await clear();
  vi.stubGlobal('$message', { error() {}, warning() {}, success() {}, destroyAll() {} });
  vi.stubGlobal('$loadingBar', { start() {}, finish() {} });
  quietConsole();
  history.replaceState(null, '', '/index.html');
});

type Device = SimulatedKeyboard | ReturnType<typeof mouse>;
const SET_MACRO = { kavri8k: 0x25, mouse: 0xb5 };
const GET_SETTINGS = 0x11;
const SET_KEY = 0x22;
/**
 * Writes are 0x21 to 0x2f or above 0xb0: the key command 0x22 and both macro commands count, while
 * the settings read 0x11 doesn't.
 */
const isWrite = (command: number) => (command > 0x20 && command < 0x30) || command > 0xb0;

/** The second one's place in the memory depends on the first one's length. */
const macros = (length: number): MacroData[] =>
  [length, 2].map((count, macroId) => ({
    macroId,
    actions: Array.from({ length: count }, (_, at) => ({
      isPress: at % 2 === 0,
      actionType: 3,
      keyCode: 4,
      delay: 20,
    })),
  }));

/**
 * The third kind is the same keyboard model with maxProfile 3. The device is read completely
 * before macros of 40 and 2 actions are written, so record and device agree when a test begins.
 */
async function open(kind: keyof typeof SET_MACRO | 'with profiles of its own') {
  const device: Device = kind === 'mouse' ? mouse() : kavri8k(kind === 'kavri8k' ? {} : { maxProfile: 3 });
  plugIn(device);
  await useHidDevicesStore().reconnectDevices();
  const deviceId = currentDeviceId.value;
  expect(await openForViews(deviceId)).toBeTruthy();
  await sendStep('setMacroData', deviceId, macros(40));
  return { device, deviceId };
}

/**
 * Spreading makes a copy, so a light noted before a switch doesn't change along with the device's
 * memory.
 */
const lightOf = ({ memory }: Device) => [...('light' in memory ? memory.light : memory.ledEffect)];

/** Has the device go at a report that `isBad`, which it doesn't carry out, after some that pass. */
function goAt(device: Device, isBad: (command: number) => boolean, passing = 0) {
  // Holds the firmware's state after the latest report that passed; going back to it undoes the
  // bad report.
  let held = device.firmware.save();
  device.onReceived = () => {
    // The count goes down just for bad reports, because && skips it for others. With passing at 2,
    // the first two macro reports see 2 and 1 and pass, and the third sees 0 and breaks off.
    if (isBad(device.log.at(-1)!.command) && passing-- <= 0) {
      device.firmware.restore(held);
      device.unplug();
    }
    held = device.firmware.save();
  };
}

/** Plugs it in and opens it in a new page, until its views open; gives how many openings that takes. */
async function openAgain(device: Device, deviceId: string, trouble: () => void) {
  // Gives up after eight openings; Infinity then fails any comparison with an expected count.
  for (let openings = 1; openings < 9; openings++) {
    await Promise.resolve();
    forgetPersistedRefs();
    // The last opening's trouble goes before the device is plugged in again, and the new one comes
    // after reconnecting, so it strikes while openForViews works and not during the connection.
    delete device.onReceived;
    device.heal();
    device.replug();
    await useHidDevicesStore().reconnectDevices();
    trouble();
    if (await openForViews(deviceId)) return openings;
  }
  return Infinity;
}

type Trouble = (device: Device, command: number) => void;
/**
 * Each row tells how the macro command fails and how many openings are expected. A device that
 * answers with a refusal or not at all is still there and opens at once; one that vanishes costs
 * whole openings before the step is put off.
 */
const troubles: Record<string, { start: Trouble; openings: number; isAtAnyWrite?: boolean }> = {
  refuses: {
    start: (device, command) => device.failSends({ command, count: 999 }),
    openings: 1,
  },
  'does not answer': {
    start: (device, command) => device.loseAnswers({ command, count: 999 }),
    openings: 1,
  },
  'breaks off at': {
    start: (device, command) => goAt(device, (each) => each === command),
    openings: 4,
  },
  'breaks off at any write, also': {
    start: (device) => goAt(device, isWrite),
    openings: 4,
    isAtAnyWrite: true,
  },
};

// Pairs both kinds with all four troubles, which makes eight tests.
test.each(
  (['kavri8k', 'mouse'] as const).flatMap((kind) =>
    Object.entries(troubles).map(([trouble, row]) => ({ kind, trouble, ...row })),
  ),
)(
  'a device ($kind) that $trouble the macros opens all the same',
  async ({ kind, start, openings, isAtAnyWrite }) => {
    const command = SET_MACRO[kind];
    const { device, deviceId } = await open(kind);
    // Two macro reports get through and the third doesn't, so the device is left with macros that
    // are partly new.
    const breakOff = () => goAt(device, (each) => each === command, 2);
    const trouble = () => start(device, command);

    const library = async () => (await getProfileConfig(deviceId))!;
    const goodOne = async () => {
      await updateCurrentProfile(deviceId);
      const { profileList, currentProfileIndex } = await library();
      return profileList[currentProfileIndex];
    };

    // After a save that broke off.
    let good = await goodOne();
    breakOff();
    expect(await sendStep('setMacroData', deviceId, macros(20))).toBe(false);
    expect(await openAgain(device, deviceId, trouble)).toBe(openings);
    // A mouse has several profiles of its own, which the list mirrors.
    if (kind !== 'mouse') expect((await library()).profileList).toContainEqual(good);
    // With the trouble gone a single opening is enough, so the mending left nothing behind that
    // stops the next one.
    expect(await openAgain(device, deviceId, () => {})).toBe(1);

    // After a change of profile that broke off.
    await sendStep('setMacroData', deviceId, macros(40));
    const other = plainCopy(recordOf(deviceId).value);
    const light = kind === 'mouse' ? (other as MouseStorage).mouseLedEffect! : other.ledEffect!;
    // Picks a speed that surely differs from the present one: 1 becomes 2, anything else becomes
    // 1. The light then shows which profile reached the device.
    light.speed = light.speed === 1 ? 2 : 1;
    if (kind !== 'mouse') await createProfile(deviceId, other);
    // A mouse already has a profile at index 1; for a keyboard the one just created is last in the
    // list.
    const target = kind === 'mouse' ? 1 : (await library()).profileList.length - 1;
    await updateProfile(deviceId, target, { ...other, macroDataList: macros(20) });
    good = await goodOne();
    const stored = (await library()).profileList[target];
    const before = lightOf(device);
    breakOff();
    expect(await switchAndApplyProfile(deviceId, target)).toBe(false);
    // The light was written before the macros broke off, so the device now does parts of two
    // profiles.
    expect(lightOf(device)).not.toEqual(before);
    expect(await openAgain(device, deviceId, trouble)).toBe(openings);
    // The old light is back, except where any write makes the device vanish, since then the light
    // can't be restored either.
    if (!isAtAnyWrite) expect(lightOf(device), 'what it takes').toEqual(before);
    expect((await library()).isSwitching).toBe(false);
    expect((await library()).profileList).toContainEqual(stored);
    if (kind !== 'mouse') expect((await library()).profileList).toContainEqual(good);
  },
);

/**
 * Each number is how often the cable fails in one opening, which allows three tries. Two failures
 * leave the third try to succeed. Three use up all tries, so with 3 and 3 the first two openings
 * fail and the third, with no failure left, succeeds.
 */
const cables = (['kavri8k', 'with profiles of its own', 'mouse'] as const).flatMap((kind) => [
  { kind, flickers: [2], openings: 1 },
  { kind, flickers: [1, 1], openings: 1 },
  { kind, flickers: [3, 3], openings: 3 },
]);
test.each(cables)(
  'a cable that is loose for an instant costs no macros ($kind, $flickers times in an opening)',
  async ({ kind, flickers, openings }) => {
    const { device, deviceId } = await open(kind);
    const command = SET_MACRO[kind === 'mouse' ? 'mouse' : 'kavri8k'];
    goAt(device, (each) => each === command, 2);
    expect(await sendStep('setMacroData', deviceId, macros(20))).toBe(false);
    // Breaks off at the next macro write and is back at once, then arms itself again until none
    // are left.
    const flicker = (left: number) => {
      if (left <= 0) return;
      goAt(device, (each) => each === command);
      const go = device.onReceived!;
      device.onReceived = () => {
        go();
        // While the device still has interfaces, the report has passed and there is nothing to
        // plug in.
        if (device.interfaces.length) return;
        delete device.onReceived;
        device.plug();
        // Not awaited, since this runs inside the handling of a report. openForViews notices the
        // new device object by itself and tries again.
        void useHidDevicesStore().reconnectDevices();
        flicker(left - 1);
      };
    };
    // The callback runs once for each opening and takes the next number; when the list is used up,
    // the cable holds.
    expect(await openAgain(device, deviceId, () => flicker(flickers.shift() ?? 0))).toBe(openings);
    expect(recordOf(deviceId).value.macroDataList).toMatchObject(macros(40));
  },
);

test.each([
  { at: 'any write', isBad: isWrite, isLit: false },
  { at: 'its keys', isBad: (command: number) => command === SET_KEY, isLit: true },
])(
  'a keyboard that breaks off at $at opens with what else it still had to be told',
  async ({ isBad, isLit }) => {
    const { device, deviceId } = await open('kavri8k');
    const { keyList, wheelKeys, fnKeyList, ledEffect } = plainCopy(recordOf(deviceId).value);
    const before = lightOf(device);
    // Marks three steps as still to be written. Keys and Fn keys are as the device has them; the
    // light alone has a new speed, which shows whether it arrived.
    keepUnwritten(deviceId, 'setKeyData', [keyList, wheelKeys]);
    keepUnwritten(deviceId, 'setFnKeyData', [fnKeyList]);
    keepUnwritten(deviceId, 'setLEDEffect', [{ ...ledEffect!, speed: ledEffect!.speed === 1 ? 2 : 1 }]);
    expect(await openAgain(device, deviceId, () => goAt(device, isBad))).toBe(4);
    // If any write makes the device vanish, the light can't arrive either; if just the keys do, it
    // must. The joined strings compare the bytes by content.
    expect(lightOf(device).join() !== before.join()).toBe(isLit);
    expect(await openAgain(device, deviceId, () => goAt(device, isBad))).toBe(1);
  },
);

test('a good profile outlasts an opening that left out its keys and then broke off itself', async () => {
  const { device, deviceId } = await open('kavri8k');
  const library = async () => (await getProfileConfig(deviceId))!.profileList;
  const other = plainCopy(recordOf(deviceId).value);
  other.keyList.flat()[0]!.userKey = { name: 'B', page: 'KEYBOARD', value: 5 };
  await createProfile(deviceId, other, 'other');
  await updateCurrentProfile(deviceId);
  const before = await library();
  const refuseKeys = () => device.failSends({ command: SET_KEY, count: 999 });

  // Refused at once, the keys are those of the good profile still.
  refuseKeys();
  expect(await switchAndApplyProfile(deviceId, 1)).toBe(false);
  expect(await openAgain(device, deviceId, refuseKeys)).toBe(1);
  // The refused keys must not be taken for a change of the active profile: the library is exactly
  // as before.
  expect(await library()).toEqual(before);

  device.heal();
  goAt(device, (command) => command === SET_MACRO.kavri8k);
  expect(await switchAndApplyProfile(deviceId, 1)).toBe(false);
  let [isMended, isGone] = [false, false];
  const refuseAndGo = () => {
    refuseKeys();
    // Breaks off at the first settings read that follows a write, which is when the device is read
    // again after the old profile was put back. The assignment to isGone gives true once, so the
    // second opening runs through with the keys still refused.
    goAt(device, (command) => {
      isMended ||= isWrite(command);
      const isReadAgain = isMended && command === GET_SETTINGS;
      return isReadAgain && !isGone && (isGone = true);
    });
  };
  expect(await openAgain(device, deviceId, refuseAndGo)).toBe(2);
  // Both profiles stay as they were, and what the device does with its refused keys gets an entry
  // of its own at the end.
  expect(await library()).toEqual([...before, expect.objectContaining({ profileName: 'profile Copy' })]);
});

test('a full disk keeps no device closed after a change of profile that broke off', async () => {
  const { device, deviceId } = await open('kavri8k');
  await createProfile(deviceId, { ...recordOf(deviceId).value, macroDataList: macros(20) }, 'other');
  goAt(device, (command) => command === SET_MACRO.kavri8k);
  expect(await switchAndApplyProfile(deviceId, 1)).toBe(false);
  // Makes every store in the database fail from here on, after the interrupted switch was already
  // recorded there.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('The disk is full', 'QuotaExceededError');
  });
  expect(await openAgain(device, deviceId, () => {})).toBe(1);
  put.mockRestore();
  // The switch must count as over, or the record could no longer be saved into the active profile.
  expect((await getProfileConfig(deviceId))!.isSwitching).toBe(false);
});
