import { tryOnScopeDispose } from '@vueuse/core';
import { getAudioAmplitude, type AudioAmplitude } from '@/services/companion';
import {
  getSystemAudioBands,
  getSystemAudioLevel,
  isSystemAudioCapturing,
  startSystemAudioCapture,
  stopSystemAudioCapture,
  type AudioBands,
} from './systemAudio';
import { useCompanionLink } from './useCompanionLink';

/** Music has gaps; only this many silent samples in a row are silence. */
const SILENT_SAMPLES = 5;
const SILENCE: Readonly<AudioBands> = { low: 0, mid: 0, high: 0 };

const toUnit = (value: number) => Math.min(1, Math.max(0, value / 1000));

/**
 * How loud the computer plays: from the page's own capture while that runs, else from the companion service.
 * A stream takes one `sample` a frame and draws with `level` and `bands`, each from 0 to 1.
 * `onLost` is called when the service doesn't answer any more or the user ended the capture.
 */
export function useAudioLevel(onLost: () => void) {
  let level = 0;
  let bands = SILENCE;
  let silentSamples = 0;
  let wasCapturing = false;
  const companion = useCompanionLink(() => {
    rest();
    onLost();
  });

  function take(sample: number) {
    silentSamples = sample > 0 ? 0 : silentSamples + 1;
    if (sample > 0 || silentSamples >= SILENT_SAMPLES) level = toUnit(sample);
  }

  /** Ends what is being waited for and forgets the levels. */
  function rest() {
    companion.rest();
    level = silentSamples = 0;
    bands = SILENCE;
  }

  function takeAnswer({ amplitude, low, mid, high }: AudioAmplitude) {
    if (amplitude === undefined) return;
    take(amplitude);
    // Older services tell no bands.
    const [lowLevel, midLevel, highLevel] = [low, mid, high].map((band) =>
      band === undefined ? level : toUnit(band),
    );
    bands = { low: lowLevel!, mid: midLevel!, high: highLevel! };
  }

  function sample() {
    if (isSystemAudioCapturing()) {
      wasCapturing = true;
      companion.noteAnswer();
      const { low, mid, high } = getSystemAudioBands();
      bands = { low: toUnit(low), mid: toUnit(mid), high: toUnit(high) };
      take(getSystemAudioLevel());
    } else if (wasCapturing) {
      wasCapturing = false;
      companion.lose();
    } else void companion.ask(getAudioAmplitude, takeAnswer);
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
    /** Whether something tells the level; open until the first answer. */
    hasSource: companion.isAnswering,
    hadSource: companion.hasAnswered,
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
