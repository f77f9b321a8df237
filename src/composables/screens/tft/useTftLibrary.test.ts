import { get, set } from 'idb-keyval';
import { beforeEach, expect, test, vi } from 'vitest';
import { quietConsole } from '../../../../tests/openKeyboard';
import * as library from './library';
import { useTftLibrary } from './useTftLibrary';

const screen = { width: 2, height: 1, screenKey: 'w2h1' };
const frame = (picture: string) => ({ dataUrl: `data:image/png;base64,${picture}`, delay: 10 });
const stored = [{ width: 2, height: 1, frames: 1, frameData: [frame('old')] }];

beforeEach(async () => {
  vi.stubGlobal('$message', { error: vi.fn(), success: vi.fn() });
  await set('gif_files_w2h1', stored);
});

test('a picture that is imported while the library is still read joins it', async () => {
  const { add } = useTftLibrary(screen);
  expect(await add([frame('new')])).toBe(true);
  expect(await get('gif_files_w2h1')).toMatchObject([...stored, { frameData: [frame('new')] }]);
});

test('a library that could not be read is not written over', async () => {
  quietConsole();
  const reading = vi.spyOn(library, 'loadTftLibrary').mockRejectedValue(new Error('busy'));
  const { add } = useTftLibrary(screen);
  expect(await add([frame('new')])).toBe(false);
  expect(await get('gif_files_w2h1')).toEqual(stored);
  reading.mockRestore();
});
