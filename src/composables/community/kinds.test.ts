/*
 * Checks how the kinds treat what strangers shared: `read` refuses or repairs it, `fit` cuts it
 * after a question, and `keep` stores it beside the user's own things. All tests share one small
 * keyboard with two keys and a screen of 4 by 2, so that a frame of colours is just two entries.
 * The library tests write to the store of `idb-keyval`, and the questions go to a dialog that
 * answers by itself.
 */
import { clear } from 'idb-keyval';
import { beforeEach, expect, test, vi } from 'vitest';
import { loadAnimation, loadAnimations, saveAnimation } from '@/composables/lighting/animations/library';
import type { SharedItem } from '@/services/api/community';
import { plainCopy } from '@/utils/plainCopy';
import { gif } from './gif';
import type { SharingKeyboard } from './kind';
import { tft } from './tft';

const keyboard = {
  config: {
    keyList: [[{ value: 0 }, { value: 1 }]],
    tftConfig: { width: 4, height: 2, screenKey: 'w4h2' },
  },
  info: { gifMaxFrames: 2, tftMaxFrames: 1 },
} as unknown as SharingKeyboard;
/**
 * The id and the file name stand in where the shared animation has no usable ones of its own.
 */
const item = { id: 9, file_name: 'Night' } as SharedItem;
const whole = {
  gifId: '3f1c6e2a-9d1b-4a53-8a8e-0d6b5f1c2e33',
  name: 'Wave',
  speed: 90,
  data: ['#fff', '#102030'],
};

// Without this, an animation kept by one test would be there already in the next, and `keep` would
// give false.
beforeEach(() => clear());

test('what others shared is taken whole or not at all', () => {
  expect(gif.read(whole, keyboard)).toEqual(whole);
  // For two keys these are half a frame, no frame at all, and a whole frame with a text that is no
  // colour.
  const spoiled = [{ data: ['#fff'] }, { data: [] }, { data: ['#fff', 'url(//x)'] }];
  for (const part of spoiled) expect(gif.read({ ...whole, ...part }, keyboard)).toBeUndefined();
});

// A speed that is missing or no number becomes the default of 100, and one above the range is
// brought down to 104; the rest stays as it was.
test.each([
  [{ speed: undefined }, { speed: 100 }],
  [{ speed: 'fast' }, { speed: 100 }],
  [{ speed: 200 }, { speed: 104 }],
  [{ name: undefined }, { name: '' }],
])('%o does no harm', (part, expected) =>
  expect(gif.read(plainCopy({ ...whole, ...part }), keyboard)).toEqual({ ...whole, ...expected }),
);

/** The first bytes of a PNG picture, which tell its size. */
function pictureOf(width: number, height: number) {
  // Ends right after the height: the signature fills bytes 0 to 7, the width starts at 16 and the
  // height at 20. `DataView` writes the high byte first, as PNG wants it.
  const head = new DataView(new ArrayBuffer(24));
  head.setUint32(0, 0x89504e47);
  head.setUint32(4, 0x0d0a1a0a);
  head.setUint32(16, width);
  head.setUint32(20, height);
  return `data:image/png;base64,${Buffer.from(head.buffer).toString('base64')}`;
}

test.each([
  ['of this screen', 4, 2, [pictureOf(4, 2)], true],
  ['of this screen, mounted upright', 2, 4, [pictureOf(2, 4)], true],
  ['of another screen', 8, 4, [pictureOf(8, 4)], false],
  ['that is larger than it says', 4, 2, [pictureOf(20_000, 20_000)], false],
  ['that is none', 4, 2, ['data:image/png;base64,AAAA'], false],
])('a picture %s', (_, width, height, pictures, isTaken) => {
  // The width and height of the content are what it claims; those in the picture may differ, as in
  // the row with 20,000.
  const frameData = pictures.map((dataUrl) => ({ dataUrl, delay: 10 }));
  const content = { width, height, frames: 1, frameData };
  expect(tft.read(content, keyboard)).toEqual(isTaken ? content : undefined);
});

test('what the keyboard can not hold is left out after a question', async () => {
  // One answer for each question, in the order of the calls: no and yes for the keys, then no and
  // yes for the screen.
  const answers = [false, true, false, true];
  const dialog = { destroy: () => {} };
  const warning = vi.fn(({ onPositiveClick, onNegativeClick }) => {
    void (answers.shift() ? onPositiveClick() : onNegativeClick());
    return dialog;
  });
  vi.stubGlobal('$dialog', { warning });
  const long = { ...whole, data: ['#111', '#222', '#333', '#444', '#555', '#666'] };
  // Too many frames are no reason to refuse in `read`; only `fit` looks at the limit.
  expect(gif.read(long, keyboard)).toEqual(long);
  expect(await gif.fit(long, keyboard)).toBeUndefined();
  expect(await gif.fit(long, keyboard)).toEqual({ ...long, data: long.data.slice(0, 4) });
  const frameData = [1, 2].map((delay) => ({ dataUrl: pictureOf(4, 2), delay }));
  const pictures = { width: 4, height: 2, frames: 2, frameData };
  expect(tft.read(pictures, keyboard)).toEqual(pictures);
  expect(await tft.fit(pictures, keyboard)).toBeUndefined();
  expect(await tft.fit(pictures, keyboard)).toEqual({
    ...pictures,
    frames: 1,
    frameData: frameData.slice(0, 1),
  });
  expect(warning).toHaveBeenCalledTimes(4);
  // One frame is within the limit of two. The answers are used up, so a question here would count
  // as a no and give `undefined`.
  expect(await gif.fit(whole, keyboard)).toEqual(whole);
});

test("an id that could name another library's things is replaced, always by the same", async () => {
  expect(await gif.keep({ ...whole, gifId: '../x', name: '' }, item, keyboard)).toBe(true);
  // Both ids are no UUID, so both are replaced by one made from item 9, and the second is there
  // already.
  expect(await gif.keep({ ...whole, gifId: 'a_b' }, item, keyboard)).toBe(false);
  expect(await loadAnimations(keyboard.config.keyList)).toMatchObject([
    { gifId: '00000000-0000-4000-8000-000000000009', name: 'Night' },
  ]);
});

test("a download leaves the user's own animation alone, also one of another layout", async () => {
  const own = { ...whole, name: 'Mine' };
  // Saved for a layout without keys, under the same id that the download brings.
  await saveAnimation([[]], own);
  expect(await gif.keep(whole, item, keyboard)).toBe(true);
  expect(await loadAnimation(own.gifId)).toEqual(own);
  expect(await loadAnimations(keyboard.config.keyList)).toMatchObject([{ name: 'Wave' }]);
});
