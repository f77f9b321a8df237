/*
 * Runs the animation list, the upload and the display on the page against a simulated keyboard and
 * a key-value store. Each test calls open, which builds the lighting page and the animation view
 * in one effect scope and waits until the lists are loaded. The mocks for dialog, message and
 * fetch are shared, and are cleared or set anew before each test.
 */
import { get, set } from 'idb-keyval';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, type EffectScope } from 'vue';
import { kavri1k } from '~sim/index';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { keyboardConfig } from '@/config/keyboards/kavri/3141-32982-KAVRI 1K';
import { plainCopy } from '@/utils/plainCopy';
import { openKeyboard, quietConsole } from '../../../../tests/openKeyboard';
import type { GifLightingItem } from './animation';
import { useLighting } from '../useLighting';
import { useGifLighting } from './useGifLighting';

/**
 * The sum of the row lengths that LIST names: 13 + 17 + 17 + 13 + 13 + 11.
 */
const KEYS = 84;
const LIST = 'gifLightingList_13_17_17_13_13_11';
const UPLOAD = 0x42;

/**
 * Nine frames, each with its first key in #102030 and the rest in red, so a frame's start can be
 * recognised in the uploaded bytes.
 */
const heart: GifLightingItem = {
  gifId: 'heart',
  name: 'Heart',
  speed: 87,
  data: Array.from({ length: 9 * KEYS }, (_, i) => (i % KEYS === 0 ? '#102030' : '#f00')),
};

const ask = vi.fn<(options: { content: string; onPositiveClick: () => void }) => void>();
const complain = vi.fn<(text: string) => void>();
/**
 * Stopping the scopes after each test ends their watchers and timers, which would otherwise run on
 * into the next one.
 */
const scopes: EffectScope[] = [];

afterEach(() => scopes.splice(0).forEach((scope) => scope.stop()));

beforeEach(async () => {
  vi.clearAllMocks();
  vi.stubGlobal('$dialog', { warning: ask });
  vi.stubGlobal('$message', { error: complain });
  // Each built-in animation that is fetched turns out to be the heart.
  vi.stubGlobal('fetch', async () => Response.json(heart));
  // The store outlasts a test, so the list of the layout is emptied.
  await set(LIST, []);
});

async function open(gifMaxFrames?: number, change = (_config: KeyboardConfig) => {}) {
  // A copy, so that a test may change the layout without touching the shared config.
  const config = plainCopy(keyboardConfig);
  change(config);
  const { keyboard, record } = await openKeyboard(kavri1k(), config);
  record.value.keyList = plainCopy(config.keyList);
  record.value.deviceInfo = { gifMaxFrames };
  const scope = effectScope();
  scopes.push(scope);
  // Outside a component, the composables need a scope that owns their watchers.
  const [page, view] = scope.run(() => {
    const lighting = useLighting();
    return [lighting, useGifLighting(lighting)] as const;
  })!;
  await vi.waitUntil(() => view.isLoaded.value);
  return { config, view, page, keyboard, uploaded: () => keyboard.firmware.uploads.get(UPLOAD) };
}

test('the chosen animation goes to the keyboard as a whole, and only its answer makes 100 %', async () => {
  const { view, uploaded } = await open(100);
  expect(view.currentGifId.value).toBe('heart');
  // Not awaited, so that the progress can be watched while the upload runs.
  view.handleApplyGifLighting();
  await vi.waitUntil(() => view.syncProgress.value === 100);
  const bytes = uploaded()!;
  // Four bytes of head, starting with the frame count 9, then three bytes a key: #102030 for the
  // first, red for the second.
  expect([...bytes.subarray(0, 10)]).toEqual([9, 0, 19, 0, 0x10, 0x20, 0x30, 255, 0, 0]);
  // The ninth frame begins after the head and eight frames of 84 keys: 4 + 8 * 84 * 3 = 2020.
  expect([...bytes.subarray(4 + 8 * KEYS * 3, 7 + 8 * KEYS * 3)]).toEqual([0x10, 0x20, 0x30]);
  await vi.waitUntil(() => !view.syncDialogVisible.value);
  expect(complain).not.toHaveBeenCalled();
});

