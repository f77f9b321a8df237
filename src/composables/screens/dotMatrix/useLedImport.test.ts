/*
 * Checks that a pasted animation is either added and the dialog closed, or refused with the
 * fitting message and the dialog left open. The screen has 7 by 7 lights, so a frame takes 49
 * colours.
 */
import { expect, test, vi } from 'vitest';
import { quietConsole } from '../../../../tests/openKeyboard';
import { useLedImport } from './useLedImport';

const screen = { cols: 7, rows: 7, screenKey: 'r7c7' };
const colors = (count: number) => Array.from({ length: count }, () => '#00FFaa');
/**
 * Valid unless changed: 196 colours are four frames, just the limit given in open.
 */
const pasted = (changes: object) =>
  JSON.stringify({ name: ' Star ', speed: 200, data: colors(196), ...changes });

function open(add = vi.fn(async () => {})) {
  const toast = { error: vi.fn(), success: vi.fn() };
  vi.stubGlobal('$message', toast);
  const view = useLedImport(screen, () => ({ ledMaxFrames: 4 }), add);
  view.showImportModal.value = true;
  return { view, add, toast };
}

test('a sound animation is added, and the dialog closes', async () => {
  const { view, add, toast } = open();
  // The extra key must be dropped and the spaces around the name trimmed.
  await view.handleImportLedAnimation(pasted({ other: 1 }));
  expect(add).toHaveBeenCalledExactlyOnceWith({ name: 'Star', speed: 200, data: colors(196) });
  expect([view.showImportModal.value, toast.success.mock.calls.length]).toEqual([false, 1]);
});

// Each case breaks one rule. The short '#fff' completes a frame of 49, so only its form is wrong;
// 100 colours don't divide by 49; 245 make a fifth frame.
test.each([
  ['{', 'ai_lighting_import_failed'],
  ['[]', 'ai_lighting_import_invalid'],
  [pasted({ name: ' ' }), 'ai_lighting_import_invalid'],
  [pasted({ data: [...colors(48), '#fff'] }), 'ai_lighting_import_invalid'],
  [pasted({ data: [] }), 'ai_lighting_import_invalid'],
  [pasted({ data: colors(100) }), 'led_import_data_length_mismatch'],
  [pasted({ data: colors(49 * 5) }), 'led_text30 4'],
])('anything else is refused and stays for correction: %.40s', async (code, reason) => {
  quietConsole();
  const { view, add, toast } = open();
  await view.handleImportLedAnimation(code);
  expect(toast.error).toHaveBeenCalledExactlyOnceWith(reason);
  expect(add).not.toHaveBeenCalled();
  expect([view.showImportModal.value, view.importing.value]).toEqual([true, false]);
});
