/*
 * Drives the pane through its own handlers against a simulated keyboard, and judges it by the
 * reports in the keyboard's log and by what idb-keyval holds. `open` builds a keyboard and runs
 * the pane inside the shared `scope`, so a test that opens a second pane has to stop the first one
 * itself; `afterEach` stops the last. Dialogs do not answer themselves: an action that asks stays
 * pending until the test calls one of the callbacks.
 */
import { get, set } from 'idb-keyval';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, type EffectScope } from 'vue';
import { kavri8k } from '~sim/index';
import { openKeyboard, quietConsole } from '../../../../tests/openKeyboard';
import { useDotMatrix } from './useDotMatrix';
import { usePatternPane } from './usePatternPane';

const [CLEAR, UPLOAD, LIVE] = [0x36, 0x41, 0x42];
const toast = { error: vi.fn(), success: vi.fn() };
const question =
  vi.fn<(options: { content: string; onPositiveClick: () => void; onNegativeClick: () => void }) => void>();
let scope: EffectScope;

beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('$message', toast);
  vi.stubGlobal('$dialog', { warning: question });
});
afterEach(() => scope.stop());

/**
 * Counts up when no key is passed, so that such tests do not find each other's saved lists.
 * Passing the same key again stands for coming back to the same screen.
 */
let screens = 0;
async function open({ ledMaxFrames = 0, screenKey = `screen ${screens++}`, cols = 63, rows = 5 } = {}) {
  const { keyboard, record } = await openKeyboard(kavri8k(), { ledConfig: { screenKey, cols, rows } });
  record.value.deviceInfo = { ledMaxFrames };
  scope = effectScope();
  const pane = scope.run(() => usePatternPane(useDotMatrix()))!;
  // The pane loads its library unasked and hands out no promise for it, so the filled list is the
  // sign that it is ready.
  await vi.waitUntil(() => pane.customList.value.length > 0);
  return { pane, keyboard, screenKey };
}
type Pane = Awaited<ReturnType<typeof open>>['pane'];
const idsOf = (pane: Pane) => pane.customList.value.map(({ ledId }) => ledId);
/**
 * Fits the default screen of 63 by 5: three frames are 945 colours. Without a `type` it counts as
 * the user's own.
 */
const own = (frames: number, ledId = 'x') => ({
  ledId,
  name: '',
  speed: 100,
  data: Array(63 * 5 * frames).fill('#ff0000'),
});

test('new animations come first, copies last, and all are there the next time', async () => {
  const { pane, screenKey } = await open();
  const builtIn = idsOf(pane);
  expect(builtIn).toEqual(expect.arrayContaining(['r5c63Datetime', 'r5c63Tips', 'tree', 'cat']));
  pane.currentledId.value = 'tree';
  // Both at once: neither may lose the other.
  await Promise.all([pane.handleCopyLedAnimation(), pane.handleAddLedAnimation()]);
  // The new animation is at the front and the copy at the end; between them the earlier order must
  // be untouched.
  const ids = idsOf(pane);
  expect(ids.slice(1, -1)).toEqual(builtIn);
  expect(pane.customList.value.at(-1)).toMatchObject({ name: 'led_text13', speed: 96 });

  scope.stop();
  const again = await open({ screenKey });
  expect(idsOf(again.pane)).toEqual(ids);
  again.pane.currentledId.value = ids[0]!;
  const deleting = again.pane.handleDeleteLedAnimation();
  // The question is already there although nothing was awaited, because the handler runs up to its
  // dialog in one go.
  question.mock.lastCall![0].onPositiveClick();
  await deleting;
  expect(await get(`led_list_${screenKey}`)).toEqual(ids.slice(1));
  expect(await get(`led_item_${screenKey}_${ids[0]}`)).toBeUndefined();
});

