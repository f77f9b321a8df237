import { t } from '@/i18n';

/** How loud the parts of the sound are, each from 0 to 1000. */
export interface AudioBands {
  low: number;
  mid: number;
  high: number;
}

interface Capture {
  stream: MediaStream;
  context: AudioContext;
  analyser: AnalyserNode;
  samples: Float32Array<ArrayBuffer>;
  bins: Uint8Array<ArrayBuffer>;
  scales: Record<'all' | keyof AudioBands, (value: number) => number>;
}

const FFT_SIZE = 2048;
/** In Hertz. */
const bandLimits = { low: [20, 250], mid: [250, 4000], high: [4000, 20_000] } as const;

/** Scales values to 0 to 1000 by what was loud of late, so that quiet music moves the lights as well. */
export function adaptiveScale() {
  let reference = 0.01;
  return (value: number) => {
    reference += (value - reference) * (value > reference ? 0.3 : 0.008);
    reference = Math.max(reference, 0.01);
    const level = Math.min(1000, Math.round((value / reference) * 1000));
    return level > 5 ? level : 0;
  };
}

const rootMeanSquare = (values: Float32Array) =>
  Math.sqrt(values.reduce((sum, value) => sum + value * value, 0) / (values.length || 1));

function loudnessOf(samples: Float32Array) {
  const peak = samples.reduce((highest, sample) => Math.max(highest, Math.abs(sample)), 0);
  return 0.6 * peak + 0.4 * rootMeanSquare(samples);
}

/** How much of a spectrum (magnitudes from 0 to 255) lies in a band. */
export function loudnessOfBand(bins: Uint8Array, sampleRate: number, [from, to]: readonly [number, number]) {
  const binWidth = sampleRate / FFT_SIZE;
  const band = bins.subarray(Math.floor(from / binWidth), Math.ceil(to / binWidth) + 1);
  return rootMeanSquare(Float32Array.from(band)) / 255;
}

let capture: Capture | undefined;
/** Whoever asked may have left before the user has answered. */
let isWanted = false;
let starting: Promise<void> | undefined;

const stopTracks = (stream: MediaStream) => stream.getTracks().forEach((track) => track.stop());

async function askForSound() {
  if (!navigator.mediaDevices?.getDisplayMedia) throw new Error(t('music_capture_unsupported'));
  const options = {
    // The platform shares sound with a picture only; that is thrown away.
    video: { displaySurface: 'monitor' },
    audio: { echoCancellation: false, noiseSuppression: false, autoGainControl: false },
    systemAudio: 'include',
  };
  let stream: MediaStream;
  try {
    stream = await navigator.mediaDevices.getDisplayMedia(options);
  } catch (error) {
    if ((error as Error).name !== 'NotAllowedError') throw error;
    throw new Error(t('music_capture_refused'), { cause: error });
  }
  if (stream.getAudioTracks().length === 0) {
    stopTracks(stream);
    throw new Error(t('music_capture_silent'));
  }
  for (const track of stream.getVideoTracks()) track.stop();
  return stream;
}

async function start() {
  const stream = await askForSound();
  if (!isWanted) return stopTracks(stream);
  const context = new AudioContext();
  const analyser = new AnalyserNode(context, { fftSize: FFT_SIZE, smoothingTimeConstant: 0.75 });
  context.createMediaStreamSource(stream).connect(analyser);
  capture = {
    stream,
    context,
    analyser,
    samples: new Float32Array(FFT_SIZE),
    bins: new Uint8Array(analyser.frequencyBinCount),
    scales: { all: adaptiveScale(), low: adaptiveScale(), mid: adaptiveScale(), high: adaptiveScale() },
  };
  // The user ends the sharing in the platform's own controls.
  for (const track of stream.getAudioTracks()) track.addEventListener('ended', stopSystemAudioCapture);
}

/**
 * Listens to what the computer plays, once the user has allowed it. One capture serves the whole page: who asks
 * while it runs or is being started shares it.
 */
export async function startSystemAudioCapture() {
  if (capture) return;
  isWanted = true;
  starting ??= start().finally(() => (starting = undefined));
  await starting;
}

export function stopSystemAudioCapture() {
  isWanted = false;
  if (!capture) return;
  const { stream, context } = capture;
  capture = undefined;
  stopTracks(stream);
  void context.close();
}

export const isSystemAudioCapturing = () => capture !== undefined;

/** From 0 to 1000. Each reading adapts the scale of the next. */
export function getSystemAudioLevel() {
  if (!capture) return 0;
  capture.analyser.getFloatTimeDomainData(capture.samples);
  return capture.scales.all(loudnessOf(capture.samples));
}

export function getSystemAudioBands(): AudioBands {
  if (!capture) return { low: 0, mid: 0, high: 0 };
  const { analyser, bins, scales, context } = capture;
  analyser.getByteFrequencyData(bins);
  const levelOf = (band: keyof AudioBands) =>
    scales[band](loudnessOfBand(bins, context.sampleRate, bandLimits[band]));
  return { low: levelOf('low'), mid: levelOf('mid'), high: levelOf('high') };
}
