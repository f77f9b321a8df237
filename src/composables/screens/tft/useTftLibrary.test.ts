/*
 * Checks how a screen's library takes over animations from the old single value, and how adding,
 * changing and deleting reach the store. Each test begins with an emptied store that has two
 * animations, a and b, under the old key, so the first opening has something to take over. Results
 * are read through a library opened afresh, not from the state of the composable being tested.
 */
import { clear, get, set } from 'idb-keyval';
import { beforeEach, expect, test, vi } from 'vitest';
import { quietConsole } from '../../../../tests/openKeyboard';
import * as library from './library';
import { useTftLibrary } from './useTftLibrary';

const screen = { width: 2, height: 1, screenKey: 'w2h1' };
/**
 * The reader only checks the form of the address, so a few letters can stand where a PNG's data
 * would be.
 */
const frame = (picture: string) => ({ dataUrl: `data:image/png;base64,${picture}`, delay: 10 });
const animation = (picture: string) => ({ width: 2, height: 1, frames: 1, frameData: [frame(picture)] });
/** As the program once kept them: all in one value. */
const oldKey = 'gif_files_w2h1';

async function keptPictures() {
  const kept = await (await library.openTftLibrary(screen)).load();
  return kept.map(({ frameData }) => frameData[0]!.dataUrl.slice('data:image/png;base64,'.length));
}

beforeEach(async () => {
  await clear();
  vi.stubGlobal('$message', { error: vi.fn(), success: vi.fn() });
  await set(oldKey, [animation('a'), animation('b')]);
});

test('a library of one value is taken over once, and what can not be read stays where it was', async () => {
  await set(oldKey, [animation('a'), { damaged: true }, animation('b')]);
  expect(await keptPictures()).toEqual(['a', 'b']);
  // The second opening finds only the damaged entry under the old key, and adds nothing again.
  expect(await keptPictures()).toEqual(['a', 'b']);
  expect(await get(oldKey)).toEqual([{ damaged: true }]);
});

test('nothing is lost or doubled when taking over is cut off', async () => {
  // The real method is kept, as the replacement below has to call it.
  const { put } = IDBObjectStore.prototype;
  // Cuts the work off at each of its first four writes in turn; every time, opening has to fail.
  for (const lastPut of [1, 2, 3, 4]) {
    let puts = 0;
    const cut = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
      this: IDBObjectStore,
      ...args
    ) {
      const request = put.apply(this, args);
      // The write was already requested, so aborting has to undo it along with those before it.
      if (++puts === lastPut) this.transaction.abort();
      return request;
    });
    await expect(library.openTftLibrary(screen)).rejects.toThrow();
    cut.mockRestore();
    expect(await get(oldKey)).toHaveLength(2);
  }
  // After four failed tries, one whole run gives each animation exactly once.
  expect(await keptPictures()).toEqual(['a', 'b']);
});

test('a picture that is imported while the library is still read joins it', async () => {
  const { add } = useTftLibrary(screen);
  expect(await add([frame('new')])).toBe(true);
  expect(await keptPictures()).toEqual(['a', 'b', 'new']);
});

test('a change is kept, and a deleted animation is gone', async () => {
  // Agrees at once, in place of the user.
  vi.stubGlobal('$dialog', {
    warning: ({ onPositiveClick }: { onPositiveClick: () => void }) => onPositiveClick(),
  });
  const { add, changeFrames, currentImage, selectGif, deleteGif } = useTftLibrary(screen);
  await add([frame('c')]);
  await changeFrames(currentImage.value!, () => [frame('d')]);
  expect(await keptPictures()).toEqual(['a', 'b', 'd']);
  // The first one is a, which is why b and d remain.
  selectGif(0);
  await deleteGif();
  expect(await keptPictures()).toEqual(['b', 'd']);
});

test('a library that could not be read is not written over', async () => {
  quietConsole();
  const reading = vi.spyOn(library, 'openTftLibrary').mockRejectedValue(new Error('busy'));
  const { add } = useTftLibrary(screen);
  expect(await add([frame('new')])).toBe(false);
  // `keptPictures` opens the library itself, so the real function has to be back first.
  reading.mockRestore();
  expect(await keptPictures()).toEqual(['a', 'b']);
});
