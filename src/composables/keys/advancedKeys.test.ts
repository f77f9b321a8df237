/*
 * Runs the editors and the page logic of the advanced keys against a simulated keyboard, and
 * compares what they save with the raw bytes in its memory and with the program's record. A test
 * opens a keyboard with openPage, opens an editor for some slots with edit, changes the returned
 * refs and lists, then awaits handleSave or handleDelete. A second edit on the same slots checks
 * that the stored binding loads again. The mocks toasts and emit are shared by the tests and are
 * cleared before each one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { effectScope, nextTick, reactive } from 'vue';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { useProtocol } from '@/composables/useProtocol';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { sendReport } from '@/protocol/sendReport';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { useProtocolStore } from '@/store/protocolStore';
import { advancedTypes } from './advancedBindings';
import { keysOf } from './keyBindings';
import type { EditorEvents, EditorProps } from './useAdvancedEditor';
import { useAdvancedKeys } from './useAdvancedKeys';
import { useCbEditor } from './useCbEditor';
import { useDksEditor } from './useDksEditor';
import { useEndEditor } from './useEndEditor';
import { useMptEditor } from './useMptEditor';
import { useMtEditor } from './useMtEditor';
import { useRsEditor } from './useRsEditor';
import { useSocdEditor } from './useSocdEditor';
import { useTglEditor } from './useTglEditor';

/**
 * Matrix values, which tell where a key sits: slot 49 has its four action bytes at 49 * 4 and its
 * eight travel bytes at 49 * 8. They are not the usages below, which tell what a key types.
 */
const [A, S, D, Z] = [49, 50, 51, 65];
const [USAGE_A, USAGE_B, USAGE_D, USAGE_Z] = [4, 5, 7, 29];
const [L_CTRL, L_SHIFT, R_CTRL] = [224, 225, 228];
const character = (value: number) => ({ name: '', page: 'KEYBOARD' as const, value });

const toasts = { warning: vi.fn(), success: vi.fn(), error: vi.fn(), destroyAll: vi.fn() };

/**
 * Offers every advanced type unless the changes say otherwise. The spread is shallow, so an
 * advancedKeysConfig passed in replaces the whole list.
 */
async function openPage(changes: Partial<KeyboardConfig> = {}) {
  const opened = await openKeyboard(undefined, {
    advancedKeysConfig: { advancedKeysList: advancedTypes.map(({ name }) => name) },
    ...changes,
  });
  await sendReport('deviceInit');
  return opened.keyboard;
}

/**
 * Editors take rows and columns, not matrix values. The order of the slots is kept, which matters
 * for pairs, and a slot that the keyboard lacks throws at rows[-1].
 */
const positionsOf = (...slots: number[]) =>
  slots.map((slot) => {
    const rows = useProtocol().keyList.value;
    const row = rows.findIndex((keys) => keys.some(({ value }) => value === slot));
    return { row, col: rows[row]!.findIndex(({ value }) => value === slot) };
  });

/** What the open editor tells the page. */
const emit = vi.fn();

type UseEditor<T> = (props: EditorProps, emit: EditorEvents) => T;

/** Opens the drawer of an editor for some keys, as the page does. */
function edit<T>(useEditor: UseEditor<T>, ...slots: number[]): T {
  // Each call makes new props, so a second edit of the same key starts from what is stored and not
  // from what the first editor still holds.
  const props = reactive({
    selectItem: advancedTypes[0]!,
    selectKeys: positionsOf(...slots),
    isContinue: true,
  });
  // The scope stands in for a component, so that computed values and watchers have an owner. run
  // gives undefined only for a stopped scope, hence the assertion.
  return effectScope().run(() => useEditor(props, emit))!;
}

/** The page's logic, as a component would hold it. */
const openView = () => effectScope().run(useAdvancedKeys)!;

/**
 * Reads the program's record, while keyboard.slot reads the device. Tests check both where the two
 * could drift apart.
 */
