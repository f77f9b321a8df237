import { decompressFrame, parseGIF } from 'gifuct-js';

/** Wider or higher pictures are refused before anything is decoded. */
export const MAX_SIDE = 2000;

/** The size that a GIF file declares in its first bytes. */
export async function readGifSize(file: Blob) {
  const head = new DataView(await file.slice(0, 10).arrayBuffer());
  if (head.byteLength < 10 || head.getUint32(0) !== 0x47494638) throw new Error('This is no GIF file');
  return { width: head.getUint16(6, true), height: head.getUint16(8, true) };
}

/** More makes no sense for 256 colours, and would let a broken file fill the memory. */
const MAX_CODE_SIZE = 8;

function parse(bytes: ArrayBuffer) {
  const { frames, gct, lsd } = parseGIF(bytes);
  const pictures = frames.flatMap((frame) => ('image' in frame && frame.image ? frame : []));
  const isSound = pictures.every(
    ({ image: { descriptor, data } }) =>
      Math.max(descriptor.width, descriptor.height) <= MAX_SIDE && data.minCodeSize <= MAX_CODE_SIZE,
  );
  if (pictures.length === 0 || !isSound || Math.max(lsd.width, lsd.height) > MAX_SIDE)
    throw new Error('This GIF has no frame that can be read');
  return { pictures, gct, width: lsd.width, height: lsd.height };
}

const [RESTORE_BACKGROUND, RESTORE_PREVIOUS] = [2, 3];

/**
 * Opens a GIF. `compose` gives its frames one after the other as whole pictures (RGBA), the way a viewer shows them;
 * they share one buffer. Where no frame has drawn, they are black, or transparent unless `isOpaque`.
 */
export function openGif(bytes: ArrayBuffer, isOpaque = true) {
  const { pictures, gct, width, height } = parse(bytes);

  function* compose() {
    const background = new Uint32Array(new Uint8Array([0, 0, 0, isOpaque ? 255 : 0]).buffer)[0]!;
    const canvas = new Uint32Array(width * height).fill(background);
    const pixels = new Uint8ClampedArray(canvas.buffer);
    /** What "restore to previous" brings back: the picture after the last frame that stayed. */
    const previous = new Uint32Array(canvas.length);

    for (const picture of pictures) {
      const { patch, dims, disposalType } = decompressFrame(picture, gct, true);
      const source = new Uint32Array(patch.buffer);
      const right = Math.min(dims.left + dims.width, width);
      const bottom = Math.min(dims.top + dims.height, height);
      for (let y = dims.top; y < bottom; y++) {
        let from = (y - dims.top) * dims.width;
        for (let to = y * width + dims.left; to < y * width + right; to++, from++)
          if (patch[from * 4 + 3]) canvas[to] = source[from]!;
      }
      yield { pixels, delay: picture.gce?.delay ?? 0 };

      if (disposalType === RESTORE_PREVIOUS) canvas.set(previous);
      else if (disposalType !== RESTORE_BACKGROUND) previous.set(canvas);
      else
        for (let y = dims.top; y < bottom; y++)
          canvas.fill(background, y * width + dims.left, y * width + right);
    }
  }

  return { width, height, frameCount: pictures.length, compose };
}
