/*
 * Checks the reading, writing and palette reduction of GIFs on files built in memory. Small files
 * made with omggif are read into one list of hex colours per frame, row by row, and compared with
 * the expected lists. Broken files come from overwriting or cutting bytes of a sound one. The
 * export test goes the other way: it writes a grid and reads it back.
 */
import { GifReader, GifWriter } from 'omggif';
import { describe, expect, test } from 'vitest';
import { exportLedFramesGif, readLedFrames } from './ledFrames';
import { medianCutPalette } from './palette';
import { countGifFrames, readGifSize } from './readGif';
import { fitInto } from './tftFrames';

const [R, G, B, K] = ['#FF0000', '#00FF00', '#0000FF', '#000000'];
/**
 * In the order of the names above, so index 0 is R. A GIF colour table has a power of two entries;
 * black makes it four.
 */
const palette = [0xff0000, 0x00ff00, 0x0000ff, 0x000000];

/**
 * Disposal 1 leaves the frame in place, 2 wipes its box, and 3 restores what was there before it.
 * No frame can paint black, so a K in an expected result comes from wiping.
 */
interface Frame {
  box?: [x: number, y: number, width: number, height: number];
  color: 0 | 1 | 2;
  disposal?: number;
}

/** A GIF of 2 × 1 pixels, each frame a box of one colour. */
function gifOf(...frames: Frame[]) {
  const bytes = new Uint8Array(2000);
  const writer = new GifWriter(bytes, 2, 1, { palette, loop: 0 });
  for (const { box: [x, y, width, height] = [0, 0, 2, 1], color, disposal = 1 } of frames)
    writer.addFrame(x, y, width, height, Array(width * height).fill(color), { delay: 5, disposal });
  // A copy, because the tests pass on its buffer, which for a subarray would be all 2000 bytes.
  return bytes.slice(0, writer.end());
}

/** The codes of a frame without a pixel, in three bits each. */
const CLEAR_AND_END = 0b101_100;

const right: Frame['box'] = [1, 0, 1, 1];

test.each<[string, Frame[], string[][]]>([
  [
    'a frame stays under the next one',
    [{ color: 0 }, { color: 1, box: right }],
    [
      [R, R],
      [R, G],
    ],
  ],
  [
    'a frame is wiped before the next one',
    [
      { color: 0, disposal: 2 },
      { color: 1, box: right },
    ],
    [
      [R, R],
      [K, G],
    ],
  ],
  [
    'a frame gives back what was there before it',
    [{ color: 0 }, { color: 1, disposal: 3 }, { color: 2, box: right }],
    [
      [R, R],
      [G, G],
      [R, B],
    ],
  ],
  [
    'a frame may reach out of the picture',
    [{ color: 0 }, { color: 1, box: [1, 0, 3, 2] }],
    [
      [R, R],
      [R, G],
    ],
  ],
])('%s', (_, frames, expected) => {
  expect(readLedFrames(gifOf(...frames).buffer, 2, 1).frames).toEqual(expected);
});

test('cells take the colour under their centre', () => {
  // Four cells over two pixels have their centres at 0.25, 0.75, 1.25 and 1.75, so two cells fall
  // on each pixel; both rows read the only line.
  const { frames } = readLedFrames(gifOf({ color: 0 }, { color: 1, box: right }).buffer, 4, 2);
  expect(frames[1]).toEqual([R, R, G, G, R, R, G, G]);
});

describe('a file that is no sound GIF is refused', () => {
  const sound = gifOf({ color: 0 });
  const changed = (at: number, ...bytes: number[]) => {
    const copy = sound.slice();
    copy.set(bytes, at);
    return copy;
  };
  // Start of the frame's descriptor; no earlier byte has this value. Counted from here, the width
  // is at 5, the height at 7, the code size at 10 and the codes at 12.
  const image = sound.indexOf(0x2c);
  test.each<[string, Uint8Array<ArrayBuffer>]>([
    ['text', new TextEncoder().encode('not a picture at all')],
    ['nothing', new Uint8Array()],
    ['no frame', sound.slice(0, image)],
    ['a huge screen', changed(6, 0xff, 0xff, 0xff, 0xff)],
    ['a huge frame', changed(image + 5, 0xff, 0xff, 0xff, 0xff)],
    ['a code size that no GIF has', changed(image + 10, 30)],
    ['a screen without a width', changed(6, 0, 0)],
    ['a frame without a height', changed(image + 7, 0, 0)],
    ['a file that ends within its second frame', gifOf({ color: 0 }, { color: 1 }).slice(0, -4)],
    ['a frame whose colours end early', changed(image + 12, CLEAR_AND_END)],
  ])('%s', (_, bytes) => expect(() => readLedFrames(bytes.buffer, 2, 1)).toThrow());
});