const actionOf = (slot: number) => keysOf('normal').find(({ value }) => value === slot)?.userKey;

beforeEach(() => {
  // Toasts and emit outlive a test, so without this the checks for a single call would also count
  // calls from earlier tests.
  vi.clearAllMocks();
  vi.stubGlobal('$message', toasts);
});

describe('editors', () => {
  it('bind SOCD to both keys in the order picked, and unbind both', async () => {
    const keyboard = await openPage();
    const first = edit(useSocdEditor, D, A);
    first.selectedMode.value = 2;
    await first.editor.handleSave();
    // Both keys carry the same four bytes: the type, the mode, then the usages as picked. D comes
    // first although A has the lower slot. Since the bytes match, listBindings can recognise the
    // two keys as one pair.
    expect([keyboard.slot(A), keyboard.slot(D)].map((slot) => [...slot])).toEqual([
      [11, 2, USAGE_D, USAGE_A],
      [11, 2, USAGE_D, USAGE_A],
    ]);
    expect(edit(useSocdEditor, D, A).selectedMode.value).toBe(2);
    // Keys without a binding start with mode 3, the first entry of socdModes, and not with the
    // mode that was last chosen for another pair.
    expect(edit(useSocdEditor, S, Z).selectedMode.value).toBe(3);

    await edit(useSocdEditor, D, A).editor.handleDelete();
    expect([actionOf(A), actionOf(D)]).toEqual([undefined, undefined]);
    expect([...keyboard.slot(A)]).toEqual([0, 0, 0, 0]);
  });

  it('bind mod-tap with its hold time, which belongs to the held key', async () => {
    const keyboard = await openPage();
    const { editor, mtList, holdTime } = edit(useMtEditor, A);
    // The first place already holds the key's own character, as the saved bytes show, but the
    // second is still empty, and mod-tap needs both.
    expect(editor.canSave.value).toBe(false);
    mtList.drop(1, character(USAGE_B));
    holdTime.value = 250;
    await editor.handleSave();
    // The hold time is stored in tens: 250 becomes 25, and the next opening turns it back into
    // 250.
    expect([...keyboard.slot(A)]).toEqual([9, USAGE_A, USAGE_B, 25]);

    const again = edit(useMtEditor, A);
    expect(again.holdTime.value).toBe(250);
    // Another character in the first place sets the hold time back to 400, because the 250 was
    // chosen for the character that was there.
    again.mtList.drop(0, character(USAGE_Z));
    expect(again.holdTime.value).toBe(400);
  });

  it('bind toggle and press/release', async () => {
    const keyboard = await openPage();
    await edit(useTglEditor, A).editor.handleSave();
    // Nothing has to be dropped here, since the place starts with the key's own character. The 22
    // in the next check is likewise the usage of S, which its editor filled in.
    expect([...keyboard.slot(A)]).toEqual([10, USAGE_A, 0, 0]);
    const { editor, endList } = edit(useEndEditor, S);
    endList.drop(1, character(USAGE_B));
    await editor.handleSave();
    expect([...keyboard.slot(S)]).toEqual([14, 22, USAGE_B, 0]);
  });

  it('bind a combination of modifiers and one regular key', async () => {
    const keyboard = await openPage();
    const { editor, cbInfo } = edit(useCbEditor, Z);
    cbInfo.drop(0, character(L_CTRL));
    // The same modifier twice is refused with a warning and the place stays free, so the drops
    // that follow can fill it.
    cbInfo.drop(1, character(L_CTRL));
    expect(toasts.warning).toHaveBeenCalledOnce();
    cbInfo.drop(1, character(USAGE_A));
    // A drop on a filled place replaces its character, so USAGE_A gives way to R_CTRL. With
    // L_SHIFT the list then holds three modifiers and no regular key, which can't be saved until
    // USAGE_Z takes the last place.
    cbInfo.drop(1, character(R_CTRL));
    cbInfo.drop(2, character(L_SHIFT));
    expect(editor.canSave.value).toBe(false);
    cbInfo.drop(2, character(USAGE_Z));
    await editor.handleSave();
    expect([...keyboard.slot(Z)]).toEqual([7, L_CTRL, R_CTRL, USAGE_Z]);
  });

  it('refuse what is no plain key', async () => {
    await openPage();
    const { tglInfo } = edit(useTglEditor, A);
    tglInfo.drop(0, character(175));
    // The number alone would pass as the usage of B. It is the page that rules it out, so a check
    // has to look at both.
    tglInfo.drop(0, { name: '', page: 'CONSUMER_KEY', value: USAGE_B });
    expect(tglInfo.slots.value).toEqual([USAGE_A]);
  });
});

