/*
 * Runs the preset library against the idb-keyval store, with the script sandbox replaced by a stub
 * whose answer each case sets. The first test seeds the store, waits for the load and removes
 * presets again. The second feeds in answers that must be refused and compares messages, dialog
 * and store. The library's list and selection are shared by the whole module, so state carries
 * over from one test to the next.
 */
import { get, set } from 'idb-keyval';
import { beforeEach, expect, test, vi } from 'vitest';
import { AnswerRefused } from './scriptSandbox';
import { useAiLightingPresets } from './useAiLightingPresets';

const KEY = 'ai_lighting_imported_list';
/**
 * Vitest moves vi.mock above the imports, so the stub that its factory refers to is hoisted as
 * well.
 */
const read = vi.hoisted(() => vi.fn());
vi.mock('./scriptSandbox', () => ({
  openScriptSandbox: () => ({ call: read, close() {} }),
  AnswerRefused: class extends Error {},
}));

const text = { __fn__: true, body: '() => {}' };
const entry = (id: string, more = {}) => ({
  id,
  name: id,
  initialize: text,
  render: text,
  shutdown: text,
  ...more,
});

const told = vi.fn();
beforeEach(() => {
  told.mockClear();
  vi.stubGlobal('$message', {
    success: (message: string) => told('success', message),
    error: (message: string) => told('error', message),
  });
});

const builtIn = ['rainbow-gradient-ambient', 'rainbow-fireworks', 'wave-center-heart-pulse'];
/**
 * None of these may yield a preset, yet each must survive in the store. The spread in entry()
 * comes last, so `render: undefined` overrides the text given there.
 */
const broken = [
  null,
  'text',
  entry(' '),
  entry('half', { render: undefined }),
  entry('old', { params: null }),
  entry('heavy', { render: { __fn__: true, body: ' '.repeat(300_000) } }),
  entry('stuffed', { more: Array.from({ length: 100_000 }, () => 1) }),
];
const manyParameters = entry('many', { params: Array.from({ length: 200 }, () => ({ key: 'a' })) });

test('broken entries hide no others, stay in the store, and removals touch only theirs', async () => {
  // A wrong icon doesn't cost the entry its place: the icon becomes undefined and the parameter
  // keeps its key.
  const odd = entry('odd', { icon: 7, params: [{ key: 'speed', step: 0, options: 'none' }] });
  await set(KEY, [...broken, odd, entry('second')]);
  const library = useAiLightingPresets();
  const ids = () => library.presetList.value.map(({ id }) => id);
  // The composable starts loading without handing out the promise, so the list has to be polled.
  await vi.waitFor(() => expect(ids()).toEqual([...builtIn, 'odd', 'second']));
  expect(library.presetList.value[3]).toMatchObject({ icon: undefined, params: [{ key: 'speed' }] });

  library.selectPreset('second');
  await library.deletePreset('odd');
  // Removing another preset leaves the selection alone; removing the selected one falls back to
  // the first built-in.
  expect(library.selectedPreset.value.id).toBe('second');
  await library.deletePreset('second');
  expect(library.selectedPreset.value.id).toBe(builtIn[0]);
  expect(await get(KEY)).toEqual(broken);
});

test.each([
  ['one of another form', entry('new', { shutdown: undefined }), 'ai_lighting_import_invalid'],
  ["one with the program's own id", entry('rainbow-fireworks'), 'ai_lighting_import_duplicate'],
  ['none at all', undefined, 'ai_lighting_import_invalid'],
  ['more than can be shown', manyParameters, 'light_script_too_large'],
  ['more than can be let out', new AnswerRefused(), 'light_script_too_large'],
  ['an error', new Error('Unexpected token'), 'ai_lighting_import_failed'],
])('pasted code that gives %s changes nothing', async (_what, result, answer) => {
  const before = await get(KEY);
  read.mockImplementation(async () => {
    // A row that holds an Error makes the sandbox call reject; any other value is what the code
    // evaluated to.
    if (result instanceof Error) throw result;
    return result;
  });
  const library = useAiLightingPresets();
  library.showImportModal.value = true;
  library.importCode.value = 'code';
  await library.handleImportPreset('code');
  // Comparing the whole list of calls also proves that no success was told besides the error.
  expect(told.mock.calls).toEqual([['error', answer]]);
  expect(library).toMatchObject({ showImportModal: { value: true }, importCode: { value: 'code' } });
  expect(await get(KEY)).toEqual(before);
});
