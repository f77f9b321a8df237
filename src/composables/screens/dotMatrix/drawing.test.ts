/*
 * Checks painting and text typing on a dot matrix by calling the composables directly, without a
 * component. Each test runs them in a fresh effect scope and plays their owner: openGrid hands
 * painted frames back as props, while openEditor passes in mocks for saving and uploading. Typed
 * text and pointer releases arrive as real DOM events on document and window.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, reactive, type EffectScope } from 'vue';
import { useLedAnimationEditor } from './useLedAnimationEditor';
import { useLedMatrix } from './useLedMatrix';

const [RED, BLACK] = ['#ff0000', '#000000'];
const toast = { error: vi.fn(), warning: vi.fn(), success: vi.fn(), destroyAll: vi.fn() };
let scope: EffectScope;

beforeEach(() => {
  // The toast mocks outlive a test; without this, earlier calls would count in
  // toHaveBeenCalledOnce.
  vi.clearAllMocks();
  vi.stubGlobal('$message', toast);
  scope = effectScope();
});
afterEach(() => scope.stop());

/** A grid of 4 by 3 whose owner keeps what is painted. */
function openGrid() {
  const props = reactive({ matrix: [] as string[], cols: 4, rows: 3, selectedColor: RED });
  // Writing the frame back into the props lets the next stroke build on the last one.
  const grid = scope.run(() => useLedMatrix(props, (_event, frame) => (props.matrix = frame)))!;
  const painted = () => props.matrix.flatMap((color, place) => (color === RED ? place : []));
  return { grid, painted, props };
}

test('a quick stroke has no gaps, and ends where the pointer leaves or is released', () => {
  const { grid, painted, props } = openGrid();
  grid.continueDraw(1);
  expect(props.matrix).toEqual([]);
  grid.startDraw(0);
  grid.continueDraw(10);
  // With 4 columns, 0 is column 0 of row 0 and 10 is column 2 of row 2; the skipped 5 lies on the
  // line between them.
  expect(painted()).toEqual([0, 5, 10]);
  expect(props.matrix).toHaveLength(12);
  grid.stopDraw();
  grid.continueDraw(3);
  grid.startDraw(3);
  window.dispatchEvent(new Event('pointerup'));
  grid.continueDraw(8);
  expect(painted()).toEqual([0, 3, 5, 10]);
});

test('the arrow keys and the space bar paint as well', () => {
  const { grid, painted } = openGrid();
  const press = (key: string) => {
    grid.handleKeydown(new KeyboardEvent('keydown', { key }));
    grid.handleKeyup();
  };
  // The cursor starts at 0 and stops at the edges: left stays at 0, right gives 1, three times
  // down gives 5, 9 and 9 again. Only the spaces paint, so 5 stays unlit.
  for (const key of ['ArrowLeft', 'ArrowRight', ' ', 'ArrowDown', 'ArrowDown', 'ArrowDown', ' ']) press(key);
  expect(painted()).toEqual([1, 9]);
});

function openEditor(frames = 3, ledMaxFrames = 0) {
  const save = vi.fn(async () => {});
  const upload = vi.fn();
  const editor = scope.run(() =>
    useLedAnimationEditor(
      { ledId: 'own', name: 'Mine', speed: 90, data: Array(49 * frames).fill(RED) },
      {
        screen: { cols: 7, rows: 7, screenKey: 'r7c7' },
        deviceInfo: () => ({ ledMaxFrames }),
        save,
        load: async () => undefined,
        upload,
        close: () => {},
      },
    ),
  )!;
  // dispatchEvent returns false once a listener has prevented the default, which works only on a
  // cancelable event.
  const type = (...keys: string[]) =>
    keys.map((key) => document.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true })));
  return { editor, upload, save, type };
}

test('what is typed takes the place of the frame at which it began', () => {
  const { editor, type } = openEditor();
  editor.handleCurrentFrameChange(1);
  editor.handleToggleTextRecording();
  // Every key is taken, so that none reaches a field; only some are written.
  expect(type('a', 'Shift', 'é', 'b')).toEqual([false, false, false, false]);
  expect(editor.recordedText.value).toBe('AB');
  // AB is 11 columns wide and needs 7 + 11 = 18 frames to cross the screen. They replace one of 3
  // frames: 2 + 18 = 20, and the last frame of the text is number 19.
  expect([editor.currentFrame.value, editor.allFrame.value]).toEqual([19, 20]);
  type('Backspace');
  expect([editor.currentFrame.value, editor.allFrame.value]).toEqual([2, 3]);
  const letter = editor.frames.value[1];
  type('Backspace', 'Backspace');
  expect(editor.frames.value[1]).toBe(letter);

  editor.handleToggleTextRecording();
  expect(type('c')).toEqual([true]);
  expect(editor.frames.value.map((frame) => frame.includes(BLACK))).toEqual([false, true, false]);
});

test('a character for which the screen has no room is refused', () => {
  const { editor, type } = openEditor(3, 19);
  editor.handleToggleTextRecording();
  // A takes one frame, so the total stays 3; AB would make it 20, one above the limit of 19.
  type('a', 'b');
  expect(editor.recordedText.value).toBe('A');
  expect(editor.allFrame.value).toBe(3);
  expect(toast.error).toHaveBeenCalledOnce();
});

test('an upload sends what was saved just before, with its new name and speed', async () => {
  const { editor, upload, save } = openEditor(1);
  editor.name.value = '';
  editor.speed.value = 60;
  await editor.handleUpload();
  const saved = expect.objectContaining({ name: 'led', speed: 60 });
  expect(save).toHaveBeenCalledExactlyOnceWith(saved);
  expect(upload).toHaveBeenCalledExactlyOnceWith(saved);
  expect(save).toHaveBeenCalledBefore(upload);
});