describe('travel of pairs', () => {
  const travel = () => useProtocolStore().deviceStorage.magneticAxisRT!;
  const withTravel = () => openPage({ routesName: ['advancedKeys', 'performance'] });

  it('loads from the first key and goes to both, each keeping its switch type', async () => {
    const keyboard = await withTravel();
    // Different values for press and release make the editor show rapid trigger as on, with
    // separate sensitivity. Equal values would not need the second switch.
    Object.assign(travel()[A]!, { axisType: 1, triggerKeyStroke: 0.8, pressRT: 0.2, releaseRT: 0.5 });
    Object.assign(travel()[D]!, { axisType: 2 });
    const { editor, triggerTripValue, fastTrigger } = edit(useSocdEditor, A, D);
    expect(fastTrigger.value).toMatchObject({ isOpenFast: true, isOpenSeparateSensitivity: true });
    triggerTripValue.value = 0.9;
    await editor.handleSave();
    expect(travel()[D]).toMatchObject({ axisType: 2, triggerKeyStroke: 0.9, pressRT: 0.2, releaseRT: 0.5 });
    // Travel is stored in hundredths of a millimetre, low byte first: 0.9 becomes 90, 0. The
    // leading 2 is D's own switch type, which must not be overwritten with A's 1.
    expect([...keyboard.memory.travel.subarray(D * 8, D * 8 + 4)]).toEqual([2, 0, 90, 0]);
  });

  it('takes rapid trigger off both keys when it is off', async () => {
    await withTravel();
    // Only D has rapid trigger. The editor loads from A, where it is off, so saving has to clear
    // D's values too or the two keys of the pair would differ.
    Object.assign(travel()[D]!, { pressRT: 0.3, releaseRT: 0.3 });
    await edit(useSocdEditor, A, D).editor.handleSave();
    expect(travel()[D]).toMatchObject({ pressRT: 0, releaseRT: 0 });
  });

  it('stays as it is where the editor doesn’t show it', async () => {
    const keyboard = await openPage({ routesName: ['advancedKeys', 'performance', 'trigger'] });
    Object.assign(travel()[A]!, { triggerKeyStroke: 0.5 });
    await edit(useRsEditor, A, D).editor.handleSave();
    expect([...keyboard.slot(A)]).toEqual([12, 0, USAGE_A, USAGE_D]);
    expect(travel()[A]!.triggerKeyStroke).toBe(0.5);
    // 0x27 is the command that writes travel. Its absence shows that nothing was sent, not just
    // that the same value was written again.
    expect(keyboard.received(0x27)).toEqual([]);
  });

  it('loads from the last key for RS', async () => {
    const keyboard = await withTravel();
    // Only D gets the depth of 2. Had the editor loaded from the first key, as SOCD does, A would
    // keep its own depth after saving.
    Object.assign(travel()[D]!, { triggerKeyStroke: 2 });
    await edit(useRsEditor, A, D).editor.handleSave();
    expect(travel()[A]!.triggerKeyStroke).toBe(2);
    expect([...keyboard.slot(A)]).toEqual([12, 0, USAGE_A, USAGE_D]);
  });
});

