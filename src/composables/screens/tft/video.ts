import type { LongWork } from '@/utils/gif/askWorker';
import { createScreen, type TftPictures } from '@/utils/gif/tftFrames';

const FRAMES_PER_SECOND = 10;
const MAX_SECONDS = 30;
/** Past the end of any video. */
const FAR = 1e7;

const once = (video: HTMLVideoElement, event: 'loadeddata' | 'seeked', signal?: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    const options = { once: true };
    video.addEventListener(event, () => resolve(), options);
    video.addEventListener('error', () => reject(new Error('The video can not be read')), options);
    signal?.addEventListener('abort', () => reject(signal.reason as Error), options);
  });

async function seek(video: HTMLVideoElement, seconds: number, signal?: AbortSignal) {
  const isThere = once(video, 'seeked', signal);
  video.currentTime = seconds;
  await isThere;
}

/** Opens a video for as long as `use` works with it. */
async function withVideo<T>(
  file: Blob,
  use: (video: HTMLVideoElement) => Promise<T>,
  signal?: AbortSignal,
): Promise<T> {
  const video = Object.assign(document.createElement('video'), { muted: true, preload: 'auto' });
  const address = URL.createObjectURL(file);
  try {
    const isLoaded = once(video, 'loadeddata', signal);
    video.src = address;
    await isLoaded;
    // Recordings may not know how long they are until their end was seen.
    if (!Number.isFinite(video.duration)) await seek(video, FAR, signal);
    return await use(video);
  } finally {
    URL.revokeObjectURL(address);
    video.removeAttribute('src');
    video.load();
  }
}

/** How much of a video its pictures must reach: the last one may stand for a while. */
const SHORTEST_PART = 0.8;

/** A file that was cut off still tells its whole length, and gives its last picture from where its data end. */
async function requireWhole(video: HTMLVideoElement, signal?: AbortSignal) {
  // The few pictures of a shorter one tell nothing.
  if (video.duration < 1) return;
  await seek(video, video.duration * SHORTEST_PART, signal);
  if (video.ended) throw new Error('The video is cut off');
}

/** The size of a video, and the pictures that its first seconds give. */
export const measureVideo = (file: Blob, signal?: AbortSignal) =>
  withVideo(
    file,
    async (video) => {
      const { videoWidth: width, videoHeight: height, duration } = video;
      if (!width || !height) throw new Error('The file has no picture');
      await requireWhole(video, signal);
      const count = Math.max(1, Math.floor(Math.min(duration, MAX_SECONDS) * FRAMES_PER_SECOND));
      return { width, height, count };
    },
    signal,
  );

/** Fits the first pictures of a video into a screen, ten a second. */
export const importVideoToTftFrames = (
  file: Blob,
  screenWidth: number,
  screenHeight: number,
  count: number,
  { signal, onProgress }: LongWork = {},
): Promise<TftPictures> =>
  withVideo(
    file,
    async (video) => {
      const { videoWidth: width, videoHeight: height } = video;
      const show = createScreen({ width, height }, screenWidth, screenHeight);
      const frameData = [];
      for (let index = 0; index < count; index++) {
        await seek(video, index / FRAMES_PER_SECOND, signal);
        frameData.push({ dataUrl: await show(video), delay: 100 / FRAMES_PER_SECOND });
        onProgress?.(Math.floor(((index + 1) / count) * 100));
      }
      return { frameData, frames: frameData.length, width, height };
    },
    signal,
  );
