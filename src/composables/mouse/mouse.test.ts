/*
 * Runs the mouse composables against a simulated mouse and checks both what the controls show and
 * which bytes arrive in its memory. Every test gets a newly opened mouse and its own effect scope,
 * which is stopped afterwards so that watchers don't reach into the next test. Writes are
 * asynchronous, so most checks of the memory wait with `vi.waitFor`, while shown values are
 * checked at once.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import type { SimulatedMouse } from '~sim/index';
import { basicChars, buildComboChar, mouseFireChar } from '@/protocol/mouse/characters';
import type { UserKey } from '@/records/deviceRecord';
import { quietConsole } from '../../../tests/openKeyboard';
import { openMouse } from '../../../tests/openMouse';
import { getButtonDetail, getButtonLabel } from './buttonLabels';
import { useMouseDpi } from './useMouseDpi';
import { useMouseKeys } from './useMouseKeys';
import { useMouseLighting } from './useMouseLighting';
import { useMouseParameter } from './useMouseParameter';

const message = { success: vi.fn(), warning: vi.fn(), error: vi.fn(), destroyAll: vi.fn() };
// The composables use `$message` as a global, so it has to exist before one of them warns.
vi.stubGlobal('$message', message);

let mouse: SimulatedMouse;
let scope = effectScope();
/**
 * Computed values and watchers made inside belong to the scope, and `afterEach` can stop them
 * together.
 */
const open = <T>(view: () => T) => scope.run(view)!;

beforeEach(async () => {
  scope = effectScope();
  ({ mouse } = await openMouse());
});
afterEach(() => {
  scope.stop();
  vi.useRealTimers();
  vi.clearAllMocks();
});

const parameters = (from: number, length: number) => [
  ...mouse.memory.parameters.subarray(from, from + length),
];
/**
 * The x and y steps of a level lie two bytes apart in a group of four: level 2 has them at 23 and
 * 25.
 */
const stepsOf = (level: number) => [parameters(15 + level * 4, 1)[0], parameters(17 + level * 4, 1)[0]];

describe('the sensitivity levels', () => {
  it('take whole steps of the sensor within its range, once the control rests', async () => {
    const view = open(useMouseDpi);
    view.updateDpi(0, 'xy', 1000);
    view.updateDpi(0, 'xy', 810);
    view.updateDpi(1, 'x', 1e6);
    // With steps of 50, 810 is 16.2 steps and becomes 16, which is 800; a million is cut to 26000.
    expect(view.dpiList.value.map(({ x, y }) => [x, y]).slice(0, 2)).toEqual([
      [800, 800],
      [26000, 800],
    ]);
    await vi.waitFor(() => expect(stepsOf(0)).toEqual([16, 16]));
    expect(mouse.received(0xb1)).toHaveLength(3);
    // The axes differ now, yet the switch stays off, because the view's own writes don't recompute
    // it.
    expect(view.dpiList.value[1]).toMatchObject({ x: 26000, y: 800, isIndependent: false });
  });

  it('are added in free places, deleted and set apart by axis', async () => {
    mouse.memory.parameters.fill(0, 15 + 5 * 4, 19 + 5 * 4);
    ({ mouse } = await openMouse());
    const view = open(useMouseDpi);
    const shown = () => view.dpiList.value.map(({ index }) => index);
    view.deleteDpi(1);
    // Deleting a level that isn't the current one leaves the current index at 0.
    expect([shown(), view.currentDpiIndex.value]).toEqual([[0, 2, 3, 4], 0]);
    view.addDpi();
    // The first free place is 1, so the level returns between 0 and 2 with the 800 that it still
    // had.
    expect(view.dpiList.value[1]).toMatchObject({ index: 1, x: 800 });

    view.toggleIndependent(2, true);
    view.updateDpi(2, 'y', 400);
    // 400 DPI are 8 steps of 50, while x keeps its 32.
    await vi.waitFor(() => expect(stepsOf(2)).toEqual([32, 8]));
    expect(view.dpiList.value[2]?.isIndependent).toBe(true);
    // Joining the axes again copies x over y, hence 32 for both below.
    view.toggleIndependent(2, false);
    view.updateColor(2, '#0a0b0c');
    // Colours take three bytes a level from 47 on, so level 2 starts at 53.
    await vi.waitFor(() =>
      expect([stepsOf(2), parameters(47 + 6, 3)]).toEqual([
        [32, 32],
        [10, 11, 12],
      ]),
    );

    // One level has to remain: the loop leaves 0, and the attempt to delete that one too changes
    // nothing.
    for (const index of [1, 2, 3, 4]) view.deleteDpi(index);
    expect([shown(), view.canDelete.value]).toEqual([[0], false]);
    view.deleteDpi(0);
    expect(shown()).toEqual([0]);
  });
});