/** Binds a keystroke that taps the key's own character. */
function tapOnTheWay(slot: number) {
  const { editor, changeStates } = edit(useDksEditor, slot);
  changeStates(0, 0, 0);
  return editor.handleSave();
}

describe('dynamic keystrokes', () => {
  // Fills places in the record without binding a key to them, so a test decides for itself which
  // places are in use.
  const openWithSlots = async (...used: number[]) => {
    const keyboard = await openPage();
    const record = useProtocolStore().deviceStorage;
    record.magneticAxisDKS = used.map((index) => ({
      index,
      makeValue1: 16,
      makeValue2: 30,
      breakValue1: 30,
      breakValue2: 16,
      action1: USAGE_B,
      action2: 0,
      action3: 0,
      action4: 0,
      action1States: [1, 0, 0, 0],
      action2States: [],
      action3States: [],
      action4States: [],
    }));
    return {
      keyboard,
      record,
      slotOf: (index: number) => [...keyboard.memory.dks.subarray(index * 16, index * 16 + 16)],
    };
  };

  it('take the first free place, and open again as they were saved', async () => {
    const { keyboard, slotOf } = await openWithSlots(0, 1, 3);
    const { editor, dksInfo, changeStates, updateSliderValue } = edit(useDksEditor, A);
    dksInfo.drop(1, character(USAGE_Z));
    // The third row has no character, so its state doesn't count towards saving. The same call
    // again takes the state off, and the saved bytes show no trace of it.
    changeStates(2, 0, 0);
    expect(editor.canSave.value, 'No key is tapped or held yet').toBe(false);
    changeStates(2, 0, 0);
    changeStates(0, 0, 0);
    changeStates(1, 1, 2);
    // The point on the way back follows the one on the way down: 1 is stored as 10 in makeValue1
    // and in breakValue2, the first and fourth bytes.
    updateSliderValue('makeValue1', 1);
    await editor.handleSave();
    expect([...keyboard.slot(A)]).toEqual([8, 2, 0, 0]);
    // Place 2 is the first without an entry. After the four points come two bytes for each
    // character, then the states: 1 for the tap in the first row gives 0x01, and [0, 2, 2, 0] in
    // the second gives 0x20 twice.
    expect(slotOf(2)).toEqual([10, 30, 30, 10, 0, USAGE_A, 0, USAGE_Z, 0, 0, 0, 0, 0x01, 0x20, 0x20, 0]);

    const again = edit(useDksEditor, A);
    expect(again.dksInfo.slots.value).toEqual([USAGE_A, USAGE_Z, 0, 0]);
    expect(again.dksStates.value[1]).toEqual([0, 2, 2, 0]);
    expect(again.points.value.breakValue2).toBe(10);
    await again.editor.handleDelete();
    expect(slotOf(2)).toEqual(Array(16).fill(0));
  });

  it('are refused when every place is taken', async () => {
    const { keyboard } = await openWithSlots(...Array(64).keys());
    // Places that no key uses any more are taken again.
    expect(edit(useDksEditor, A).isFull.value).toBe(false);
    const others = keysOf('normal').filter(({ value }) => value !== A);
    // Now 64 other keys point at places 0 to 63, so none can be reclaimed. A is left out, as a
    // place of its own could be used again.
    others.slice(0, 64).forEach((key, value) => (key.userKey = { name: 'DKS', page: 'DKS', value }));
    const { editor, isFull } = edit(useDksEditor, A);
    expect(isFull.value).toBe(true);
    expect(editor.canSave.value).toBe(false);
    // Saving has to refuse by itself, even when it is called while canSave is false: the key keeps
    // its bytes.
    await editor.handleSave();
    expect([...keyboard.slot(A)]).toEqual([2, 0, USAGE_A, 0]);
  });

  it('never take the first place for a binding that names none', async () => {
    const { keyboard, record } = await openWithSlots(0);
    // The binding has no value. Reading that as 0 would overwrite the keystroke in place 0, so a
    // new place, 1, is taken.
    keysOf('normal').find(({ value }) => value === A)!.userKey = { name: 'DKS', page: 'DKS' };
    await tapOnTheWay(A);
    expect([...keyboard.slot(A)]).toEqual([8, 1, 0, 0]);
    expect(record.magneticAxisDKS!.find(({ index }) => index === 0)!.action1).toBe(USAGE_B);
  });
});

