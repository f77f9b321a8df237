/*
 * Runs the profile library, profile switching and profile files against simulated devices, with
 * the library kept in IndexedDB. A test first plugs a device in and opens it, which sets the
 * current device that the helpers read from. It then makes a change or provokes a failure and
 * compares up to three places that have to agree: the device's memory, the live record and the
 * stored library. The stores are shared by the tests, so the stored data and the mocks are reset
 * before each one.
 */
import { holdDevice } from '@/store/heldDevice';
import { clear, update } from 'idb-keyval';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { changesWritten } from '@/store/changeQueue';
import { assignAction, changeKey } from '@/composables/keys/keyBindings';
import { useProfiles } from '@/composables/useProfiles';
import type { LedData, MouseStorage } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { setLinkLossHandler } from '@/protocol/transport';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { profileSwitchBus, type ProfileSwitchEvent } from '@/store/profileSwitchBus';
import { useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { kavri8k, plugIn, type SimulatedKeyboard } from '~sim/index';
import { openMouse } from '../../../tests/openMouse';
import { isCurrentDeviceRead } from '../completeRead';
import { handleSilence } from '../listeners';
import { openForViews } from '../openForViews';
import { shell } from '../shell';
import { useHidDevicesStore } from '../store';
import {
  copyProfile,
  createProfile,
  deleteProfile,
  getProfileConfig,
  renameProfile,
  saveActiveProfile,
  scheduleAutosave,
  switchAndApplyProfile,
  switchHardwareProfile,
  updateProfile,
  type Profile,
  type ProfileConfig,
} from '.';
import { exportProfile, importProfile } from './files';
import { newProfileRecord } from './newProfile';

/**
 * Serves both as the value by which keyA finds the key in a record and as the index given to
 * keyboard.slot.
 */
const SLOT_A = 49;
const GET_KEY = 0x12;
const SET_LED_EFFECT = 0x23;

const errorToast = vi.fn();
const record = () => useProtocolStore().deviceStorage;
/**
 * The default is evaluated at each call, so keyA() looks in the present record even after a switch
 * has changed it.
 */
const keyA = (from = record()) => from.keyList.flat().find(({ value }) => value === SLOT_A)!;
/**
 * The usage goes into both value and param2. For B, usage 5, the slot on the keyboard later reads
 * 2, 0, 5, 0.
 */
const letter = (name: string, usage: number) =>
  ({ name, page: 'KEYBOARD', value: usage, param2: usage }) as const;
const step = { isPress: true, actionType: 3, keyCode: 4, delay: 10 };
const library = async () => (await getProfileConfig(currentDeviceId.value))!;
const names = async () => (await library()).profileList.map(({ profileName }) => profileName);

/**
 * The id is read only after initialize has finished, because the current device is not known
 * before that.
 */
async function open(info?: Parameters<typeof kavri8k>[0]) {
  const { keyboard } = plugIn(kavri8k(info));
  await useHidDevicesStore().initialize();
  return { keyboard, deviceId: currentDeviceId.value };
}

/** Two local profiles: in the second, which isn't active, the key A sends something else. */
async function openWithTwoProfiles() {
  const opened = await open();
  // The change is made on a copy, so the live record and the keyboard keep the old action of key A
  // and only the stored profile 1 differs.
  const other = plainCopy(record());
  keyA(other).userKey = letter('B', 5);
  await createProfile(opened.deviceId, other, 'other');
  // Spreading the slot fixes its bytes at this moment, so that later writes to the keyboard can't
  // change what the tests compare with.
  return { ...opened, before: [...opened.keyboard.slot(SLOT_A)] };
}

beforeEach(async () => {
  await clear();
  vi.restoreAllMocks();
  // This mock is created once for the whole file, so calls from an earlier test would otherwise
  // count in assertions that no error was shown.
  errorToast.mockClear();
  vi.stubGlobal('$loadingBar', { start() {}, finish() {}, error() {} });
  vi.stubGlobal('$message', { error: errorToast, success() {}, destroyAll() {} });
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

describe('the library', () => {
  it('loses nothing when several changes are asked for at once', async () => {
    const { deviceId } = await open();
    keyA().userKey = letter('C', 6);
    // None of these waits for another, yet the result has to be as if they ran in order: renaming
    // index 1 needs the copy to exist. ' Work ' is trimmed, the blank name leaves 'profile'
    // unchanged, and the save puts C into profile 0.
    await Promise.all([
      copyProfile(deviceId, 0),
      renameProfile(deviceId, 0, ' Work '),
      createProfile(deviceId, record(), 'third'),
      saveActiveProfile(deviceId),
      renameProfile(deviceId, 1, '   '),
    ]);
    expect(await names()).toEqual(['Work', 'profile', 'third']);
    expect(keyA((await library()).profileList[0]).userKey?.name).toBe('C');
  });

  it('takes no more profiles than it has room for, however quickly they are asked for', async () => {
    const { deviceId } = await openWithTwoProfiles();
    const { initProfileConfig, handleCreateProfile, handleCopyProfile, handleImportFile, showLimitModal } =
      useProfiles();
    await initProfileConfig();
    const { profileList } = await library();
    const file = new File([JSON.stringify({ deviceId, profile: profileList[1] })], 'profile.json');
    // Two profiles are stored and four more are asked for at once. The expected list has four
    // names, so two requests get in and the others open the limit dialog without an error message.
    const asked = [
      handleCreateProfile(),
      handleCreateProfile(),
      handleCopyProfile(1),
      handleImportFile(file),
    ];
    await Promise.all(asked);
    expect(await names()).toEqual(['profile', 'other', 'profile', 'profile']);
    expect(showLimitModal.value).toBe(true);
    expect(errorToast).not.toHaveBeenCalled();
  });

  // Each row gives a title, a function that damages the stored library in place, and the names
  // expected after opening. A lost active profile is replaced by one made from the device; an
  // unusable index costs no profile but adds a third one.
  it.each([
    [
      'one damaged profile',
      (stored: ProfileConfig) => (stored.profileList[0] = {} as Profile),
      ['profile', 'other'],
    ],
    ['no profiles', (stored: ProfileConfig) => (stored.profileList = []), ['profile']],
    [
      'no telling which is active',
      (stored: ProfileConfig) => (stored.currentProfileIndex = 'x' as never),
      ['profile', 'other', 'profile'],
    ],
  ])('opens with %s in the store', async (_, damage, left) => {
    const { deviceId } = await openWithTwoProfiles();
    // Writes straight to the store under the library's key, since the library's own functions
    // would not produce such data.
    await update<ProfileConfig>(`${deviceId}-profile`, (stored) => {
      damage(stored!);
      return stored!;
    });
    expect(await openForViews(deviceId)).toBeTruthy();
    expect(await names()).toEqual(left);
    const { profileList, currentProfileIndex } = await library();
    // Whichever entry ends up active has to match the keys that the device really has.
    expect(profileList[currentProfileIndex]).toMatchObject({ keyList: record().keyList });
    expect(await switchAndApplyProfile(deviceId, 0)).toBe(true);
  });

  it('leaves a damaged part of a profile out: the device goes on with what it has', async () => {
    const { keyboard, deviceId } = await openWithTwoProfiles();
    await update<ProfileConfig>(`${deviceId}-profile`, (stored) => {
      // The schema wants a number for mode, so this part fails its check while the rest of the
      // profile stays usable.
      stored!.profileList[1]!.ledEffect = { mode: 'x' } as never;
      return stored!;
    });
    const { ledEffect } = plainCopy(record());
    expect(await switchAndApplyProfile(deviceId, 1)).toBe(true);
    // These are the bytes for B: the sound part of the profile still arrives although the lighting
    // is left out.
    expect([...keyboard.slot(SLOT_A)]).toEqual([2, 0, 5, 0]);
    expect(record()).toMatchObject({ ledEffect });
  });

  it('keeps the active profile and follows it when an earlier one goes', async () => {
    const { deviceId } = await open();
    // The only profile is also the active one, so it can't go.
    expect(await deleteProfile(deviceId, 0)).toBe(false);
    await copyProfile(deviceId, 0, 'second');
    await copyProfile(deviceId, 0, 'third');
    await switchAndApplyProfile(deviceId, 2);
    expect(await deleteProfile(deviceId, 2)).toBe(false);
    expect(await deleteProfile(deviceId, 0)).toBe(true);
    // Profile 2 was active; with profile 0 removed, the same profile sits at index 1.
    expect(await library()).toMatchObject({ currentProfileIndex: 1 });
    expect(await names()).toEqual(['second', 'third']);
  });
});

describe('switching local profiles', () => {
  it('brings the other profile onto the device and into the record', async () => {
    const { keyboard, deviceId, before } = await openWithTwoProfiles();
    expect(await switchAndApplyProfile(deviceId, 1)).toBe(true);
    expect(keyboard.slot(SLOT_A)).not.toEqual(before);
    expect(keyA().userKey?.name).toBe('B');
    expect(record().deviceInfo.version).toBeTruthy();
    expect((await library()).currentProfileIndex).toBe(1);

    await switchAndApplyProfile(deviceId, 0);
    expect([...keyboard.slot(SLOT_A)]).toEqual(before);
  });

  it('takes the trigger stages along', async () => {
    const { keyboard, deviceId } = await open();
    // The four fields arrive as the first four trigger bytes in this order: false, 2, 2 and 1
    // become 0, 2, 2, 1.
    const stage = { isFastTrigger: false, triggerPoint: 2, releasePoint: 2, axisType: 1 };
    await createProfile(deviceId, { ...plainCopy(record()), triggerData: [stage] }, 'other');
    await switchAndApplyProfile(deviceId, 1);
    expect([...keyboard.memory.triggers.subarray(0, 4)]).toEqual([0, 2, 2, 1]);
  });

  it('puts the old profile back when a write fails in the middle', async () => {
    const { keyboard, deviceId, before } = await openWithTwoProfiles();
    const recordBefore = plainCopy(record());
    keyboard.failSends({ command: SET_LED_EFFECT, count: 4 });
    const effects: string[] = [];
    // Notes the content of slot A at each report the keyboard receives, which makes states in the
    // middle of the switch visible.
    keyboard.onReceived = () => void effects.push(keyboard.slot(SLOT_A).join());

    expect(await switchAndApplyProfile(deviceId, 1)).toBe(false);
    // Two different contents prove that the key had already been rewritten when the lighting
    // failed. With just one, the comparison below would also pass for a switch that never touched
    // the key.
    expect(new Set(effects).size).toBe(2);
    expect([...keyboard.slot(SLOT_A)]).toEqual(before);
    expect(record()).toEqual(recordBefore);
    expect((await library()).currentProfileIndex).toBe(0);
  });

  it('saves the latest changes first, and nothing from between start and finish', async () => {
    const { deviceId } = await openWithTwoProfiles();
    const { initProfileConfig, handleSwitchProfile, activeProfile } = useProfiles();
    await initProfileConfig();
    const events: ProfileSwitchEvent[] = [];
    const unsubscribe = profileSwitchBus.on((event) => {
      events.push(event);
      // What a watcher of the record does while the switch writes into it.
      scheduleAutosave(deviceId);
    });
    // C is so far only in the record and in a scheduled save, so the switch has to store it in
    // profile 0 before it loads profile 1.
    keyA().userKey = letter('C', 6);
    scheduleAutosave(deviceId);
    await handleSwitchProfile(1);
    unsubscribe();

    // Comparing the whole list also proves that neither event is sent twice.
    expect(events).toEqual([
      { type: 'start', index: 1 },
      { type: 'finish', index: 1, success: true },
    ]);
    await vi.waitFor(async () => expect(activeProfile.value).toBe(1));
    const actions = (await library()).profileList.map((profile) => keyA(profile).userKey?.name);
    // Had a save from the middle of the switch gone through, one profile would hold the other's
    // key. C in the first and B in the second shows that both stayed apart.
    expect(actions).toEqual(['C', 'B']);
  });

  it('leaves the settings that belong to the device, not to a profile', async () => {
    const { keyboard, deviceId } = await openWithTwoProfiles();
    // Both profiles were stored before this delay was set, so the 5 can survive the switch only if
    // the device's own value is kept.
    const settings = { ...record().gameModeInfo!, keyDelay: 5 };
    await sendReport('setGameMode', deviceId, settings);
    const screen = { type: 1, mode: 2, dotMatrixMode: 3, brightness: 4 } as LedData;
    // The stored brightness is 1 and the record's is 4, so the comparison after the switch tells
    // which of the two was used.
    await updateProfile(deviceId, 1, { ledData: { ...screen, brightness: 1 } });
    record().ledData = screen;
    await switchAndApplyProfile(deviceId, 1);
    expect(record().ledData).toEqual(screen);
    expect(keyboard.memory.gameMode[4]).toBe(5);
    expect(record().gameModeInfo?.keyDelay).toBe(5);
  });

  it('saves what is asked for meanwhile into the profile that it belongs to', async () => {
    const { deviceId } = await openWithTwoProfiles();
    const layout = { x: 1, y: 2, width: 3, height: 4, rotation: 5 };
    await updateProfile(deviceId, 1, { aiLightingKeyboardLayout: layout });
    // The save is asked for while profile 0 is still active but belongs to whatever is active when
    // its turn comes. Profile 0's record written into index 1 would wipe the layout stored there.
    await Promise.all([switchAndApplyProfile(deviceId, 1), saveActiveProfile(deviceId)]);
    expect((await library()).profileList[1]).toMatchObject({ aiLightingKeyboardLayout: layout });
  });

  it('lets the changes of keys that still wait reach the profile that goes', async () => {
    const { keyboard } = await openWithTwoProfiles();
    const { initProfileConfig, handleSwitchProfile } = useProfiles();
    await initProfileConfig();
    // The row and column are found by looking for the key object itself, so the position holds for
    // any layout.
    const row = record().keyList.findIndex((keys) => keys.includes(keyA()));
    const position = { row, col: record().keyList[row]!.indexOf(keyA()) };
    // The delay keeps the key changes waiting when the switch is asked for; they are deliberately
    // not awaited.
    keyboard.latency = 2;
    for (const action of [letter('C', 6), letter('D', 7)]) {
      void changeKey(holdDevice(), 'normal', position, (key) =>
        assignAction(holdDevice(), 'normal', [key], action),
      );
    }
    await handleSwitchProfile(1);
    await changesWritten();
    const actions = (await library()).profileList.map((profile) => keyA(profile).userKey?.name);
    // D was assigned last and belongs to profile 0, while the keyboard must end with B from
    // profile 1. A late write of D would show up in the slot below.
    expect(actions).toEqual(['D', 'B']);
    expect([...keyboard.slot(SLOT_A)]).toEqual([2, 0, 5, 0]);
  });

  it('does not begin when the latest changes can not be saved', async () => {
    const { keyboard } = await openWithTwoProfiles();
    const { initProfileConfig, handleSwitchProfile, activeProfile } = useProfiles();
    await initProfileConfig();
    const received = keyboard.received().length;
    // Replacing put on the prototype makes every object store refuse to write, whichever one the
    // library uses. It is restored before the assertions.
    const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('The disk is full', 'QuotaExceededError');
    });
    await handleSwitchProfile(1);
    put.mockRestore();
    expect(errorToast).toHaveBeenCalledWith('write_error');
    // The count is unchanged, so not a single report went out: the switch gave up before touching
    // the keyboard.
    expect(keyboard.received()).toHaveLength(received);
    expect(activeProfile.value).toBe(0);
  });
});

describe('a switch that is cut off', () => {
  const afterFirst = (keyboard: SimulatedKeyboard, command: number, cutOff: () => void) => {
    // Reports of this command that came earlier, during the setup, are counted here so that only
    // the next one triggers the cut-off.
    const done = keyboard.received(command).length;
    keyboard.onReceived = () => {
      if (keyboard.received(command).length === done) return;
      // The handler is removed before cutting off, so the trouble strikes once even if more
      // reports follow.
      keyboard.onReceived = undefined;
      cutOff();
    };
  };
  const troubles = {
    unplugged: (device: SimulatedKeyboard, command: number) =>
      afterFirst(device, command, () => device.unplug()),
    silent: (device: SimulatedKeyboard, command: number) =>
      afterFirst(device, command, () => (device.silent = true)),
    // Twenty failures, against four in the test where the old profile is put back, outlast that
    // attempt as well, so the device ends up unread.
    refusing: (device: SimulatedKeyboard, command: number) => device.failSends({ command, count: 20 }),
  };
  // The label only serves the test's title; the number is the command at which the trouble
  // strikes.
  const areas: [string, number][] = [
    ['settings', 0x21],
    ['keys', 0x22],
    ['Fn keys', 0x26],
    ['lighting', SET_LED_EFFECT],
    ['colours', 0x24],
    ['macros', 0x25],
  ];

  // Six areas refused, one silent and six unplugged make thirteen cases.
  it.each([
    ...areas.map((area) => ['refusing', ...area] as const),
    // Each takes as long as a person would wait.
    ['silent', 'Fn keys', 0x26] as const,
    ...areas.map((area) => ['unplugged', ...area] as const),
  ])(
    'loses no profile: %s at the %s',
    async (trouble, _, command) => {
      // The spy stands in for the shell's own reaction, so that its calls can be counted at the
      // end.
      const lost = vi.spyOn(shell, 'deviceLost').mockReturnValue();
      setLinkLossHandler(handleSilence);
      const { keyboard, deviceId } = await openWithTwoProfiles();
      keyA().userKey = letter('C', 6);
      // C has to be on the keyboard as well as in the record, because the snapshot taken next is
      // what the keyboard must match after the recovery.
      await sendReport('setKeyData', deviceId, record().keyList);
      const before = keyboard.firmware.save();
      const { initProfileConfig, handleSwitchProfile, activeProfile } = useProfiles();
      await initProfileConfig();
      // Armed only now, after the setup has sent its own reports; otherwise the key report above
      // could set off the trouble in the 'keys' case.
      troubles[trouble](keyboard, command);
      await handleSwitchProfile(1);
      expect(activeProfile.value).toBe(0);
      // The switch stopped partway, so the record can't be relied on to match either profile until
      // the device has been read again.
      expect(isCurrentDeviceRead()).toBe(false);
      // Whatever still wants to save the record of the lost device changes no profile.
      await saveActiveProfile(deviceId);

      // The trouble is cleared before the keyboard is plugged in, so that reopening it can
      // succeed.
      keyboard.heal();
      keyboard.plug();
      // Plugging in is noticed only after a while, and openDevice needs the table to hold the new
      // connection.
      await vi.waitFor(() => expect(devices.get(deviceId)?.device).toBe(keyboard.vendor));
      await useHidDevicesStore().openDevice(deviceId);
      expect(await openForViews(deviceId)).toBeTruthy();
      expect((await library()).profileList.map((profile) => keyA(profile).userKey?.name)).toEqual(['C', 'B']);
      // Compares the whole memory, not just key A, so that a leftover of profile 1 in any area
      // fails the test.
      expect(keyboard.firmware.save()).toBe(before);
      expect(keyA().userKey?.name).toBe('C');
      // An unplug is told only after a moment.
      if (trouble !== 'unplugged') expect(lost).toHaveBeenCalledOnce();
      expect(errorToast).not.toHaveBeenCalled();

      // A final switch proves that the recovered device is fully usable and that profile 1 is
      // still whole.
      await handleSwitchProfile(1);
      expect([...keyboard.slot(SLOT_A)]).toEqual([2, 0, 5, 0]);
    },
    20_000,
  );
});

it('starts a new profile with the present Fn layer where the factory one is not known', async () => {
  const { deviceId } = await open();
  const { fnKeyList } = plainCopy(record());
  // Makes sure that the present layer holds an assigned key; without one, keeping the layer and
  // clearing it would look the same.
  expect(fnKeyList?.flat().some(({ userKey }) => userKey)).toBe(true);
  // An empty matrix fails the length check in newProfileRecord, which then leaves fnKeyList as
  // copied.
  useProtocolStore().setTempData(deviceId, { defaultFnKeyMatrix: [], defaultFnFuncIds: [] });
  expect(newProfileRecord(deviceId).fnKeyList).toEqual(fnKeyList);
});

describe('profiles that the device keeps', () => {
  it('mirror its slots and follow its switch', async () => {
    const { keyboard, deviceId } = await open({ maxProfile: 3 });
    expect(await names()).toEqual(['profile', 'Profile 2', 'Profile 3']);
    expect(await switchHardwareProfile(deviceId, 2)).toBe(true);
    // The firmware counts its profiles from 1 and the library from 0, so index 2 is profile 3 on
    // the keyboard.
    expect(keyboard.firmware.currentProfile).toBe(3);
    expect((await library()).currentProfileIndex).toBe(2);
  });

  it('each keep what only the computer knows of them', async () => {
    const { deviceId } = await open({ maxProfile: 3 });
    const macro = { macroId: 0, actions: [step] };
    // The macro goes through the device, while the layout is set in the record alone; saving then
    // ties both to the active profile.
    const fill = async (name: string, width: number) => {
      await sendReport('setMacroData', deviceId, [{ ...macro, name }]);
      record().aiLightingKeyboardLayout = { x: 0, y: 0, width, height: 1, rotation: 0 };
      await saveActiveProfile(deviceId);
    };
    const kept = () => [record().macroDataList?.[0]?.name, record().aiLightingKeyboardLayout?.width];
    // Slot 0 gets Jump and width 1, slot 1 gets Dash and width 2. Going back and forth must bring
    // each pair back, with nothing carried over from the other slot.
    await fill('Jump', 1);
    await switchHardwareProfile(deviceId, 1);
    await fill('Dash', 2);
    await switchHardwareProfile(deviceId, 0);
    expect(kept()).toEqual(['Jump', 1]);
    await switchHardwareProfile(deviceId, 1);
    expect(kept()).toEqual(['Dash', 2]);
  });

  it('go back when the other one can not be read', async () => {
    const { keyboard, deviceId } = await open({ maxProfile: 3 });
    const recordBefore = plainCopy(record());
    // The keys of the other slot can't be read, so the firmware has to return to profile 1, which
    // is index 0, and the record must show no trace of the attempt.
    keyboard.failSends({ command: GET_KEY, count: 4 });
    expect(await switchHardwareProfile(deviceId, 1)).toBe(false);
    expect(keyboard.firmware.currentProfile).toBe(1);
    expect(record()).toEqual(recordBefore);
    expect((await library()).currentProfileIndex).toBe(0);
  });
});

describe('profile files', () => {
  const fileOf = (content: unknown) => new File([JSON.stringify(content)], 'profile.json');
  type Change = (exported: { deviceId: string; profile: Profile }) => unknown;

  // Packs the stored profile 0 of the current device, so a device must be open first. The change
  // gets a plain copy and may alter it in place or return something else.
  async function exported(change: Change = (whole) => whole) {
    const { deviceId, profileList } = { deviceId: currentDeviceId.value, ...(await library()) };
    return fileOf(change({ deviceId, profile: plainCopy(profileList[0]!) }));
  }

  it('add a profile that describes this device', async () => {
    const { deviceId } = await open();
    // The serial number, the device information and the extra field are not among the parts that a
    // file may bring. The added profile takes the first two from the device and lacks the third.
    const file = await exported(({ profile }) => ({
      deviceId,
      profile: { ...profile, profileName: 'Mine', sn: 'FOREIGN', deviceInfo: { version: '9' }, extra: 1 },
    }));
    expect(await importProfile(deviceId, file)).toEqual({ success: true });
    const added = (await library()).profileList[1];
    expect(added).toMatchObject({ profileName: 'Mine', deviceInfo: record().deviceInfo });
    expect(added?.sn).toBe(record().sn);
    expect(added).not.toHaveProperty('extra');
  });

  it('tell nobody the serial number, and can be taken back', async () => {
    const { deviceId } = await open({ frameVersion: 1, serialNumber: 'SECRET' });
    expect(record().sn).toBe('SECRET');
    // The export hands its file to createObjectURL, so the first argument of the first call is the
    // file a user would get.
    const save = vi.spyOn(URL, 'createObjectURL');
    expect(await exportProfile(deviceId, 0)).toBe(true);
    const file = save.mock.calls[0]![0] as Blob;
    expect(await file.text()).not.toContain('SECRET');
    expect(await importProfile(deviceId, file)).toEqual({ success: true });
    // The file doesn't contain the number, so it can only have come from the connected device.
    expect((await library()).profileList[1]?.sn).toBe('SECRET');
  });

  // The expected failure is the text key where readProfileFile throws a RefusedFile, and
  // 'profile_import_failed' for the other errors.
  it.each<[string, Change, string]>([
    ['of another device', (whole) => ({ ...whole, deviceId: '3141:32982:KAVRI 1K' }), 'file_error'],
    ['without a profile', ({ deviceId }) => ({ deviceId }), 'profile_import_failed'],
    [
      'with a damaged key',
      (whole) => {
        // The key is there and complete in form, but its value is text where a number is required.
        keyA(whole.profile).userKey = { name: 'x', page: 'KEYBOARD', value: 'x' } as never;
        return whole;
      },
      'profile_unfit',
    ],
    [
      'with another layout',
      (whole) => {
        // The remaining rows are all valid by themselves; only a comparison with the device's own
        // layout shows that one is gone.
        whole.profile.keyList.pop();
        return whole;
      },
      'profile_unfit',
    ],
    [
      'that the keyboard has no room for',
      (whole) => {
        // Each of the 2000 steps is well formed, so it is the amount alone that makes the profile
        // unfit.
        whole.profile.macroDataList = [
          { macroId: 0, actions: Array.from({ length: 2000 }, () => ({ ...step })) },
        ];
        return whole;
      },
      'profile_unfit',
    ],
    [
      'that is far too large',
      (whole) => ({ ...whole, filling: 'x'.repeat(3_000_000) }),
      'profile_import_failed',
    ],
  ])('are refused %s', async (_, change, failure) => {
    const { deviceId } = await open();
    const before = await library();
    expect(await importProfile(deviceId, await exported(change))).toEqual({ success: false, failure });
    // A refused file must leave the library exactly as it was, without a partly added profile.
    expect(await library()).toEqual(before);
  });

  it("bring a mouse's settings, buttons and lights back", async () => {
    const { mouse } = await openMouse();
    // One byte each from the settings, the buttons and the lights. They are overwritten after the
    // export, so equal bytes later mean that the import wrote all three areas to the mouse.
    const bytes = () => [mouse.memory.parameters[4], mouse.memory.buttons[2], mouse.memory.light[0]];
    const before = bytes();
    const file = await exported();
    mouse.memory.parameters[4] = 6;
    mouse.memory.buttons[2] = 2;
    mouse.memory.light[0] = 0;
    expect(await importProfile('mouse', file, { replaceIndex: 0 })).toEqual({ success: true });
    expect(bytes()).toEqual(before);

    const withoutLevels = await exported((whole) => {
      // This leaves seven groups where the mouse schema demands exactly eight.
      (whole.profile as unknown as MouseStorage).gameModeInfo!.dpiGroups.pop();
      return whole;
    });
    expect(await importProfile('mouse', withoutLevels, { replaceIndex: 0 })).toMatchObject({
      success: false,
    });
    // The record still has all eight groups, so the refused file didn't reach it.
    expect(record()).toMatchObject({ gameModeInfo: { dpiGroups: { length: 8 } } });
  });

  it('can replace the profile that the device is running', async () => {
    const { keyboard, deviceId } = await open({ maxProfile: 2 });
    const file = await exported((whole) => {
      keyA(whole.profile).userKey = letter('B', 5);
      return whole;
    });
    const before = [...keyboard.slot(SLOT_A)];
    // Index 0 is the active profile, so storing the file is not enough: the keyboard has to be
    // rewritten too, which the changed slot proves.
    expect(await importProfile(deviceId, file, { replaceIndex: 0 })).toEqual({ success: true });
    expect([...keyboard.slot(SLOT_A)]).not.toEqual(before);
    expect(keyA((await library()).profileList[0]).userKey?.name).toBe('B');
  });
});
