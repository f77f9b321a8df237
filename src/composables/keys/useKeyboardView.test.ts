/*
 * Drives the key grid's logic without drawing it: clicks, paint strokes and a reset from the menu.
 * The first two tests use a single row of four keys and look at the selection and the emitted
 * events. The last one opens a simulated keyboard and reads back what was written to it.
 */
import { holdDevice } from '@/store/heldDevice';
import { mount } from '@vue/test-utils';
import { expect, it, vi } from 'vitest';
import { shallowReactive } from 'vue';
import { sendReport } from '@/protocol/sendReport';
import { useProtocol } from '@/composables/useProtocol';
import { openKeyboard } from '../../../tests/openKeyboard';
import { changesWritten } from '@/store/changeQueue';
import { rowsOf, writeLayer } from './keyBindings';
import { useKeyboardView, type KeyboardProps } from './useKeyboardView';

/**
 * Shared by the tests of the file, so show clears its calls first.
 */
const emit = vi.fn();
const emitted = (event: string) =>
  emit.mock.calls.filter(([name]) => name === event).map(([, ...values]) => values);

function show(changes: Partial<KeyboardProps>) {
  emit.mockClear();
  const names = ['A', 'B', 'C', 'D'];
  const keyboardList = [
    names.map((name, value) => ({ key: name, name, value, keyCode: 4 + value, className: '' })),
  ];
  // Reactive, so that a test can change a prop after the grid has been set up, as a page would.
  const props = shallowReactive<KeyboardProps>({
    keyboardList,
    clickable: true,
    paintBrushEnabled: true,
    ...changes,
  });
  let view!: ReturnType<typeof useKeyboardView>;
  // The composable registers an unmount hook and document listeners, so it has to run in the setup
  // of a mounted component.
  mount({ setup: () => ((view = useKeyboardView(props, emit)), () => null) });
  // An event made this way has detail 0, which the grid takes for a click by the keyboard, so it
  // toggles the key without a press before it.
  const click = (col: number) => view.handleKeyClick(new MouseEvent('click'), 0, col);
  const selected = () => view.selectedKeys.value.map(({ col }) => col);
  return { props, view, click, selected };
}

// With a maximum of 1 the second click is ignored and doesn't replace the first key.
it.each([
  { changes: {}, clicks: [0, 1], selected: [1] },
  { changes: {}, clicks: [1, 1], selected: [] },
  { changes: { multiSelect: true }, clicks: [2, 0, 1, 0], selected: [2, 1] },
  { changes: { multiSelect: true, maxSelectCount: 1 }, clicks: [0, 1], selected: [0] },
  { changes: { clickable: false }, clicks: [0], selected: [] },
])('selects $selected after clicks on $clicks', ({ changes, clicks, selected }) => {
  const grid = show(changes);
  clicks.forEach(grid.click);
  expect(grid.selected()).toEqual(selected);
});

it('paints each key that a stroke enters, from its start on, and selects by a press alone', () => {
  const { view, selected } = show({ paintMode: true, multiSelect: true });
  const release = () => document.dispatchEvent(new MouseEvent('mouseup'));
  view.handleKeyMouseDown(0, 0, new MouseEvent('mousedown'));
  // Entering 1 paints the start key 0 and then 1; the repeated 1 is skipped, but the return to 1
  // after 2 paints again, since only the last key is remembered.
  for (const col of [1, 1, 2, 1]) view.handleKeyMouseEnter(0, col);
  release();
  view.handleKeyMouseEnter(0, 3);
  expect(emitted('paint-keys').map(([[key]]) => key.col)).toEqual([0, 1, 2, 1]);
  expect(selected()).toEqual([]);

  view.handleKeyMouseDown(0, 3, new MouseEvent('mousedown'));
  release();
  expect(selected()).toEqual([3]);
});

it('resets the key on the layer that was shown, also when the other one is opened right after', async () => {
  vi.stubGlobal('$message', { destroyAll() {}, success() {} });
  const { keyboard } = await openKeyboard();
  await sendReport('getKeyData');
  await sendReport('getFnKeyData');
  useProtocol();
  const position = { row: 2, col: 1 };
  const keys = (['normal', 'fn'] as const).map((layer) => rowsOf(layer)[position.row]![position.col]!);
  // Both layers get the same action, so a reset that lands on the wrong one shows.
  for (const key of keys) key.userKey = { name: 'B', page: 'KEYBOARD', value: 5 };
  await writeLayer(holdDevice(), 'normal');
  await writeLayer(holdDevice(), 'fn');

  const { props, view } = show({
    keyboardList: rowsOf('normal'),
    layer: 'normal',
    isShowContextMenu: true,
  });
  view.handleContextMenu(new MouseEvent('contextmenu', { button: 2 }), position.row, position.col);
  view.handleSelect('reset');
  props.layer = 'fn';
  // handleSelect doesn't hand back the write it starts, so the test waits for the change queue.
  await changesWritten();
  const slot = keys[0]!.value;
  expect(keyboard.slot(slot)).toEqual([0, 0, 0, 0]);
  expect(keyboard.slot(slot, 'fnKeys')).toEqual([2, 0, 5, 0]);
});