it('a refused setting goes back to what the mouse holds, a later one stays', async () => {
  quietConsole();
  const { values, reportRateOptions } = open(useMouseParameter);
  expect(reportRateOptions.map(({ text, value }) => [text, value])).toEqual([
    ['8K', 6],
    ['4K', 5],
    ['2K', 4],
    ['1K', 3],
  ]);
  // Four failed sends are enough for the write to be given up, after which the shown 6 falls back
  // to the stored 3.
  mouse.failSends({ command: 0xb1, count: 4 });
  values.reportRate = 6;
  expect(values.reportRate).toBe(6);
  await vi.waitFor(() => expect(values.reportRate).toBe(3));
  expect(mouse.memory.parameters[4]).toBe(3);

  values.isWheelReverse = true;
  await vi.waitFor(() => expect(parameters(4, 2)).toEqual([3, 1]));
  const count = mouse.received(0xb1).length;
  // Setting the value that is already shown must not write. The awaited promise lets a write that
  // was started wrongly get under way before the count.
  values.isWheelReverse = true;
  await Promise.resolve();
  expect(mouse.received(0xb1)).toHaveLength(count);
});

it('the level light keeps its other fields and starts constant after it was off', async () => {
  const view = open(useMouseLighting);
  // Effect 2 is stored as mode 3, since mode 0 is taken by off.
  view.dpiLightEffect.value = 2;
  await vi.waitFor(() => expect(mouse.memory.light[0]).toBe(3));
  view.isDpiLightOn.value = false;
  // Switching off wrote 0 over the earlier mode 3, so switching on finds nothing to return to and
  // takes mode 1.
  view.isDpiLightOn.value = true;
  view.dpiLightSpeed.value = 2;
  await vi.waitFor(() => expect([...mouse.memory.light.subarray(0, 4)]).toEqual([1, 1, 2, 3]));
});

describe('the buttons', () => {
  it('do what they are given, and nothing without a selected one', async () => {
    const view = open(useMouseKeys);
    await view.assignKey(basicChars[0]!);
    expect(message.warning).toHaveBeenCalledOnce();
    view.handleSelectButton(view.buttonList.value[3]!);
    // A count of 0 is kept and means firing while held, but an interval of 0 is replaced by 2, the
    // last of the four bytes.
    await view.assignKey({ ...mouseFireChar, value: 0, param3: 0 });
    expect([...mouse.memory.buttons.subarray(12, 16)]).toEqual([1, 5, 0, 2]);
    expect(view.selectedButton.value?.userKey).toMatchObject({ page: 'MOUSE', value: 0 });
    // Choosing the selected button a second time deselects it.
    view.handleSelectButton(view.buttonList.value[3]!);
    expect(view.selectedButton.value).toBeUndefined();
  });

  // The expected label comes from `name`, as no macro in the list supplies another; mode 1 adds
  // the line with the repeats.
  const macro: UserKey = { name: 'Jump', page: 'MACRO', value: 7, param1: 7, param2: 1, param3: 3 };
  // The expected texts are catalogue keys, which is what `t` returns here.
  it.each([
    ['nothing of their own', undefined, 'mouse_text1', []],
    ['modifiers alone', buildComboChar(3), 'L-Ctrl + L-Shift', []],
    ['a macro', macro, 'Jump', ['Jump', 'macro_mask_select3', 'macro_repeat: 3']],
    [
      'rapid fire while held',
      { ...mouseFireChar, value: 0 },
      'mouse_text_fire',
      ['mouse_text_fire', 'mouse_fire_interval: 2 ms', 'mouse_fire_count: mouse_fire_hold'],
    ],
  ])('tell that they do %s', (_, userKey, label, detail) => {
    const button = { value: 1, name: '', text: 'mouse_text1' as const, className: '', userKey };
    expect(getButtonLabel(button)).toBe(label);
    expect(getButtonDetail(button)).toEqual(detail);
  });
});