test('damaged values are passed over or mended, and the library opens', async () => {
  // Of this list, 'mended' and 'whole' come through, the latter once. The record of 'torn' has no
  // colours and is dropped, while 'mended' gets an empty name, the default speed and black for its
  // missing colour.
  await set('led_list_torn', [null, 'torn', 7, 'mended', 'whole', 'whole']);
  await set('led_item_torn_torn', { name: 3 });
  await set('led_item_torn_mended', { ledId: 'mended', name: 3, type: 'x', data: [null, '#ffffff'] });
  await set('led_item_torn_whole', own(1, 'whole'));
  const { pane } = await open({ screenKey: 'torn' });
  expect(idsOf(pane).slice(0, 2)).toEqual(['mended', 'whole']);
  expect(pane.customList.value[0]).toMatchObject({ name: '', speed: 100, data: ['#000000', '#ffffff'] });

  scope.stop();
  await set('led_list_torn', { 0: 'whole' });
  const again = await open({ screenKey: 'torn' });
  await again.pane.handleAddLedAnimation();
  expect(await get('led_list_torn')).toHaveLength(idsOf(again.pane).length);
});

// With `ledMaxFrames` 0 the limit is 260, so 261 frames are cut to 260. The boot animation is
// asked about from 201 frames on, yet goes out whole once the user agrees.
test.each([
  {
    frames: 261,
    ledMaxFrames: 0,
    ledId: 'x',
    asked: 'led_text31',
    sent: 260,
  },
  { frames: 3, ledMaxFrames: 2, ledId: 'x', asked: 'led_text30 2', sent: 2 },
  {
    frames: 201,
    ledMaxFrames: 0,
    ledId: 'startup',
    asked: 'led_text29',
    sent: 201,
  },
])(
  '$frames frames of $ledId are sent only after a question',
  async ({ frames, ledMaxFrames, ledId, asked, sent }) => {
    const { pane, keyboard } = await open({ ledMaxFrames });
    const refused = pane.handleApply(own(frames, ledId));
    expect(question.mock.lastCall![0].content).toBe(asked);
    question.mock.lastCall![0].onNegativeClick();
    await refused;
    // A refusal must come before clearing, or the screen would go dark for nothing.
    expect(keyboard.received(CLEAR)).toEqual([]);

    const applied = pane.handleApply(own(frames, ledId));
    question.mock.lastCall![0].onPositiveClick();
    await applied;
    // The upload begins with the frame count, low byte first: 260 becomes 4 and 1, since
    // `Uint8Array.of` keeps the low eight bits of each value.
    expect(keyboard.firmware.uploads.get(UPLOAD)!.slice(0, 4)).toEqual(Uint8Array.of(sent, sent >> 8, 6, 0));
  },
);

test('a widget is streamed until something else is shown', async () => {
  const { pane, keyboard } = await open();
  const widget = pane.customList.value.find(({ ledId }) => ledId === 'r5c63Tips')!;
  await pane.handleApply(widget);
  expect(pane.liveLedId.value).toBe('r5c63Tips');
  await vi.waitUntil(() => keyboard.received(LIVE).length > 60);
  await pane.handleApply(own(1));
  expect(pane.liveLedId.value).toBe('');
  // Compares the places of the last live report and the last upload report in the log: a late
  // frame after the upload would turn the order round.
  const [lastLive, upload] = [LIVE, UPLOAD].map((command) =>
    keyboard.log.findLastIndex((each) => each.command === command),
  );
  expect(lastLive).toBeLessThan(upload!);
});

test('a widget does not start once the page is left', async () => {
  const { pane, keyboard } = await open();
  const applied = pane.handleApply(pane.customList.value.find(({ ledId }) => ledId === 'r5c63Tips')!);
  // Leaves while the apply is still under way; `start` then finds the page closed and sends no
  // frame.
  scope.stop();
  await applied;
  expect(keyboard.received(LIVE)).toEqual([]);
});

test('a screen that refuses to be cleared takes the animation all the same', async () => {
  quietConsole();
  const { pane, keyboard } = await open();
  keyboard.failSends({ command: CLEAR, count: 100 });
  await pane.handleApply(own(1));
  expect(keyboard.firmware.uploads.get(UPLOAD)).toBeDefined();
});

test('without its bulk interface a keyboard gets no animation, and no progress stays behind', async () => {
  const { error } = quietConsole();
  const { pane, keyboard } = await open();
  keyboard.bulk.opened = false;
  keyboard.interfaces.splice(2, 1);
  await pane.handleApply(own(1));
  expect([...keyboard.received(CLEAR), ...keyboard.received(UPLOAD)]).toEqual([]);
  expect([pane.syncDialogVisible.value, pane.syncProgress.value]).toEqual([false, 0]);
  expect(error).not.toHaveBeenCalled();
});
