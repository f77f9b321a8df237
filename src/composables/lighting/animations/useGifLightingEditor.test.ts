/*
 * Drives the key light animation editor through the handlers it returns, and the shared frame
 * shift on a bare array. Each editor comes from open, with the same three-key layout and two-frame
 * animation, inside an effect scope that is stopped after the test. Messages and dialogs are
 * global stubs, so a test answers a question by calling a callback from the last recorded confirm
 * call. Saved data is checked in idb-keyval itself.
 */
import { get, set } from 'idb-keyval';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, type EffectScope } from 'vue';
import type { KeyRows } from '@/records/deviceRecord';
import type { GifLightingItem } from './animation';
import { shiftFrame, type Direction } from '@/composables/animations/shiftFrame';
import { loadAnimation, saveAnimation } from './library';
import { useGifLightingEditor } from './useGifLightingEditor';

const toast = { error: vi.fn(), warning: vi.fn(), success: vi.fn() };
const confirm = vi.fn<(options: { onPositiveClick: () => void; onNegativeClick: () => void }) => void>();
beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('$message', toast);
  vi.stubGlobal('$dialog', { warning: confirm });
});

// The spaces only separate the rows of 3, 4 and 2 keys. Up works by column and skips rows that are
// too short: in abc defg hi, a, d, h become d, h, a, while g is alone in its column and stays.
test.each<[Direction, string]>([
  ['left', 'bca efgd ih'],
  ['right', 'cab gdef ih'],
  ['up', 'def hicg ab'],
  ['down', 'hif abcg de'],
])('a frame moves %s around the edges', (direction, expected) => {
  expect(shiftFrame([...'abcdefghi'], [3, 4, 2], direction)).toEqual([...expected.replaceAll(' ', '')]);
});

const key = (value: number, disabledLight = false) => ({
  className: '',
  value,
  name: `${value}`,
  keyCode: 0,
  key: '',
  disabledLight,
});
/**
 * Rows of two and one make three colours per frame, in reading order; the third key has no light.
 */
const keyList: KeyRows = [[key(0), key(1)], [key(2, true)]];
const [R, G, K] = ['#ff0000', '#00ff00', '#000000'];
const animation: GifLightingItem = { gifId: 'own', name: 'Mine', speed: 90, data: [R, R, R, G, G, G] };

let scope: EffectScope;
// The shift tests run before any editor is opened, so scope can still be undefined here.
afterEach(() => scope?.stop());

function open(gifMaxFrames = 0) {
  const close = vi.fn();
  scope = effectScope();
  const editor = scope.run(() =>
    useGifLightingEditor(animation, {
      keyList,
      deviceInfo: () => ({ gifMaxFrames }),
      save: (item) => saveAnimation(keyList, item),
      load: () => loadAnimation(animation.gifId),
      upload: () => {},
      close,
    }),
  )!;
  return { editor, close };
}

test('chosen keys follow the brush in the current frame; keys without a light are never painted', async () => {
  const { editor } = open();
  editor.handleCurrentFrameChange(1);
  editor.selection.selectKeys([
    { row: 0, col: 1 },
    { row: 1, col: 0 },
  ]);
  // This paints the selection directly, so the result is there without waiting for the watcher on
  // the selection. The third key is chosen too, but keeps its green.
  editor.handleColorChange({ hexString: '#0000ff' });
  editor.handlePaintKeys([{ row: 0, col: 0 }], K);
  expect(editor.frames.value).toEqual([
    [R, R, R],
    [K, '#0000ff', G],
  ]);
  expect(editor.bgColorKeyList.value[1]![0]).toMatchObject({ disabled: true });
});

test('frames come behind the current one, as many as the keyboard holds, and one always stays', () => {
  const { editor } = open(3);
  editor.handleCopyFrame();
  expect(editor.frames.value.map(([first]) => first)).toEqual([R, R, G]);
  editor.handleAddFrame();
  expect(toast.warning).toHaveBeenCalledWith('led_text30 3');
  expect([editor.currentFrame.value, editor.allFrame.value]).toEqual([2, 3]);

  editor.handleCurrentFrameChange(1);
  // Four attempts on three frames, so the last ones meet the rule that one frame remains.
  for (let i = 0; i < 4; i++) editor.handleSubtractFrame();
  expect(editor.frames.value).toEqual([[R, R, R]]);
  expect(editor.currentFrame.value).toBe(1);
});

test('what was saved comes back with a reset', async () => {
  // The list already names the animation, so saving must not add it a second time.
  await set('gifLightingList_2_1', ['own']);
  const { editor } = open();
  editor.name.value = '';
  editor.speed.value = 60;
  // Clears only the current frame: the saved data starts with three black keys, and the green
  // frame stays.
  editor.handleClearData();
  await editor.handleSave();
  const saved = { ...animation, name: 'gif', speed: 60, data: [K, K, K, G, G, G] };
  expect(await get('gifLightingItem_own')).toEqual(saved);
  expect(await get('gifLightingList_2_1')).toEqual(['own']);

  editor.handleSubtractFrame();
  editor.handleReset();
  expect(editor.allFrame.value).toBe(1);
  // Until this answer the reset has changed nothing; loading is asynchronous, hence the wait for
  // the second frame.
  confirm.mock.lastCall![0].onPositiveClick();
  await vi.waitUntil(() => editor.allFrame.value === 2);
  expect(editor.frames.value.flat()).toEqual(saved.data);
});

test('the preview goes round until something is changed', () => {
  // Fake timers must be in place before the preview starts its own.
  vi.useFakeTimers();
  const { editor } = open();
  editor.handlePreview();
  vi.advanceTimersByTime(320);
  expect(editor.currentFrame.value).toBe(2);
  vi.advanceTimersByTime(320);
  expect(editor.currentFrame.value).toBe(1);
  editor.handleMoveLeft();
  expect(editor.isPreviewing.value).toBe(false);
  vi.useRealTimers();
});

test('changes that are not saved are left only after a question', async () => {
  const { editor, close } = open();
  editor.handleMoveLeft();
  // Not awaited yet, because the promise settles only after the question is answered below.
  const leaving = editor.handleBack();
  await vi.waitFor(() => expect(confirm).toHaveBeenCalled());
  confirm.mock.lastCall![0].onNegativeClick();
  await leaving;
  expect(close).not.toHaveBeenCalled();

  await editor.handleSave();
  // Forgets the first question, so that the check below sees only the second attempt to leave.
  confirm.mockClear();
  await editor.handleBack();
  expect(confirm).not.toHaveBeenCalled();
  expect(close).toHaveBeenCalled();
});
