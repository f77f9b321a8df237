import { tryOnScopeDispose } from '@vueuse/core';
import { ref } from 'vue';
import { getAudioAmplitude } from '@/services/companion';
import {
  getSystemAudioBands,
  getSystemAudioLevel,
  isSystemAudioCapturing,
  startSystemAudioCapture,
  stopSystemAudioCapture,
  type AudioBands,
} from './systemAudio';

/** Music has gaps; only this many silent samples in a row are silence. */
const SILENT_SAMPLES = 5;
const SILENCE: Readonly<AudioBands> = { low: 0, mid: 0, high: 0 };

const toUnit = (value: number) => Math.min(1, Math.max(0, value / 1000));

/**
 * How loud the computer plays: from the page's own capture while that runs, else from the companion service.
 * A stream takes one `sample` a frame and draws with `level` and `bands`, each from 0 to 1.
 * `onLost` is called when the service doesn't answer or the user ended the capture.
 */
export function useAudioLevel(onLost: () => void) {
  /** Whether something tells the level; open until the first answer. */
  const hasSource = ref<boolean>();
  let level = 0;
  let bands = SILENCE;
  let silentSamples = 0;
  let wasCapturing = false;
  let request: AbortController | undefined;

  function take(sample: number) {
    hasSource.value = true;
    silentSamples = sample > 0 ? 0 : silentSamples + 1;
    if (sample > 0 || silentSamples >= SILENT_SAMPLES) level = toUnit(sample);
  }

  /** Ends what is being waited for and forgets the levels. */
  function rest() {
    request?.abort();
    request = undefined;
    level = silentSamples = 0;
    bands = SILENCE;
  }

  function lose() {
    rest();
    wasCapturing = hasSource.value = false;
    onLost();
  }

  async function askCompanion() {
    const current = (request = new AbortController());
    try {
      const { amplitude, low, mid, high } = await getAudioAmplitude(current.signal);
      if (request !== current) return;
      request = undefined;
      take(amplitude);
      bands = {
        low: toUnit(low ?? amplitude),
        mid: toUnit(mid ?? amplitude),
        high: toUnit(high ?? amplitude),
      };
    } catch (error) {
      if (request !== current) return;
      console.warn('The companion service tells no sound level', error);
      lose();
    }
  }

  function sample() {
    if (isSystemAudioCapturing()) {
      wasCapturing = true;
      const { low, mid, high } = getSystemAudioBands();
      bands = { low: toUnit(low), mid: toUnit(mid), high: toUnit(high) };
      take(getSystemAudioLevel());
    } else if (wasCapturing) lose();
    else if (!request) void askCompanion();
  }

  /** Asks the user for the computer's sound; tells whether it can be heard now. */
  async function capture() {
    try {
      await startSystemAudioCapture();
    } catch (error) {
      console.error("The computer's sound can't be captured", error);
      $message.error((error as Error).message);
    }
    return isSystemAudioCapturing();
  }

  tryOnScopeDispose(() => {
    rest();
    stopSystemAudioCapture();
  });

  return {
    hasSource,
    sample,
    rest,
    capture,
    get level() {
      return level;
    },
    get bands() {
      return bands;
    },
  };
}
