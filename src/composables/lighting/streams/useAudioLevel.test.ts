/*
 * Drives the audio level through both of its sources, the mocked companion service and a stubbed
 * screen capture, and then checks the scaling functions by themselves. Most tests call `sample` as
 * a stream would once a frame, let the answer settle and read the level. The capture is state of
 * the module, shared by the tests, so each one that starts it must also see it ended.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { getAudioAmplitude, type AudioAmplitude } from '@/services/companion';
import { quietConsole } from '../../../../tests/openKeyboard';
import { adaptiveScale, loudnessOfBand } from './systemAudio';
import { useAudioLevel } from './useAudioLevel';

vi.mock('@/services/companion');
const amplitude = vi.mocked(getAudioAmplitude);

/**
 * Covers three cases at once: a plain band, a missing one that takes the level, and one above 1000
 * that is capped at 1.
 */
const answer = (value: number): AudioAmplitude => ({
  amplitude: value,
  low: 100,
  mid: undefined,
  high: 2000,
});
/**
 * A timer runs after the pending promise callbacks, so the mocked answer has been taken by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

function setUp() {
  const onLost = vi.fn();
  const scope = effectScope();
  return { audio: scope.run(() => useAudioLevel(onLost))!, onLost, scope };
}

/** A shared screen; `sound` is what plays. */
function sharedScreen({ hasSound = true, sound = (): number => 0 } = {}) {
  // A real event target, so that a test can fire `ended` as the platform does when the user stops
  // sharing.
  const track = () => Object.assign(new EventTarget(), { stop: vi.fn() });
  const picture = track();
  const tracks = hasSound ? [track()] : [];
  vi.stubGlobal(
    'AudioContext',
    class {
      sampleRate = 48_000;
      createMediaStreamSource = () => ({ connect() {} });
      close = async () => {};
    },
  );
  vi.stubGlobal(
    'AnalyserNode',
    class {
      frequencyBinCount = 1024;
      /**
       * With a constant signal, peak and root mean square are equal, so the loudness is the value
       * itself.
       */
      getFloatTimeDomainData = (samples: Float32Array) => samples.fill(sound());
      getByteFrequencyData = (bins: Uint8Array) => bins.fill(sound() * 255);
    },
  );
  const getDisplayMedia = vi.fn(async () => ({
    getAudioTracks: () => tracks,
    getVideoTracks: () => [picture],
    getTracks: () => [picture, ...tracks],
  }));
  vi.stubGlobal('navigator', { mediaDevices: { getDisplayMedia } });
  return { getDisplayMedia, picture, tracks };
}

beforeEach(() => vi.stubGlobal('$message', { error: vi.fn() }));
afterEach(() => void vi.unstubAllGlobals());

test('the companion is asked one thing at a time, and a short gap is no silence', async () => {
  const { audio } = setUp();
  const answers: ((value: AudioAmplitude) => void)[] = [];
  amplitude.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  audio.sample();
  audio.sample();
  // The second sample finds the first question still open and asks nothing.
  expect(answers).toHaveLength(1);
  answers[0]!(answer(500));
  await settled();
  expect([audio.hasSource.value, audio.level, audio.bands]).toEqual([
    true,
    0.5,
    { low: 0.1, mid: 0.5, high: 1 },
  ]);

  amplitude.mockResolvedValue(answer(0));
  const levels: number[] = [];
  for (let index = 0; index < 5; index++) {
    audio.sample();
    await settled();
    levels.push(audio.level);
  }
  // Four silent samples hold the old level; the fifth in a row brings it to 0.
  expect(levels).toEqual([0.5, 0.5, 0.5, 0.5, 0]);
});

test('what an answer lacks stays as it was: no level changes nothing, missing bands follow the held one', async () => {
  const { audio } = setUp();
  for (const next of [{ amplitude: 600 }, {}, { amplitude: 0, mid: 200 }]) {
    amplitude.mockResolvedValueOnce(next);
    audio.sample();
    await settled();
  }
  // The empty answer is skipped whole. The last one is a first silent sample, so the level holds
  // at 0.6 and fills in low and high, while mid takes its own 0.2.
  expect([audio.level, audio.bands]).toEqual([0.6, { low: 0.6, mid: 0.2, high: 0.6 }]);
});

