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

const EBML_HEADER = 0x1a45dfa3;
const SEGMENT = 0x18538067;

/** Where an element of a WebM file ends, if it is the one that is looked for and tells its size. */
async function findEnd(file: Blob, start: number, name: number) {
  const bytes = new DataView(await file.slice(start, start + 12).arrayBuffer());
  if (bytes.getUint32(0) !== name) return undefined;
  // The size's first set bit tells how many bytes it takes, with seven bits each; all of them set say "unknown".
  const length = Math.clz32(bytes.getUint8(4)) - 23;
  let size = bytes.getUint8(4) & (0xff >> length);
  for (let index = 1; index < length; index++) size = size * 256 + bytes.getUint8(4 + index);
  return size === 2 ** (7 * length) - 1 ? undefined : start + 4 + length + size;
}

/** The browser takes a WebM file that was cut off, and gives its last picture from where its data end. */
async function requireWhole(file: Blob) {
  const start = await findEnd(file, 0, EBML_HEADER);
  const end = start && (await findEnd(file, start, SEGMENT));
  if (end && end > file.size) throw new Error('The video is cut off');
}

/** The size of a video, and the pictures that its first seconds give. */
export const measureVideo = (file: Blob, signal?: AbortSignal) =>
  withVideo(
    file,
    async ({ videoWidth: width, videoHeight: height, duration }) => {
      if (!width || !height) throw new Error('The file has no picture');
      await requireWhole(file);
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