test('a failed upload never shows 100 %', async () => {
  const { view, keyboard } = await open();
  quietConsole();
  keyboard.failSends({ command: UPLOAD, count: 100 });
  await view.handleApplyGifLighting();
  expect(view.syncDialogVisible.value).toBe(false);
  expect(view.syncProgress.value).toBeLessThan(100);
});

test('keys without a light are left out, and what the keyboard can not hold only after a question', async () => {
  // The limit of 8 is one below the heart's nine frames, and the first key of each frame loses its
  // light.
  const { view, uploaded } = await open(8, ({ keyList }) => (keyList[0]![0]!.disabledLight = true));
  view.handleApplyGifLighting();
  expect(view.syncDialogVisible.value).toBe(false);
  expect(ask.mock.lastCall![0].content).toBe('led_text30 8');
  // The upload waits for this answer; until then no progress dialog is open.
  ask.mock.lastCall![0].onPositiveClick();
  await vi.waitUntil(() => view.syncProgress.value === 100);
  // Eight frames are left, and the colours start with red, because the first key's #102030 is
  // skipped.
  expect([...uploaded()!.subarray(0, 7)]).toEqual([8, 0, 19, 0, 255, 0, 0]);
});

test('a keyboard that tells no limit gets all frames', async () => {
  // A limit of 0 means that none is known, so no question comes up.
  const { view, uploaded } = await open(0);
  view.handleApplyGifLighting();
  await vi.waitUntil(() => view.syncProgress.value === 100);
  expect(ask).not.toHaveBeenCalled();
  expect(uploaded()![0]).toBe(9);
});

test("the user's animations are kept for the layout, in their order", async () => {
  const { view } = await open();
  view.handleAddGifLighting();
  view.handleCopyGifLighting({ ...heart, text: 'gif_key_text2', cols: [1] });
  view.handleAddGifLighting();
  const [added, copied, last] = view.customGifList.value;
  expect(added).toMatchObject({ name: 'led_text55', speed: 100, data: Array(KEYS).fill('#000000') });
  // The copy has its label as its name, and neither text nor cols.
  expect(copied).toEqual({ gifId: copied!.gifId, name: 'gif_key_text2', speed: 87, data: heart.data });
  // Awaiting this at once would hang, as it ends only after the dialog is answered.
  const deleting = view.handleDeleteGifLighting(added!);
  ask.mock.lastCall![0].onPositiveClick();
  await deleting;
  expect(view.currentGifId.value).toBe('');
  // The store is written in the background, after the view has changed.
  await vi.waitUntil(async () => (await get(LIST))?.length === 2);

  // A damaged speed is mended to the default, which the added animation had anyway, so it still
  // equals last. The id without a stored item is dropped from the list.
  await set(`gifLightingItem_${last!.gifId}`, { ...last, speed: 'fast' });
  await set(LIST, [...(await get(LIST)), 'gone']);
  const again = await open();
  expect(again.view.customGifList.value).toEqual([copied, last]);
});

test('a failed save is told', async () => {
  const { view } = await open();
  quietConsole();
  // Only the next write to the store fails.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  view.handleAddGifLighting();
  await vi.waitUntil(() => complain.mock.lastCall?.[0] === 'error');
});

test('the keys on the page play the chosen animation, and get their legends back', async () => {
  const { view, page, config } = await open();
  await page.handleTabChange('gif');
  await vi.waitUntil(() => page.keyColors.value);
  const [key] = page.displayKeyList.value[0]!;
  expect(key!.name).toBe('');
  // Holds whichever frame is playing, since the first key has this colour in all nine.
  expect(page.lights.value?.get(key!.value)).toBe('#102030');
  // No chosen animation means no frame, so the key colours are cleared and the names return.
  view.currentGifId.value = '';
  await vi.waitUntil(() => page.displayKeyList.value[0]![0]!.name === config.keyList[0]![0]!.name);
});
