/*
 * Runs useMacro inside a mounted component against a simulated keyboard or mouse, then checks what
 * the view shows, what reached the device's memory and what the record keeps. A test opens a
 * device, mounts the view with `show`, fills a macro by pushing steps or by sending key events to
 * the window, and then saves, binds, renames or deletes it. The macro list and the `$message` stub
 * are shared by the tests, so both are reset before each one. The later tests change the device's
 * profile, lose the device or let its writes fail in the middle of such an action.
 */
import { mount } from '@vue/test-utils';
import { beforeEach, expect, test, vi } from 'vitest';
import { useProtocol } from '@/composables/useProtocol';
import { sendStep } from '@/protocol/sendReport';
import { analog } from '~sim/index';
import { reportLoss } from '@/devices/inUse';
import { shell } from '@/devices/shell';
import { handleMouseNotify } from '@/devices/mouseNotices';
import { DEVICE_NOTIFY_TYPE } from '@/protocol/mouse/commands';
import { toMacroData, type MacroStep } from './deviceMacros';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { recordRenewals } from '@/store/protocolStore';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { openMouse } from '../../../tests/openMouse';
import { readMacroFile } from './macroFile';
import { useMacro, type MacroView } from './useMacro';

const SET_MACRO = 0x25;
const message = { destroyAll: vi.fn(), success: vi.fn(), warning: vi.fn(), error: vi.fn() };

beforeEach(() => {
  vi.stubGlobal('$message', message);
  for (const toast of Object.values(message)) toast.mockClear();
  // The list belongs to useProtocol and outlives a view. Left filled, it would shift the ids and
  // the `M1` names that the next test expects.
  useProtocol().macroList.value = [];
});

/**
 * useMacro needs a component's setup around it: its watchers, window listeners and dispose hook
 * are tied to that scope. Unmounting `view` is therefore how a test leaves the macro page.
 */
function show() {
  let macro!: MacroView;
  const view = mount({ setup: () => ((macro = useMacro()), () => null) });
  return { macro, view };
}

async function openMacros() {
  const opened = await openKeyboard();
  const { record, config } = opened;
  record.value.keyList = config.keyList;
  // The budget tests count on this size: one macro of 127 steps fills the 512 bytes exactly, and a
  // 128th step is too much.
  record.value.deviceInfo = { macroSpaceSize: 512 };
  return { ...opened, ...show() };
}

const step = (value: number, isPress: boolean): MacroStep => ({
  name: 'X',
  text: '',
  value,
  isPress,
  delay: 5,
  actionType: 3,
});
const toActions = (list: MacroStep[]) => toMacroData([{ id: 0, name: '', actions: list }])[0]!.actions;
/**
 * Presses and releases take turns, starting with a press, so an odd count such as 123 or 127 ends
 * with a press that has no release.
 */
const steps = (count: number) => Array.from({ length: count }, (_, index) => step(27, index % 2 === 0));

/** Types keys such as `+A` and `-A`, each some milliseconds after the one before. */
function type(...keys: [string, number?][]) {
  // Starts from the same clock as the recorder, which notes performance.now() when recording
  // begins. The waits add up from there without any real time passing.
  let time = performance.now();
  for (const [key, wait = 0] of keys) {
    time += wait;
    const event = new KeyboardEvent(key.startsWith('+') ? 'keydown' : 'keyup', {
      code: `Key${key[1]}`,
      cancelable: true,
    });
    // An event's own timeStamp is read-only and set at creation. An own property hides it, so the
    // recorder measures the waits given here.
    Object.defineProperty(event, 'timeStamp', { value: time });
    window.dispatchEvent(event);
  }
}

const shown = ({ actionList }: MacroView) =>
  actionList.value.map(({ name, isPress, delay }) => `${isPress ? '+' : '-'}${name} ${delay}`);