describe('three-depth keys', () => {
  const travelOfA = () => useProtocolStore().deviceStorage.magneticAxisRT![A]!;

  it('keep their depths in the travel, which the deleted binding puts back', async () => {
    const keyboard = await openPage({ routesName: ['advancedKeys', 'performance'] });
    const { editor, mptList, updateTrip } = edit(useMptEditor, A);
    for (const usage of [USAGE_A, USAGE_B, USAGE_Z]) mptList.pick(character(usage));
    updateTrip(0, 0.8);
    await editor.handleSave();
    expect([...keyboard.slot(A)]).toEqual([15, USAGE_A, USAGE_B, USAGE_Z]);
    // The three depths fill the fields for trigger, press and release, two bytes each with the low
    // one first: 0.8 is 80, 0, then 2 is 200, 0, and 3 is 44, 1, as 256 + 44 = 300. Deleting must
    // therefore reset all three, or the depths would act as rapid trigger.
    expect([...keyboard.memory.travel.subarray(A * 8 + 2, A * 8 + 8)]).toEqual([80, 0, 200, 0, 44, 1]);

    const again = edit(useMptEditor, A);
    expect(again.mptTrips.value).toEqual([0.8, 2, 3]);
    await again.editor.handleDelete();
    expect(travelOfA()).toMatchObject({ triggerKeyStroke: 1.2, pressRT: 0, releaseRT: 0 });
  });

  it('keep their depths, and a keystroke its place, when another binding is refused', async () => {
    quietConsole();
    const keyboard = await openPage({ routesName: ['advancedKeys', 'performance'] });
    const depths = edit(useMptEditor, A);
    depths.mptList.drop(0, character(USAGE_B));
    await depths.editor.handleSave();
    await tapOnTheWay(S);
    const stored = () => [...keyboard.memory.travel, ...keyboard.memory.dks, ...keyboard.memory.keys];
    // Taken over the whole memory, so that a depth or keystroke cleared on the way to the refused
    // toggle, and not put back, shows up.
    const before = stored();
    for (const slot of [A, S]) {
      keyboard.failSends({ command: 0x22, count: 4 });
      await edit(useTglEditor, slot).editor.handleSave();
      expect(stored()).toEqual(before);
    }
    expect(edit(useDksEditor, S).dksInfo.slots.value[0]).toBe(22);
    expect(edit(useMptEditor, A).mptTrips.value).toEqual([0.6, 2, 3]);
  });

  it('bind nothing when the travel is refused', async () => {
    quietConsole();
    const keyboard = await openPage({ routesName: ['advancedKeys', 'performance'] });
    await edit(useTglEditor, A).editor.handleSave();
    expect(emit.mock.calls).toEqual([['cancel']]);
    const { editor, mptList } = edit(useMptEditor, A);
    mptList.drop(1, character(USAGE_B));
    keyboard.failSends({ command: 0x27, count: 4 });
    await editor.handleSave();
    // The one call comes from the toggle saved before. A refused save emits nothing, so the editor
    // stays open.
    expect(emit).toHaveBeenCalledOnce();
    expect([...keyboard.slot(A)]).toEqual([10, USAGE_A, 0, 0]);
    expect(actionOf(A)?.page).toBe('TGL');
    expect(travelOfA().triggerKeyStroke).toBe(1.2);
  });
});

