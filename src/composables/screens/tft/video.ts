import type { LongWork } from '@/utils/gif/askWorker';
import { createScreen, type TftPictures } from '@/utils/gif/tftFrames';

const FRAMES_PER_SECOND = 10;
const MAX_SECONDS = 30;

const once = (video: HTMLVideoElement, event: 'loadeddata' | 'seeked', signal?: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    const options = { once: true };
    video.addEventListener(event, () => resolve(), options);
    video.addEventListener('error', () => reject(new Error('The video can not be read')), options);
    signal?.addEventListener('abort', () => reject(signal.reason as Error), options);
  });

export class TooLargeError extends Error {}

/** Fits the first seconds of a video into a screen, ten pictures a second. */
export async function importVideoToTftFrames(
  file: Blob,
  screenWidth: number,
  screenHeight: number,
  maxSide: number,
  maxFrames: number,
  { signal, onProgress }: LongWork = {},
): Promise<TftPictures> {
  const video = Object.assign(document.createElement('video'), { muted: true, preload: 'auto' });
  const address = URL.createObjectURL(file);
  try {
    const isLoaded = once(video, 'loadeddata', signal);
    video.src = address;
    await isLoaded;
    const { videoWidth: width, videoHeight: height, duration } = video;
    if (!width || !height) throw new Error('The file has no picture');
    if (Math.max(width, height) > maxSide) throw new TooLargeError();

    const show = createScreen({ width, height }, screenWidth, screenHeight);
    // Recordings may not know how long they are.
    const seconds = Math.min(Number.isFinite(duration) ? duration : MAX_SECONDS, MAX_SECONDS);
    const count = Math.min(Math.max(1, Math.floor(seconds * FRAMES_PER_SECOND)), maxFrames);
    const frameData = [];
    for (let index = 0; index < count; index++) {
      const isThere = once(video, 'seeked', signal);
      video.currentTime = index / FRAMES_PER_SECOND;
      await isThere;
      // Past the end the same picture would come again and again.
      if (video.ended && index > 0) break;
      frameData.push({ dataUrl: await show(video), delay: 100 / FRAMES_PER_SECOND });
      onProgress?.(Math.floor(((index + 1) / count) * 100));
    }
    return { frameData, frames: frameData.length, width, height };
  } finally {
    URL.revokeObjectURL(address);
    video.removeAttribute('src');
    video.load();
  }
}
