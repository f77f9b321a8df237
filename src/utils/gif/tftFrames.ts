import { askWorker, type LongWork } from './askWorker';
import type { Histogram } from './palette';
import { openGif } from './readGif';
import { countColors, startGif, type GifOptions } from './writeGif';

/** A picture of the screen's size (PNG in a data address), and hundredths of a second that it is shown. */
interface TftPicture {
  dataUrl: string;
  delay: number;
}

export interface TftPictures {
  frameData: TftPicture[];
  frames: number;
  /** Of the file that was read. */
  width: number;
  height: number;
}

const DEFAULT_DELAY = 10;
const STILL_DELAY = 100;

function createSurface(width: number, height: number) {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no surface to draw on');
  return context;
}

/** Where a picture lies on a screen that shows all of it, as large as possible. */
export function fitInto(pictureWidth: number, pictureHeight: number, width: number, height: number) {
  const scale = Math.min(width / pictureWidth, height / pictureHeight);
  // Of a very flat picture a line remains.
  const [drawnWidth, drawnHeight] = [pictureWidth, pictureHeight].map((side) =>
    Math.max(1, Math.round(side * scale)),
  ) as [number, number];
  return {
    left: Math.floor((width - drawnWidth) / 2),
    top: Math.floor((height - drawnHeight) / 2),
    width: drawnWidth,
    height: drawnHeight,
  };
}

function dataUrlOf(blob: Blob) {
  const reader = new FileReader();
  return new Promise<string>((resolve, reject) => {
    reader.addEventListener('load', () => resolve(reader.result as string));
    reader.addEventListener('error', () => reject(reader.error));
    reader.readAsDataURL(blob);
  });
}

/** Draws pictures of one size onto a screen, and gives each as a data address. */
export function createScreen(
  picture: { width: number; height: number },
  width: number,
  height: number,
  isOpaque = true,
) {
  const surface = createSurface(width, height);
  const place = fitInto(picture.width, picture.height, width, height);
  return async (image: CanvasImageSource) => {
    surface.clearRect(0, 0, width, height);
    if (isOpaque) surface.fillRect(0, 0, width, height);
    surface.drawImage(image, place.left, place.top, place.width, place.height);
    return dataUrlOf(await surface.canvas.convertToBlob());
  };
}

export async function loadImage(address: string) {
  const image = new Image();
  image.src = address;
  await image.decode();
  return image;
}

/** An image element shows files that were cut off, as far as they go; a bitmap refuses them, but takes no drawing. */
async function openPicture(file: Blob) {
  if (file.type !== 'image/svg+xml') return createImageBitmap(file);
  const address = URL.createObjectURL(file);
  try {
    return await loadImage(address);
  } finally {
    URL.revokeObjectURL(address);
  }
}

interface TftQuestion {
  bytes: ArrayBuffer;
  width: number;
  height: number;
  isOpaque: boolean;
  maxFrames: number;
}

/** Reads the first frames of a GIF, each fitted into a screen. */
export async function readTftFrames(
  { bytes, isOpaque, maxFrames, ...screen }: TftQuestion,
  onProgress: (percent: number) => void,
): Promise<TftPictures> {
  const { width, height, frameCount, compose } = openGif(bytes, isOpaque);
  const source = createSurface(width, height);
  const show = createScreen({ width, height }, screen.width, screen.height, isOpaque);
  const count = Math.min(frameCount, maxFrames);
  const frameData: TftPicture[] = [];
  for (const { pixels, delay } of compose()) {
    source.putImageData(new ImageData(pixels, width, height), 0, 0);
    frameData.push({ dataUrl: await show(source.canvas), delay: delay || DEFAULT_DELAY });
    onProgress(Math.floor((frameData.length / count) * 100));
    if (frameData.length === count) break;
  }
  return { frameData, frames: frameData.length, width, height };
}

/** Fits the frames of a GIF into a screen, on black unless `isOpaque` is off, and no more than it takes. */
export async function importGifToTftFrames(
  file: Blob,
  width: number,
  height: number,
  { isOpaque = true, maxFrames = Infinity, ...work }: LongWork & Partial<TftQuestion> = {},
): Promise<TftPictures> {
  const worker = new Worker(new URL('./tftFrames.worker.ts', import.meta.url), { type: 'module' });
  const question = { bytes: await file.arrayBuffer(), width, height, isOpaque, maxFrames };
  return askWorker<TftPictures>(worker, question, work);
}

/** Fits a still picture into a screen, on black unless `isOpaque` is off. */
export async function importImageToTftFrame(
  file: Blob,
  targetWidth: number,
  targetHeight: number,
  isOpaque = true,
): Promise<TftPictures> {
  const image = await openPicture(file);
  const { width, height } = image;
  const dataUrl = await createScreen({ width, height }, targetWidth, targetHeight, isOpaque)(image);
  return { frameData: [{ dataUrl, delay: STILL_DELAY }], frames: 1, width, height };
}

/** Gives the pixels of pictures, stretched to one size. Each picture is valid until the next one. */
export function createPictureReader(width: number, height: number) {
  const surface = createSurface(width, height);
  return async (dataUrl: string) => {
    const image = await loadImage(dataUrl);
    surface.clearRect(0, 0, width, height);
    surface.drawImage(image, 0, 0, width, height);
    return surface.getImageData(0, 0, width, height).data;
  };
}

/** Writes PNG pictures as one GIF. Each is decoded twice, so that only one is in memory at a time. */
export async function exportTftFramesGif(
  dataUrls: string[],
  delays: number[],
  width: number,
  height: number,
  loop = 0,
) {
  if (dataUrls.length === 0) throw new Error('An animation needs a frame');
  const options: GifOptions = { width, height, loop };
  const draw = createPictureReader(width, height);
  const histogram: Histogram = new Map();
  for (const dataUrl of dataUrls) countColors(histogram, await draw(dataUrl));
  const gif = startGif(histogram, dataUrls.length, options);
  for (const [index, dataUrl] of dataUrls.entries())
    gif.addFrame(await draw(dataUrl), delays[index] || DEFAULT_DELAY);
  return gif.finish();
}