// With three depths and keystrokes the click replaces the character just dropped, while with two
// moments it moves on to the other place.
it.each([
  { name: 'three depths', open: () => edit(useMptEditor, A).mptList, place: 1, after: [0, USAGE_D, 0] },
  {
    name: 'a keystroke',
    open: () => edit(useDksEditor, A).dksInfo,
    place: 1,
    after: [USAGE_A, USAGE_D, 0, 0],
  },
  { name: 'two moments', open: () => edit(useEndEditor, A).endList, place: 0, after: [USAGE_B, USAGE_D] },
])('the click after a drop on a place of $name goes where it belongs', async ({ open, place, after }) => {
  await openPage();
  const { drop, pick, slots } = open();
  drop(place, character(USAGE_B));
  pick(character(USAGE_D));
  expect(slots.value).toEqual(after);
});

describe('the page', () => {
  it('lists a pair once, and greys out what can’t be picked', async () => {
    await openPage({
      advancedKeysConfig: { advancedKeysList: ['SOCD', 'MT', 'RS'] },
      triggerConfig: { disabledKeyIds: [S] },
    });
    await edit(useSocdEditor, A, D).editor.handleSave();
    const view = openView();
    // The order is that of advancedTypes, not of the configuration, so index 2 below is MT and
    // index 0 is RS.
    expect(view.advancedList.map(({ name }) => name)).toEqual(['RS', 'SOCD', 'MT']);
    expect(view.bindKeys.value.map(({ value }) => value)).toEqual([A]);

    const disabled = () =>
      view.dynamicKeyList.value
        .flat()
        .filter((key) => key.disabled)
        .map(({ value }) => value);
    expect(disabled()).toEqual([]);
    view.handleSelectAdvanced(view.advancedList[2]!);
    expect(disabled()).toEqual([A, D, 85]);
    view.handleSelectAdvanced(view.advancedList[0]!);
    // S, from disabledKeyIds, is closed to RS but was open to MT. A and D are greyed out for both
    // because they are bound.
    expect(disabled()).toEqual([A, S, D, 85]);
  });

  it('opens a pair with its keys in the order of the binding', async () => {
    await openPage();
    await edit(useSocdEditor, D, A).editor.handleSave();
    const view = openView();
    // The entry is listed under A, the earlier key, yet the binding names D first. Opening it by
    // list order would swap the two when saved.
    view.handleEditBindKey(view.bindKeys.value[0]!);
    expect(view.isContinue.value).toBe(true);
    expect(view.selection.selectedKeys.value).toEqual(positionsOf(D, A));
  });

  it('opens a binding of a key that could not be picked any more', async () => {
    await openPage({ triggerConfig: { disabledKeyIds: [S] } });
    await tapOnTheWay(S);
    const view = openView();
    view.handleEditBindKey(view.bindKeys.value[0]!);
    expect(view.selection.selectedKeys.value).toEqual(positionsOf(S));
  });

  it('closes an editor when another profile comes', async () => {
    await openPage();
    const view = openView();
    view.handleSelectAdvanced(view.advancedList[0]!);
    profileSwitchBus.emit({ type: 'start', index: 1 });
    profileSwitchBus.emit({ type: 'finish', index: 1, success: true });
    expect(view.currentSelectAdvanced.value).toBeUndefined();
    // A finish with no editor open must pass without an error.
    profileSwitchBus.emit({ type: 'finish', index: 1, success: true });
  });

  it('takes no more than 40 bindings', async () => {
    await openPage();
    // The keys are the record's own objects, so setting userKey binds them without sending
    // anything.
    for (const key of keysOf('normal').slice(0, 40)) key.userKey = { name: 'TGL', page: 'TGL', value: 4 };
    await nextTick();
    const view = openView();
    view.handleSelectAdvanced(view.advancedList[0]!);
    expect(view.currentSelectAdvanced.value).toBeUndefined();
    expect(toasts.warning).toHaveBeenCalledOnce();
  });
});
