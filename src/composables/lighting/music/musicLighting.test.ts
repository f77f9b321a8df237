/*
 * Runs useMusicV1 and useMusicV2 against a test keyboard and a mocked companion service, and
 * checks what is sent to either, what the page shows and what is stored. open builds the keyboard,
 * then the lighting page and the music composable inside one effect scope that ends with the test.
 * The tests change modes, levels or profiles from outside, and waitFor leaves the timers room to
 * bring the result about.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import type { MusicConfig } from '@/config/deviceConfig';
import {
  closeMusicEffect,
  getAudioAmplitude,
  getMusicEffect,
  setMusicEffect,
  uploadKeyboardLayout,
} from '@/services/companion';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { openKeyboard, quietConsole } from '../../../../tests/openKeyboard';
import { useLighting, type LightingPage } from '../useLighting';
import { useMusicV1 } from './useMusicV1';
import { useMusicV2 } from './useMusicV2';

// Vitest hoists this above the imports, so the composables get the mocked service too.
vi.mock('@/services/companion');

const FRAME = 0x32;
const colors = { keys: [{ keyIndex: 33, keyCode: 20, row: 2, col: 1, color: '#0a0b0c' }] };

// The answers are set afresh each time, so a test that makes the service fail doesn't spoil the
// next one.
beforeEach(() => {
  // Fake time also moves on with the real clock, so timers keep firing while a test can still jump
  // ahead.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  vi.mocked(uploadKeyboardLayout).mockResolvedValue({});
  vi.mocked(setMusicEffect).mockResolvedValue({});
  vi.mocked(closeMusicEffect).mockResolvedValue({});
  vi.mocked(getMusicEffect).mockResolvedValue(colors);
  vi.mocked(getAudioAmplitude).mockResolvedValue({ amplitude: 900, low: 0, mid: 0, high: 0 });
});
afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
});

async function open<T>(use: (page: LightingPage) => T, musicConfig: Partial<MusicConfig> = {}) {
  const { keyboard, config, ...rest } = await openKeyboard(undefined, {
    musicConfig: { version: 2, ...musicConfig },
  });
  // Outside a component nothing else would stop the composables' effects; the scope does, even
  // when the test fails. A test may stop it earlier, since a second stop does nothing.
  const scope = effectScope();
  onTestFinished(() => scope.stop());
  const { page, music } = scope.run(() => {
    const lighting = useLighting();
    return { page: lighting, music: use(lighting) };
  })!;
  return { keyboard, config, scope, page, music, ...rest };
}

test('a keyboard that the companion drives gets its layout and its effect, and the screen shows the colours', async () => {
  const { scope, page, music } = await open(useMusicV1, { version: 1 });
  await vi.waitFor(() => expect(page.keyColors.value?.get(33)).toBe('#0a0b0c'));
  // Undoes the wrapping of the upload: URI encoding, then base64, then UTF-8. atob gives one
  // character a byte, and '↑' takes three, so a decoder has to join them.
  const layout = atob(decodeURIComponent(vi.mocked(uploadKeyboardLayout).mock.calls[0]![0]));
  const { layouts, ...keyboard } = JSON.parse(
    new TextDecoder().decode(Uint8Array.from(layout, (c) => c.charCodeAt(0))),
  );
  expect(keyboard).toEqual({ name: 'KAVRI 8K', vendorId: 14502, productId: 10059, deviceMode: 0 });
  expect(layouts).toMatchObject({ rows: 6, cols: 17 });
  expect(layouts.keys).toContainEqual({ row: 4, col: 12, code: 82, index: 90, name: '↑' });
  expect(setMusicEffect).toHaveBeenCalledExactlyOnceWith('1&30&0&100&1', expect.anything());

  // The values change in one go, and two calls in total show that 31 and 32 were not sent.
  for (const value of [31, 32, 40]) music.amplitude.value = value;
  await vi.waitFor(() => expect(setMusicEffect).toHaveBeenLastCalledWith('1&40&0&100&1', expect.anything()));
  expect(setMusicEffect).toHaveBeenCalledTimes(2);
  scope.stop();
  expect(closeMusicEffect).toHaveBeenCalledOnce();
});

test("the screen's colours go to the keys, and the companion draws them only as long", async () => {
  const { keyboard, music } = await open(useMusicV2);
  // Frames reach the keys before the companion is asked to draw at all, so in this mode the
  // colours come from the page itself.
  await vi.waitFor(() => expect(keyboard.received(FRAME).length).toBeGreaterThan(20));
  expect(setMusicEffect).not.toHaveBeenCalled();

  music.mode.value = 100;
  const slotQ = () => keyboard.firmware.shownColour(33);
  await vi.waitFor(() => expect(slotQ()).toEqual([10, 11, 12]));
  expect(setMusicEffect).toHaveBeenCalledExactlyOnceWith('100&100&0&100&0', expect.anything());

  // The start of a switch closes the effect at once, without a wait; its finish starts it again,
  // hence the second call. Leaving mode 100 then closes it once more.
  profileSwitchBus.emit({ type: 'start', index: 1 });
  expect(closeMusicEffect).toHaveBeenCalledOnce();
  profileSwitchBus.emit({ type: 'finish', index: 1, success: true });
  await vi.waitFor(() => expect(setMusicEffect).toHaveBeenCalledTimes(2));
  music.mode.value = 13;
  await nextTick();
  expect(closeMusicEffect).toHaveBeenCalledTimes(2);
});

test('a service that never answers is told and asked no more, until the player wants it', async () => {
  quietConsole();
  vi.mocked(getAudioAmplitude).mockRejectedValue(new Error('refused'));
  const { music } = await open(useMusicV2);
  await vi.waitFor(() => expect(music.hasDownloadPlugin.value).toBe(false));
  expect(music.hasControls.value).toBe(false);
  // A second of fake time with an unchanged count shows that the asking has stopped; startWorker
  // takes it up again.
  const asked = vi.mocked(getAudioAmplitude).mock.calls.length;
  await vi.advanceTimersByTimeAsync(1000);
  expect(getAudioAmplitude).toHaveBeenCalledTimes(asked);
  vi.mocked(getAudioAmplitude).mockResolvedValue({ amplitude: 900 });
  music.startWorker();
  await vi.waitFor(() => expect(music.hasDownloadPlugin.value).toBe(true));
});

test.each([
  ['a keyboard that the service drives', useMusicV1, 1],
  ["the screen's colours", useMusicV2, 2],
] as const)(
  'for %s, a slow answer costs a frame, a loss leaves the controls, and the service is found again',
  async (_, use, version) => {
    quietConsole();
    const { page, music } = await open(use, { version });
    music.mode.value = 100;
    await vi.waitFor(() => expect(page.keyColors.value?.get(33)).toBeTruthy());

    // One failure and one empty answer are queued. More than asked + 2 calls mean that both were
    // used up and a third request followed.
    vi.mocked(getMusicEffect).mockRejectedValueOnce(new Error('timeout')).mockResolvedValueOnce({});
    const asked = vi.mocked(getMusicEffect).mock.calls.length;
    await vi.waitFor(() => expect(vi.mocked(getMusicEffect).mock.calls.length).toBeGreaterThan(asked + 2));
    expect(music.hasDownloadPlugin.value).toBe(true);
    expect(page.keyColors.value?.get(33)).toBeTruthy();

    vi.mocked(getMusicEffect).mockRejectedValue(new Error('gone'));
    await vi.waitFor(() => expect(music.hasDownloadPlugin.value).toBe(false));
    // The controls stay because the service had been heard before; in the test above, where it
    // never answered, they are absent.
    expect([music.hasControls.value, page.keyColors.value]).toEqual([true, undefined]);
    vi.mocked(getMusicEffect).mockResolvedValue(colors);
    vi.mocked(uploadKeyboardLayout).mockClear();
    // The service is found again without startWorker, which may take longer than waitFor's default
    // second.
    await vi.waitFor(() => expect(page.keyColors.value?.get(33)).toBeTruthy(), { timeout: 3000 });
    expect(music.hasDownloadPlugin.value).toBe(true);
    // It may have started anew, and know nothing.
    expect(uploadKeyboardLayout).toHaveBeenCalledOnce();
  },
);

test('what a model does not offer gives way to the first mode that it does, and stays stored for others', async () => {
  // This has to be stored before open. The amplitude of 500 comes back as 50, not cut to 100, the
  // unusable backmode as 0 and the absent brightness as 100.
  localStorage.setItem('musicV2Config', JSON.stringify({ mode: 13, amplitude: 500, backmode: 'x' }));
  const { music } = await open(useMusicV2, { filterMusicMode: [21, 15] });
  expect(music.modeList.map(({ value }) => value)).toEqual([15, 21]);
  const { mode, amplitude, backmode, backmodebrightness } = music;
  expect([mode, amplitude, backmode, backmodebrightness].map(({ value }) => value)).toEqual([15, 50, 0, 100]);
  const stored = () => JSON.parse(localStorage.getItem('musicV2Config')!);
  amplitude.value = 60;
  await nextTick();
  // Saving the amplitude keeps the stored 13, though 15 is shown; picking 21 replaces it.
  expect(stored()).toMatchObject({ mode: 13, amplitude: 60 });
  mode.value = 21;
  await nextTick();
  expect(stored()).toMatchObject({ mode: 21 });
});

test("the keyboard's screen changes its mode between two frames, and shows what it has when it refuses", async () => {
  quietConsole();
  const { keyboard, music, record } = await open((page) => {
    // The screen's settings go in between useLighting and useMusicV2, so that the composable finds
    // them when it is set up.
    Object.assign(page.keyboardConfig, {
      routesName: ['led'],
      ledConfig: { rows: 7, cols: 7, screenKey: '', isShowVoiceMode: true },
    });
    return useMusicV2(page);
  });
  const color = { r: 1, g: 2, b: 3 };
  record.value.ledData = { bgRGB: color, textRGB: color, type: 0, mode: 1, dotMatrixMode: 1, brightness: 3 };
  const screenMode = music.screen!.mode;
  screenMode.value = 3;
  await vi.waitFor(() => expect(record.value.ledData).toMatchObject({ mode: 3, dotMatrixMode: 3 }));
  await vi.waitFor(() => expect(keyboard.firmware.liveLevel).toBe(7));

  keyboard.failSends({ command: 0x2a, count: 9 });
  screenMode.value = 2;
  // The new mode shows at once; when sending fails it falls back to 3, the last that went through.
  expect(screenMode.value).toBe(2);
  await vi.waitFor(() => expect(screenMode.value).toBe(3));
});