test('a companion that stops is told once; an answer after the view has closed counts no more', async () => {
  quietConsole();
  const { audio, onLost, scope } = setUp();
  amplitude.mockResolvedValueOnce(answer(800)).mockRejectedValue(new Error('gone'));
  const levels: number[] = [];
  for (let index = 0; index < 6; index++) {
    audio.sample();
    await settled();
    levels.push(audio.level);
  }
  // The first sample is answered; four failures keep its level, and the fifth gives the companion
  // up.
  expect(levels).toEqual([0.8, 0.8, 0.8, 0.8, 0.8, 0]);
  expect(onLost).toHaveBeenCalledOnce();
  expect([audio.hasSource.value, audio.level]).toEqual([false, 0]);

  let signal: AbortSignal | undefined;
  amplitude.mockImplementation((given) => {
    signal = given;
    // Rejects on abort, as a cancelled request would.
    return new Promise((_, reject) => given!.addEventListener('abort', () => reject(new Error('aborted'))));
  });
  audio.sample();
  scope.stop();
  await settled();
  expect(signal?.aborted).toBe(true);
  // The rejection caused by closing the view isn't counted as a loss.
  expect(onLost).toHaveBeenCalledOnce();
});

test('a capture is asked for once, replaces the companion, and its end by the user is told', async () => {
  const { getDisplayMedia, picture, tracks } = sharedScreen({ sound: () => 0.5 });
  const { audio, onLost, scope } = setUp();
  // The second call comes while the first is still starting and waits for the same promise, so the
  // user is asked once.
  expect(await Promise.all([audio.capture(), audio.capture()])).toEqual([true, true]);
  expect(getDisplayMedia).toHaveBeenCalledOnce();
  expect(picture.stop).toHaveBeenCalled();
  amplitude.mockClear();
  audio.sample();
  // The scale starts from a small reference, so a first loudness of 0.5 goes past the top and is
  // capped at 1000, which is 1 here.
  expect(audio.level).toBe(1);
  expect(amplitude).not.toHaveBeenCalled();

  tracks[0]!.dispatchEvent(new Event('ended'));
  // The event only stops the capture; it is the next sample that notices this and reports the
  // loss.
  audio.sample();
  expect(onLost).toHaveBeenCalledOnce();
  expect(audio.hasSource.value).toBe(false);
  scope.stop();
});

test('nothing keeps running when the view closed before the user answered, or no sound was shared', async () => {
  quietConsole();
  const closed = sharedScreen();
  const { audio, scope } = setUp();
  const asked = audio.capture();
  // Stopped while the question is open: `start` then finds the capture unwanted and stops the
  // tracks it was given.
  scope.stop();
  expect(await asked).toBe(false);
  expect(closed.tracks[0]!.stop).toHaveBeenCalled();

  const silent = sharedScreen({ hasSound: false });
  expect(await setUp().audio.capture()).toBe(false);
  expect(silent.picture.stop).toHaveBeenCalled();
  // Only the share without sound is an error; closing the view first raises none.
  expect($message.error).toHaveBeenCalledOnce();
});

test('the scale follows what is loud: steady sound is full, half of it about half, noise nothing', () => {
  const scale = adaptiveScale();
  // 0.00005 against the lowest reference of 0.01 gives 5, and levels up to 5 count as silence.
  expect(scale(0.00005)).toBe(0);
  // Each loud value closes 30% of the gap, so after 50 the reference is practically 0.4.
  for (let index = 0; index < 50; index++) scale(0.4);
  expect(scale(0.4)).toBe(1000);
  // The reference falls by just 0.8% of the gap, to 0.3984, and 0.2 / 0.3984 gives 502.
  expect(scale(0.2)).toBeCloseTo(502, -1);
  expect(scale(0.2)).toBeGreaterThan(500);
});

test('a band takes its own part of the spectrum', () => {
  // At 48,000 Hz a bin is about 23.4 Hz wide, so bins 200 to 299 lie in the high band alone. That
  // band spans 685 bins, 100 of them full: the root of 100 / 685 is 0.38.
  const bins = new Uint8Array(1024).fill(255, 200, 300);
  const levels = [
    [20, 250],
    [250, 4000],
    [4000, 20_000],
  ].map((band) => loudnessOfBand(bins, 48_000, band as [number, number]));
  expect(levels.map((level) => level.toFixed(2))).toEqual(['0.00', '0.00', '0.38']);
});