test('a recorded step waits until the next event, also when keys overlap', async () => {
  const { macro } = await openMacros();
  macro.createMacro();
  macro.toggleRecording();
  // The release of Z has no press in this recording and is dropped. The second press of A counts
  // as a repeat and does not restart the clock, so A waits 20 + 60 = 80. The 70000 after C is cut
  // to 60000, and the 1 after B's release is raised to 5.
  type(['-Z'], ['+A'], ['+A', 20], ['+B', 60], ['-A', 40], ['+C', 120], ['-B', 70000], ['-C', 1]);
  // Stopping sets the delay of the last step to 0, as nothing follows it. D comes after that and
  // must leave no step.
  macro.toggleRecording();
  type(['+D']);
  expect(shown(macro)).toEqual(['+A 80', '+B 40', '-A 120', '+C 60000', '-B 5', '-C 0']);
});

test.each([
  { position: 'below', selected: 0 },
  { position: 'above', selected: 1 },
] as const)(
  'steps are recorded $position the selected one, which stays so',
  async ({ position, selected }) => {
    const { macro } = await openMacros();
    macro.createMacro();
    // Below step 0 and above step 1 are the same gap, so both cases expect the same list. Only the
    // selected index differs: two steps inserted above it move 1 to 3, while 0 stays.
    macro.actionList.value.push(step(27, true), step(27, false));
    macro.selectAction(selected);
    macro.insertPosition.value = position;
    // With fixed intervals, each new step gets the default of 10 and its neighbours keep their 5.
    // The recorded steps don't end the macro, so stopping doesn't set the last delay to 0 either.
    macro.intervalType.value = 'default';
    macro.toggleRecording();
    type(['+A'], ['-A']);
    macro.toggleRecording();
    expect(shown(macro)).toEqual(['+X 5', '+A 10', '-A 10', '-X 5']);
    expect(macro.selectedActionIndex.value).toBe(position === 'above' ? 3 : 0);
  },
);

test.each([
  ['the recording ends', (macro: MacroView) => macro.toggleRecording()],
  ['the window loses the keyboard', () => window.dispatchEvent(new Event('blur'))],
  ['the view is left', (_: MacroView, leave: () => void) => leave()],
])('a held key is released when %s', async (_, end) => {
  const { macro, view } = await openMacros();
  macro.createMacro();
  macro.toggleRecording();
  type(['+A'], ['+B', 30]);
  end(macro, () => view.unmount());
  // Read from the shared list, since in the last case the view is already gone. Releases follow
  // the order in which the keys were pressed: A, then B.
  expect(useProtocol().macroList.value[0]?.actions.map(({ name, isPress }) => [name, isPress])).toEqual([
    ['A', true],
    ['B', true],
    ['A', false],
    ['B', false],
  ]);
});

test('a full memory takes no press whose release would not fit, and every release', async () => {
  const { macro } = await openMacros();
  macro.createMacro();
  // Leaves room for four more steps. A needs two, for its press and release. B then needs three of
  // the remaining three: its press and the releases of both keys. C would need four where two are
  // left, so it is refused.
  macro.actionList.value.push(...steps(123));
  macro.toggleRecording();
  type(['+A'], ['+B'], ['+C'], ['-A'], ['-B']);
  expect(message.warning).toHaveBeenCalledExactlyOnceWith('macro_memory');
  // Releases are placed without asking the budget, hence the single warning. Recording is still
  // on, so the last step keeps the minimum delay of 5 instead of 0.
  expect(shown(macro).slice(123)).toEqual(['+A 5', '+B 5', '-A 5', '-B 5']);
  expect(macro.usedMacroSpace.value).toBe(512);
});

test('a key that no step can hold is refused while recording', async () => {
  const { macro } = await openMacros();
  macro.createMacro();
  macro.toggleRecording();
  // Sent by hand because `type` can only build codes of the form `Key` plus one letter.
  window.dispatchEvent(new KeyboardEvent('keydown', { code: 'LaunchApplication2' }));
  expect(macro.actionList.value).toEqual([]);
  expect(message.warning).toHaveBeenCalledOnce();
});

test('only macros with steps can be bound', async () => {
  const { macro } = await openMacros();
  macro.createMacro();
  macro.createMacro();
  // createMacro selects what it adds, so the steps go to the second macro and the first one stays
  // empty.
  macro.actionList.value.push(...steps(2));
  await macro.saveMacro();
  expect(macro.savedMacroList.value).toEqual([macro.selectedMacro.value]);
});

