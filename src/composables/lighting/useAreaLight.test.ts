/*
 * Runs useLightBox and useSideLight against a simulated keyboard and compares three things: what
 * the composable shows, what the device record holds and which bytes arrive. The values shown come
 * from the record until a change is made, which then goes out as a complete state. If the keyboard
 * stays silent, the stored values must show again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { kavri8k } from '~sim/index';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { useLightBox, useSideLight } from './useAreaLight';
import { useLighting } from './useLighting';

beforeEach(() => void vi.useFakeTimers({ shouldAdvanceTime: true }));
afterEach(() => void vi.useRealTimers());

test('a light in no mode is sent in the one that is shown', async () => {
  const { keyboard, record } = await openKeyboard(kavri8k(), { lightingConfig: {} });
  record.value.lightBoxData = { ...stored, mode: 0 };
  const light = effectScope().run(() => useLightBox(useLighting()))!;
  light.brightness.value = 3;
  await vi.waitUntil(() => record.value.lightBoxData?.brightness === 3);
  // The stored mode 0 is shown as 1, and the brightness change has to carry that 1 along. Byte 8
  // holds the mode.
  expect(keyboard.received(0x2b).map((bytes) => bytes[8])).toEqual([light.mode.value]);
});

/**
 * No two fields share a number, so a mixed-up field would show.
 */
const stored = { mode: 3, red: 0, green: 9, blue: 8, colorMode: 1, brightness: 2, speed: 4 };

test.each([
  ['light box', useLightBox, 'lightBoxData', 0x2b],
  ['side light', useSideLight, 'sideLightData', 0x2d],
] as const)(
  'the %s follows what is stored, and a chosen mode is sent',
  async (_name, use, field, command) => {
    const { keyboard, record } = await openKeyboard(kavri8k(), { lightingConfig: {} });
    record.value[field] = stored;
    const light = effectScope().run(() => use(useLighting()))!;
    expect([light.mode.value, light.speed.value]).toEqual([3, 4]);

    light.mode.value = 2;
    light.handleColorChange({ red: 255, green: 0, blue: 0 });
    await vi.waitUntil(() => record.value[field]?.mode === 2);
    const written = keyboard.received(command).map((bytes) => [...bytes].slice(8, 19));
    // Both changes arrive in one report: mode 2, red 255, and at the end brightness 2 and speed 4,
    // untouched from the stored state.
    expect(written).toEqual([[2, 255, 0, 0, 0, 0, 0, 0, 0, 2, 4]]);
    expect(record.value[field]).toMatchObject({ mode: 2, red: 255, colorMode: 0 });

    // The finished change must no longer cover the record, or this new state would stay unseen.
    record.value[field] = { ...stored, mode: 6, brightness: 1 };
    await nextTick();
    expect([light.mode.value, light.colorMode.value, light.brightness.value]).toEqual([6, 1, 1]);

    keyboard.silent = true;
    quietConsole();
    light.mode.value = 1;
    await vi.advanceTimersByTimeAsync(10_000);
    // Unanswered, the choice of mode 1 is given up and the stored 6 shows again.
    expect(light.mode.value).toBe(6);
  },
);
