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
const MAX_CODES = 4096;
const [EXTENSION, IMAGE, END] = [0x21, 0x2c, 0x3b];
const [GRAPHIC_CONTROL, PLAIN_TEXT] = [0xf9, 0x01];

/**
 * The head of a file and its frames, each with the control block that belongs to it; what else tools write is left out.
 * The end mark may be missing, but a block that was cut off is refused.
 */
function partsOf(file: Uint8Array) {
  const tableSize = (flags: number) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  let at = 13 + tableSize(file[10]!);
  const head = file.subarray(0, at);
  const frames: Uint8Array[][] = [];
  let control: Uint8Array[] = [];
  while (file[at] === EXTENSION || file[at] === IMAGE) {
    const start = at;
    const isImage = file[at] === IMAGE;
    const label = isImage ? undefined : file[at + 1];
    at += isImage ? 11 + tableSize(file[at + 9]!) : 2;
    while (file[at]) at += file[at]! + 1;
    at += 1;
    const block = file.subarray(start, at);
    if (isImage) frames.push([...control, block]);
    if (label === GRAPHIC_CONTROL) control = [block];
    else if (isImage || label === PLAIN_TEXT) control = [];
  }
  if (at > file.length || (at < file.length && file[at] !== END))
    throw new Error('This GIF ends before it is complete');
  return { head, frames };
}

/** How many frames a GIF has, known without decoding it. */
export const countGifFrames = async (file: Blob) =>
  partsOf(new Uint8Array(await file.arrayBuffer())).frames.length;

function join(parts: Uint8Array[]) {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole.buffer;
}

/** How many pixels the compressed data of a frame gives, as far as it makes sense. */
function countPixels(data: Iterable<number>, codeSize: number) {
  const [clear, end] = [2 ** codeSize, 2 ** codeSize + 1];
  /** How many pixels each code stands for. */
  const lengths = new Uint32Array(MAX_CODES).fill(1, 0, clear);
  let [next, width, previous, count] = [end + 1, codeSize + 1, -1, 0];
  let [bits, bitCount] = [0, 0];
  for (const byte of data) {
    bits |= byte << bitCount;
    bitCount += 8;
    while (bitCount >= width) {
      const code = bits & (2 ** width - 1);
      bits >>>= width;
      bitCount -= width;
      if (code === end || code > next) return count;
      if (code === clear) {
        [next, width, previous] = [end + 1, codeSize + 1, -1];
        continue;
      }
      if (previous >= 0 && next < MAX_CODES) {
        lengths[next] = lengths[previous]! + 1;
        next += 1;
        if (next === 2 ** width && next < MAX_CODES) width += 1;
      }
      count += lengths[code]!;
      previous = code;
    }
  }
  return count;
}

function parse(bytes: ArrayBuffer) {
  const { head, frames: blocks } = partsOf(new Uint8Array(bytes));
  const { frames, gct, lsd } = parseGIF(join([head, ...blocks.flat()]));
  const pictures = frames.flatMap((frame) => ('image' in frame && frame.image ? frame : []));
  const hasSize = ({ width, height }: { width: number; height: number }) =>
    Math.min(width, height) > 0 && Math.max(width, height) <= MAX_SIDE;
  const isSound = pictures.every(
    ({ image: { descriptor, data } }) => hasSize(descriptor) && data.minCodeSize <= MAX_CODE_SIZE,
  );
  if (pictures.length === 0 || !isSound || !hasSize(lsd))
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
      const { descriptor, data } = picture.image;
      if (countPixels(data.blocks, data.minCodeSize) < descriptor.width * descriptor.height)
        throw new Error('A frame of this GIF is broken');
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