test('macros that do not fit are not sent, but a new name is kept', async () => {
  const { macro, keyboard, record } = await openMacros();
  macro.createMacro();
  macro.actionList.value.push(...steps(127));
  await macro.saveMacro();
  expect(keyboard.received(SET_MACRO).length).toBeGreaterThan(0);
  expect(record.value.macroDataList?.[0]?.actions).toHaveLength(127);

  const sent = keyboard.received(SET_MACRO).length;
  // The 128th step breaks the budget, so the rename and the save each warn once and send nothing.
  // The rename still writes the trimmed name into the record, whose macro keeps the 127 steps of
  // the last good save.
  macro.actionList.value.push(step(27, false));
  macro.renameMacro();
  macro.editingMacroName.value = ' Combo ';
  await macro.handleBlurRename();
  await macro.saveMacro();
  expect(message.warning).toHaveBeenCalledTimes(2);
  expect(keyboard.received(SET_MACRO)).toHaveLength(sent);
  expect(record.value.macroDataList?.[0]).toMatchObject({ name: 'Combo', actions: { length: 127 } });
});

test('macros that the device refused are kept on the computer, but do not count as saved', async () => {
  const { macro, keyboard, record } = await openMacros();
  macro.createMacro();
  macro.actionList.value.push(...steps(2));
  await macro.saveMacro();
  quietConsole();
  keyboard.failSends({ command: SET_MACRO, count: 100 });
  macro.createMacro();
  macro.actionList.value.push(...steps(2));
  macro.renameMacro();
  macro.editingMacroName.value = 'Dash';
  // The rename sends the whole list, and that write fails. A rename asks for the macros to be
  // kept, so the record takes both, while the list of what the device holds stays at M1.
  await macro.handleBlurRename();
  expect(record.value.macroDataList).toMatchObject([{}, { name: 'Dash', actions: { length: 2 } }]);
  expect(macro.savedMacroList.value.map(({ name }) => name)).toEqual(['M1']);
  // As after a profile switch that failed too: the record is put back, with them.
  recordRenewals.value++;
  expect(macro.savedMacroList.value.map(({ name }) => name)).toEqual(['M1']);
  expect(macro.hasUnsavedMacros.value).toBe(true);
  macro.selectMacro(macro.macroList.value[1]);
  // Deleting Dash makes the list equal to what the device still holds, although this write fails
  // too. Deleting M1 then makes them differ again, until an empty list can be written after
  // `heal`.
  await macro.deleteMacro(macro.selectedMacro.value!);
  expect(macro.hasUnsavedMacros.value).toBe(false);
  await macro.deleteMacro(macro.selectedMacro.value!);
  expect(macro.hasUnsavedMacros.value, 'the keyboard still has the other one').toBe(true);

  keyboard.heal();
  await macro.saveMacro();
  expect(macro.hasUnsavedMacros.value).toBe(false);
});

test('macros that are being changed join those of a profile that the mouse itself goes to', async () => {
  await openMouse();
  const { macro } = show();
  const followTo = async (...names: string[]) => {
    profileSwitchBus.emit({ type: 'start', index: 1, isUnasked: true });
    // The key code comes from the length of the name, so a name gives the same step in each
    // profile, which is what makes `both` the same macro in two of them.
    const actionsOf = ({ length }: string) => [
      { isPress: true, actionType: 3, keyCode: 4 + length, delay: 5 },
    ];
    const macros = names.map((name, macroId) => ({ macroId, name, actions: actionsOf(name) }));
    await sendStep('setMacroData', 'mouse', macros);
    // Two renewals within one change must still bring a changed macro over only once.
    recordRenewals.value++;
    recordRenewals.value++;
    profileSwitchBus.emit({ type: 'finish', index: 1, success: true });
  };
  const shownNames = () => macro.macroList.value.map(({ id, name }) => `${id} ${name}`);
  await followTo('own', 'both');
  macro.selectMacro(macro.macroList.value[0]);
  macro.actionList.value.push(...steps(2));
  await followTo('others', 'both');
  // Both profiles number their macros from 0. The changed `own` had id 0, which `others` now
  // holds, so it moves to the first free id, 2.
  expect(shownNames(), 'it takes the place of none').toEqual(['0 others', '1 both', '2 own']);
  expect(macro.selectedMacro.value).toMatchObject({ name: 'own', actions: { length: 3 } });
  expect(macro.hasUnsavedMacros.value).toBe(true);

  // The same macro in both profiles is one.
  macro.selectMacro(macro.macroList.value[1]);
  macro.actionList.value.push(...steps(1));
  await followTo('others', 'both', 'more');
  // The new profile's `more` needs id 2, so `own`, still unsaved, moves on to 3. `both` keeps id 1
  // and its added step, and does not appear twice.
  expect(shownNames()).toEqual(['0 others', '1 both', '2 more', '3 own']);
  expect(macro.selectedMacro.value).toMatchObject({ name: 'both', actions: { length: 2 } });
});

