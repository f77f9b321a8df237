/*
 * Checks the page's logic against a simulated keyboard: how waiting changes combine, what a
 * refused write leaves behind, and how an unknown mode is treated. Each test opens its own page in
 * an effect scope, which is stopped afterwards so that its watchers don't outlive the test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, type EffectScope } from 'vue';
import { openKeyboard, quietConsole } from '../../../../tests/openKeyboard';
import { useDotMatrix } from './useDotMatrix';

const CONFIG = 0x2a;
const toast = { error: vi.fn(), success: vi.fn() };
let scope: EffectScope;

beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('$message', toast);
});
afterEach(() => scope.stop());

const ledData = {
  bgRGB: { r: 0, g: 0, b: 0 },
  textRGB: { r: 255, g: 0, b: 0 },
  type: 1,
  mode: 1,
  dotMatrixMode: 2,
  brightness: 3,
};

async function open(changes = {}) {
  const { keyboard, record } = await openKeyboard(undefined, {
    ledConfig: { screenKey: 'r5c63', isShowCharMode: true, isShowVoiceMode: true },
  });
  // This has to come before the page is set up, because the page reads only then whether the mode
  // is unknown.
  record.value.ledData = { ...ledData, ...changes };
  scope = effectScope();
  return { keyboard, record, page: scope.run(useDotMatrix)! };
}
const GREEN = { r: 0, g: 255, b: 0 };

test('a colour that waits is not undone by a mode that is chosen meanwhile, nor by a brightness', async () => {
  const { page, record } = await open();
  const [char, , voice] = page.modeList;
  page.handleChangeMode(char!);
  page.handleCharTextColorChange({ rgb: GREEN });
  page.handleBrightnessChange(1);
  // The mode is sent at once and takes the waiting colour and brightness along.
  page.handleChangeMode(voice!);
  await vi.waitUntil(() => record.value.ledData?.dotMatrixMode === 3);
  expect(record.value.ledData).toEqual({ ...ledData, textRGB: GREEN, brightness: 1, dotMatrixMode: 3 });
  expect(page.currentModeName.value).toBe('voiceMode');
});

test('success is told of what the device took; what it refused is shown no longer', async () => {
  quietConsole();
  const { page, keyboard } = await open();
  keyboard.failSends({ command: CONFIG, count: 9 });
  page.handleCharTextColorChange({ rgb: GREEN });
  expect(page.charTextColorHex.value).toBe('#00ff00');
  // The picked green shows while it waits; after the refusal the page falls back to the red of the
  // record.
  await vi.waitUntil(() => page.charTextColorHex.value === '#ff0000');
  expect(toast.success).not.toHaveBeenCalled();

  keyboard.heal();
  page.handleChangeVoiceMode(2);
  await vi.waitUntil(() => toast.success.mock.calls.length === 1);
  // These bytes are type 1, the chosen voice style 2, mode 3 and the unchanged brightness 3.
  expect(keyboard.memory.dotMatrix.slice(6)).toEqual(Uint8Array.of(1, 2, 3, 3));
});

test('a screen in a mode that the program does not know keeps it while the modes are looked at', async () => {
  // Mode 0 is shown as patternMode, and choosing another mode must send nothing.
  const { page, keyboard } = await open({ dotMatrixMode: 0 });
  expect(page.currentModeName.value).toBe('patternMode');
  page.handleChangeMode(page.modeList[0]!);
  expect(page.currentModeName.value).toBe('charMode');
  expect(keyboard.received(CONFIG)).toEqual([]);
});