test("blocks that are no frame's are passed over, and the end mark may be missing", async () => {
  const whole = gifOf({ color: 0, disposal: 2 }, { color: 1, box: right });
  // Each frame's control block has eight bytes.
  const second = whole.lastIndexOf(0x2c) - 8;
  // A control block with disposal 3 that belongs to the text block after it, not to a frame.
  const wiping = [0x21, 0xf9, 4, 3 << 2, 9, 0, 0, 0];
  const text = [0x21, 0x01, 12, ...Array(12).fill(1), 2, 0x68, 0x69, 0];
  // Its data holds the byte that starts a frame, so a reader that searched for that byte instead
  // of skipping blocks by length would count too many.
  const unknown = [0x21, 0x77, 1, 0x2c, 0];
  // The unknown blocks stand between the second frame's control block and the frame itself; the -1
  // leaves out the end mark.
  const file = Uint8Array.of(
    ...whole.subarray(0, second),
    ...wiping,
    ...text,
    ...whole.subarray(second, second + 8),
    ...unknown,
    ...unknown,
    ...whole.subarray(second + 8, -1),
  );
  await expect(countGifFrames(new Blob([file]))).resolves.toBe(2);
  expect(readLedFrames(file.buffer, 2, 1).frames).toEqual([
    [R, R],
    [K, G],
  ]);
});

test('long colours are followed through every size of code', () => {
  const [width, height] = [300, 200];
  // Enough room: a code takes at most 12 bits and covers at least one pixel, so the codes need no
  // more than 1.5 bytes a pixel.
  const bytes = new Uint8Array(width * height * 2);
  // Entry i of the palette is the number i, so a decoded colour can be compared with its pixel's
  // index.
  const writer = new GifWriter(bytes, width, height, { palette: Array.from({ length: 256 }, (_, i) => i) });
  const pixels = Array.from({ length: width * height }, (_, at) => (at * at * 7 + (at >> 3)) & 0xff);
  writer.addFrame(0, 0, width, height, pixels);
  const { frames } = readLedFrames(bytes.slice(0, writer.end()).buffer, width, height);
  expect(frames[0]!.map((color) => Number.parseInt(color.slice(1), 16))).toEqual(pixels);
});

test('the size of a file is known without decoding it', async () => {
  await expect(readGifSize(new Blob([gifOf({ color: 0 })]))).resolves.toEqual({ width: 2, height: 1 });
  // Too short to hold a size; the next text is long enough but lacks the signature.
  await expect(readGifSize(new Blob(['GIF']))).rejects.toThrow();
  await expect(readGifSize(new Blob(['no picture, just text']))).rejects.toThrow();
});

test('a grid becomes a GIF of blocks, and the same grid again', async () => {
  const frames = [
    { colors: ['#f00', G], cols: 2, rows: 1 },
    { colors: [B], cols: 2, rows: 1 },
  ];
  // Two columns in 21 pixels give blocks of 10 and one column left over. Reading back samples
  // pixels 5 and 15, inside the blocks; the second frame's missing colour comes back black.
  const file = exportLedFramesGif(frames, { width: 21, height: 10, delay: 7 });
  const bytes = await file.arrayBuffer();
  expect(readLedFrames(bytes, 2, 1).frames).toEqual([
    [R, G],
    [B, K],
  ]);
  const gif = new GifReader(new Uint8Array(bytes));
  expect(gif).toMatchObject({ width: 21, height: 10 });
  expect(gif.loopCount()).toBe(0);
  // Red, green, black (the column that no cell covers) and blue.
  expect(gif.frameInfo(0)).toMatchObject({ delay: 7, disposal: 2, palette_size: 4 });
  expect(() => exportLedFramesGif([], { width: 21, height: 10, delay: 7 })).toThrow();
});

describe('the palette', () => {
  // Distinct colours, counted once each: i * 0x101 sets green and blue alike up to 255, and 256
  // gives 0x010100.
  const greys = (count: number) => new Map(Array.from({ length: count }, (_, i) => [i * 0x101, 1]));

  test('256 colours stay as they are; one more makes two of them share a place', () => {
    expect(medianCutPalette(greys(256)).palette).toEqual([...greys(256).keys()]);
    const { palette: cut, colorMap } = medianCutPalette(greys(257));
    expect(cut).toHaveLength(256);
    expect(colorMap.size).toBe(257);
  });

  test.each([
    ['green before red', [0x000000, 0xff0000, 0x00ff00, 0xffff00], [0x800000, 0x80ff00]],
    ['blue before red', [0x000000, 0xff0000, 0x0000ff, 0xff00ff], [0x800000, 0x8000ff]],
    ['red when it varies most', [0x000000, 0xff0000, 0x00fe00, 0xfffe00], [0x007f00, 0xff7f00]],
  ])('is split by %s', (_, colors, expected) => {
    // Each half is averaged, 127.5 rounding up to 0x80. In the first case red and green both span
    // 255 and green wins the tie; in the last green spans only 254, so red is split.
    expect(medianCutPalette(new Map(colors.map((color) => [color, 1])), 2).palette).toEqual(expected);
  });

  test('frequent colours weigh more', () => {
    const histogram = new Map([
      [0x000000, 3],
      [0x000004, 1],
    ]);
    // The weighted mean of blue is (3 × 0 + 1 × 4) / 4 = 1.
    expect(medianCutPalette(histogram, 1).palette).toEqual([0x000001]);
  });
});

test.each([
  [200, 100, { left: 0, top: 7, width: 240, height: 120 }],
  [2000, 1, { left: 0, top: 67, width: 240, height: 1 }],
])('a wide picture of %i × %i lies in the middle of the screen', (width, height, place) => {
  // 200 × 100 grows by 1.2 to 240 × 120, and the top of 7.5 is cut to 7. 2000 × 1 would shrink to
  // a height of 0.12, but keeps one pixel.
  expect(fitInto(width, height, 240, 135)).toEqual(place);
});