test.each([
  ['saved', (macro: MacroView) => macro.saveMacro(), [2, 3]],
  ['deleted', (macro: MacroView) => macro.deleteMacro(macro.selectedMacro.value!), [2]],
  ['renamed', (macro: MacroView) => macro.handleBlurRename(), [2]],
])(
  'what is %s while the mouse changes its profile leaves the macros of both whole',
  async (_, act, lengths) => {
    const { mouse } = await openMouse();
    const { macro } = show();
    // Puts the simulated mouse into a profile and reads the device info, so that the program
    // follows, before it reads the macros. The result is the number of steps in each macro.
    const macrosIn = async (profile: number) => {
      mouse.firmware.currentProfile = profile;
      await sendStep('getDeviceInfo', 'mouse');
      const macros = (await sendStep('getMacroData', 'mouse')) ?? [];
      return macros.map(({ actions }) => actions.length);
    };
    const write = (length: number) =>
      sendStep('setMacroData', 'mouse', [{ macroId: 0, actions: toActions(steps(length)) }]);
    await macrosIn(1);
    await write(2);
    await macrosIn(0);
    await write(4);
    recordRenewals.value++;
    // Only the save case has an unsaved macro to carry over: its 3 steps must join the 2 of
    // profile 1. The other cases act on macro 0, a number that profile 1 uses for a different
    // macro.
    if (lengths.length > 1) {
      macro.createMacro();
      macro.actionList.value.push(...steps(3));
    }
    macro.renameMacro();
    macro.editingMacroName.value = 'Dash';

    mouse.latency = 5;
    mouse.firmware.currentProfile = 1;
    // Not awaited, and the latency keeps the change running, so the action below starts in the
    // middle of it. Delete and rename must find their macro gone and leave the new profile's macro
    // 0 alone.
    handleMouseNotify({ type: DEVICE_NOTIFY_TYPE.PROFILE, currentProfile: 1, raw: new Uint8Array() });
    await act(macro);
    expect(profileSwitchBus.isSwitching.value).toBe(false);
    expect(macro.macroList.value.map(({ name }) => name)).not.toContain('Dash');
    expect(await macrosIn(0)).toEqual([4]);
    expect(await macrosIn(1)).toEqual(lengths);
  },
);

test('macros that are saved late go to the profile that they belong to', async () => {
  const { keyboard, device, record } = await openKeyboard(analog());
  record.value.deviceInfo = { macroSpaceSize: 512, maxProfile: 4, currentProfile: 1 };
  const { macro } = show();
  macro.createMacro();
  macro.actionList.value.push(...steps(2));
  vi.spyOn(shell, 'deviceLost').mockReturnValue();
  reportLoss(device);
  // The keyboard comes back in profile 2 while the macros belong to profile 1. The save has to
  // switch it back before it writes.
  keyboard.firmware.currentProfile = 2;
  // `slice` copies the bytes, so a stray write into profile 2 would show in the comparison below.
  const others = keyboard.memory.macros.slice();
  await macro.saveMacro();
  expect(message.success).toHaveBeenCalledOnce();
  expect(keyboard.firmware.currentProfile).toBe(1);
  expect(keyboard.memory.macros.subarray(400, 402)).toEqual(Uint8Array.of(4, 0));
  expect(keyboard.firmware.profile(2).macros).toEqual(others);
});

test('a macro that a key plays takes its new name there, and cannot be deleted', async () => {
  const { macro, record } = await openMacros();
  macro.createMacro();
  macro.actionList.value.push(...steps(2));
  await macro.saveMacro();
  macro.handleAddMacro({ row: 2, col: 1 });
  // Nothing is chosen yet, so this only warns. The key position is kept, and the second call needs
  // just the macro.
  await macro.handleBindMacro();
  expect(message.warning).toHaveBeenLastCalledWith('macro_msg_select');
  macro.bindMacro.value = macro.savedMacroList.value[0];
  await macro.handleBindMacro();

  macro.renameMacro();
  macro.editingMacroName.value = 'Dash';
  await macro.handleBlurRename();
  expect(record.value.keyList[2]?.[1]?.userKey).toMatchObject({ page: 'MACRO', value: 0, name: 'Dash' });
  await macro.deleteMacro(macro.selectedMacro.value!);
  expect(message.warning).toHaveBeenLastCalledWith('macro_msg_del');
  expect(macro.macroList.value).toHaveLength(1);

  // Nor does it go by the way, when it is cleared and another one is saved.
  macro.clearActions();
  macro.createMacro();
  macro.actionList.value.push(...steps(2));
  await macro.saveMacro();
  expect(message.warning).toHaveBeenLastCalledWith('Dash: macro_msg_del');
  expect(record.value.macroDataList).toMatchObject([{ name: 'Dash', actions: { length: 2 } }]);

  // A device keeps no macro without steps, so after the next read this one is gone. The key must not play another.
  macro.macroList.value = [];
  // Id 0 is free in the list but still bound to the key, so the new macro gets 1.
  macro.createMacro();
  expect(macro.selectedMacro.value?.id).toBe(1);
});

test('a mouse button plays a macro of the mouse', async () => {
  const { mouse } = await openMouse();
  const { macro } = show();
  macro.createMacro();
  macro.selectedMouseButton.value = 1;
  macro.recordType.value = 'mouse';
  macro.insertAction();
  await macro.saveMacro();
  // Buttons count from 1 and take four bytes each, so button 4 starts at byte (4 - 1) * 4 = 12.
  macro.handleAddMouseMacro(4, macro.savedMacroList.value[0]);
  await macro.handleBindMacro();
  expect(message.error).not.toHaveBeenCalled();
  expect(macro.macroModalVisible.value).toBe(false);
  expect([...mouse.memory.buttons.subarray(12, 16)], 'the fourth button plays macro 0').toEqual([6, 0, 0, 0]);
  await macro.deleteMacro(macro.selectedMacro.value!);
  expect(message.warning).toHaveBeenLastCalledWith('macro_msg_del');
});

const file = { timestamp: 1, id: 900, name: 'Jump' };
// Delays of 0 and 1e6 are accepted, but a negative one is refused. Key values end at 255, so 256
// fails. A name of six million characters is accepted too, but must come out shorter than 200.
test.each([
  ['a macro', { ...file, actions: [step(4, true)] }, true],
  ['a macro without steps', file, true],
  [
    'no delay and a very long one',
    { ...file, actions: [0, 1e6].map((delay) => ({ ...step(4, true), delay })) },
    true,
  ],
  ['a name without an end', { ...file, name: 'x'.repeat(6_000_000) }, true],
  ['a list', [], false],
  ['no name', { ...file, name: '' }, false],
  ['steps that are no list', { ...file, actions: {} }, false],
  ['a key beyond a byte', { ...file, actions: [step(256, true)] }, false],
  ['a negative delay', { ...file, actions: [{ ...step(4, true), delay: -1 }] }, false],
  ['a press in words', { ...file, actions: [{ ...step(4, true), isPress: 'yes' }] }, false],
])('a file with %s: accepted or not', (_, content, isAccepted) => {
  const read = () => readMacroFile(content);
  if (isAccepted) expect(read().name.length).toBeLessThan(200);
  else expect(read).toThrow();
});
