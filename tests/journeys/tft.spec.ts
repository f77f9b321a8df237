/*
 * Drives the picture editor of the page in a browser and checks what becomes of imported pictures
 * and videos, down to the bytes that reach the simulated screen. Each test opens the editor, hands
 * it files made on the spot or read from disk, waits for the message that tells the outcome, and
 * then looks at buttons, canvas or upload. These messages also keep the order: an upload can be
 * read only once its success was told. The expected numbers rest on a screen of 240 by 135 pixels.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import omggif from 'omggif';
import { expect, test, testLayouts, type Page } from './journey';

const ANIMATION = 0x50;
const WALLPAPER = 0x4d;
/**
 * A pixel takes two bytes on the screen, and white sets every bit of both.
 */
const WHITE = [0xff, 0xff];

const [WIDTH, HEIGHT] = [240, 135];

/** Frames of one colour each, shown for 10, 20, 30... hundredths of a second. */
function gifOf(colors: number[]) {
  // One byte for each pixel of each frame, and 4000 more for headers; frames of a single colour
  // pack far smaller than that.
  const bytes = new Uint8Array(WIDTH * HEIGHT * colors.length + 4000);
  // A GIF palette needs a power of two entries, so black fills it up to 16. More than 16 colours
  // would give a negative length and throw.
  const palette = [...colors, ...Array(16 - colors.length).fill(0)];
  const writer = new omggif.GifWriter(bytes, WIDTH, HEIGHT, { palette, loop: 0 });
  colors.forEach((_, index) =>
    writer.addFrame(0, 0, WIDTH, HEIGHT, Array(WIDTH * HEIGHT).fill(index), { delay: (index + 1) * 10 }),
  );
  // `end` writes the closing byte and returns the length in use, which cuts off the unused rest.
  return Buffer.from(bytes.subarray(0, writer.end()));
}

async function open(page: Page) {
  await page.goto('/index.html?devices=screens#/tft');
  await expect(page.getByText('Please import image files').first()).toBeVisible();
}

async function importFile(
  page: Page,
  button: string,
  file: { name: string; mimeType: string; buffer: Buffer },
) {
  // The wait starts before the click, or the chooser could open before anyone listens for it.
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: button }).click();
  await (await choosing).setFiles(file);
}

/**
 * Without `exact`, "1 Frame" would also match "11 Frame".
 */
const click = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

async function drawStroke(page: Page) {
  const box = (await page.locator('canvas').boundingBox())!;
  // A frame can be drawn on once its picture is there.
  await expect(async () => {
    // Each retry draws the same line again, so repeated tries still leave one stroke in the same
    // place.
    await page.mouse.move(box.x + 40, box.y + 40);
    await page.mouse.down();
    await page.mouse.move(box.x + 300, box.y + 200, { steps: 5 });
    await page.mouse.up();
    await expect(page.getByRole('button', { name: 'Save', exact: true })).toBeEnabled({ timeout: 500 });
  }).toPass();
}

/** What the screen got last: the first delays, and each frame's colour in its corner and where the stroke begins. */
const uploaded = (page: Page) =>
  page.evaluate((command) => {
    // This function runs inside the page, where the constants of this module do not exist. So the
    // command comes in as an argument, and the sizes below are written out.
    const upload = window.simulator.screens.firmware.uploads.get(command)!;
    const colorAt = (frame: number, x: number, y: number) => {
      // Pixels start at byte 256, and a frame takes 240 * 135 * 2 = 64800 bytes. Frame 1 at (38,
      // 27) is therefore at 256 + 64800 + (27 * 240 + 38) * 2 = 78092.
      const at = 256 + frame * 240 * 135 * 2 + (y * 240 + x) * 2;
      return Array.from(upload.subarray(at, at + 2));
    };
    return {
      delays: Array.from(upload.subarray(0, 5)),
      corners: [0, 1, 2].map((frame) => colorAt(frame, 0, 0)),
      drawn: colorAt(1, 38, 27),
    };
  }, ANIMATION);

testLayouts(
  'a GIF keeps its delays on the way to the screen, and a drawn frame stays',
  async ({ page, told }) => {
    await open(page);
    const buffer = gifOf([0xff0000, 0x00ff00, 0x0000ff]);
    await importFile(page, 'Import pictures', { name: 'colours.gif', mimeType: 'image/gif', buffer });
    await told('Pictures imported successfully, total 3 Frame');
    await page.getByRole('button', { name: '2 Frame' }).click();
    await drawStroke(page);
    // The screen shows what is drawn before it is saved, and no way out loses it unasked.
    await click(page, 'Upload to Keyboard');
    await told('Operation successful!!!');
    expect((await uploaded(page)).drawn).toEqual(WHITE);
    // Each of these would leave or replace the drawn frame, so each must ask first. Cancelling has
    // to keep the drawing for the Save below.
    for (const way of ['1 Frame', 'Copy', 'Import pictures', 'Import video']) {
      await click(page, way);
      await click(page, 'Cancel');
      await expect(page.getByRole('dialog')).toBeHidden();
    }
    if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/tft-editor.png` });
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    // A disabled button shows that the saving is done; a reload before that could lose the
    // drawing.
    await expect(page.getByRole('button', { name: 'Save', exact: true })).toBeDisabled();
    // The reload empties the memory of the page, so the second upload can only send what was
    // saved.
    await page.reload();
    await page.getByRole('button', { name: 'Upload to Keyboard' }).click();
    await told('Operation successful!!!');

    const sent = await uploaded(page);
    expect(sent.delays).toEqual([3, 50, 100, 0, 255]);
    // Red, green and blue in 5, 6 and 5 bits are f800, 07e0 and 001f, sent with the low byte
    // first.
    expect(sent.corners).toEqual([
      [0x00, 0xf8],
      [0xe0, 0x07],
      [0x1f, 0x00],
    ]);
    expect(sent.drawn).toEqual(WHITE);
  },
);

testLayouts(
  'frames that the screen has no room for are left out after a question',
  async ({ page, told }) => {
    await open(page);
    const one = gifOf([0xff0000]);
    // These two bytes open the control block before a frame; what stands ahead of them is the
    // header, needed once.
    const start = one.indexOf(Buffer.from([0x21, 0xf9]));
    // The last byte closes a GIF, so it is dropped from the part that repeats. The result has 125
    // frames, five more than the limit.
    const buffer = Buffer.concat([one.subarray(0, start), ...Array(125).fill(one.subarray(start, -1))]);
    const file = { name: 'long.gif', mimeType: 'image/gif', buffer };
    await importFile(page, 'Import pictures', file);
    await expect(page.getByRole('dialog')).toContainText('Maximum supported 120 frames, continue?');
    await click(page, 'Cancel');
    await expect(page.getByRole('dialog')).toBeHidden();
    await importFile(page, 'Import pictures', file);
    await click(page, 'Confirm');
    await told('Pictures imported successfully, total 120 Frame');
    await expect(page.getByRole('button', { name: '120 Frame', exact: true })).toHaveCount(1);
  },
);

testLayouts(
  'a drawing can be saved after its keyboard went; then the page closes',
  async ({ page, told }) => {
    await open(page);
    const buffer = gifOf([0xff0000]);
    await importFile(page, 'Import pictures', { name: 'red.gif', mimeType: 'image/gif', buffer });
    await told('Pictures imported successfully');
    await drawStroke(page);
    await page.evaluate(() => window.simulator.screens.unplug());
    // Cancelling the question that follows the unplugging keeps the editor open, with the drawing
    // still to be saved.
    await click(page, 'Cancel');
    await expect(page).toHaveURL(/tft/);
    await click(page, 'Save');
    await expect(page).toHaveURL(/#\/$/);
  },
);

test('a video becomes ten pictures a second; what is none, or cut off, is refused', async ({
  page,
  told,
}) => {
  await open(page);
  const file = (buffer: Buffer) => ({ name: 'clip.webm', mimeType: 'video/webm', buffer });
  await importFile(page, 'Import video', file(Buffer.from('no video')));
  await told('Video conversion failed');

  // The browser itself records a clip of about a second.
  const clip = await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 320, height: 180 });
    const context = canvas.getContext('2d')!;
    const recorder = new MediaRecorder(canvas.captureStream(30), { mimeType: 'video/webm' });
    const parts: Blob[] = [];
    recorder.addEventListener('dataavailable', ({ data }) => parts.push(data));
    // A recorder hands out its last data before it reports the stop, so `parts` is complete once
    // this resolves.
    const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve));
    recorder.start();
    for (let frame = 0; frame < 36; frame++) {
      context.fillStyle = `hsl(${frame * 10} 100% 50%)`;
      context.fillRect(0, 0, 320, 180);
      await new Promise((resolve) => setTimeout(resolve, 33));
    }
    recorder.stop();
    await stopped;
    // The bytes leave the page as a plain array of numbers, from which Node builds a buffer again.
    return [...new Uint8Array(await new Blob(parts).arrayBuffer())];
  });
  await importFile(page, 'Import video', file(Buffer.from(clip.slice(0, clip.length / 2))));
  await told('Video conversion failed');
  await importFile(page, 'Import video', file(Buffer.from(clip)));
  await told('Pictures imported successfully');
  const frames = await page.getByRole('button', { name: /^\d+ Frame$/ }).count();
  // 36 pauses of 33 ms make about 1.2 seconds, so some 12 pictures at ten a second. The bounds
  // leave room for timers that run late.
  expect(frames - 1).toBeGreaterThan(7);
  expect(frames - 1).toBeLessThan(20);
});

test('a slideshow is whole however long its pictures stand; a recording is taken as far as it goes', async ({
  page,
  told,
}) => {
  // Three pictures, each for two seconds.
  const slides = readFileSync(join(import.meta.dirname, 'slideshow.webm'));
  const cut = slides.subarray(0, slides.length * 0.7);
  // `subarray` shares its memory with `slides`. Without this copy, the change below would also
  // reach the other two cases.
  const recorded = Buffer.from(cut);
  const segment = recorded.indexOf(Buffer.from('18538067', 'hex'));
  // Behind the four bytes of the segment's id stands its size. All ones mean "unknown", as in a
  // live recording, so the missing end no longer contradicts a stated length. This fits only a
  // size field of eight bytes.
  recorded.set([0x01, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff], segment + 4);
  await open(page);
  // Three pictures of two seconds make 60 frames at ten a second. One missing byte is enough for a
  // refusal, while the same 70 percent pass once the size is unknown.
  for (const [buffer, answer] of [
    [slides, 'total 60 Frame'],
    [cut, 'Video conversion failed'],
    [slides.subarray(0, -1), 'Video conversion failed'],
    [recorded, 'Pictures imported successfully'],
  ] as const) {
    await importFile(page, 'Import video', { name: 'slides.webm', mimeType: 'video/webm', buffer });
    await told(answer);
  }
});

testLayouts(
  'a picture keeps its size and what is drawn on it, however often it is turned',
  async ({ page, told }) => {
    await open(page);
    const buffer = gifOf([0xff0000]);
    await importFile(page, 'Import pictures', { name: 'red.gif', mimeType: 'image/gif', buffer });
    await told('Pictures imported successfully');
    const pixels = () =>
      page.locator('canvas').evaluate((canvas: HTMLCanvasElement) => {
        const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
        return [...new Uint32Array(data.buffer)];
      });
    // Read as one number, a pixel has alpha in its highest byte, then blue, green and red. Cyan is
    // red inverted.
    const [RED, CYAN, BLACK] = [0xff0000ff, 0xffffff00, 0xff000000];
    const turn = async (times: number) => {
      for (let time = 0; time < times; time++) await click(page, 'Rotate');
      return pixels();
    };
    await drawStroke(page);
    const drawn = await pixels();
    // Half a turn moves the pixel at index i to 32399 - i, which is the whole list backwards.
    expect(await turn(2)).toEqual(drawn.toReversed());
    expect(await turn(2)).toEqual(drawn);

    // A filter changes the picture, not the black beside it on its side.
    const invert = async () => {
      await click(page, 'Filter');
      await page.getByText('Invert', { exact: true }).click();
    };
    await invert();
    const inverted = await pixels();
    const invertedOnItsSide = await turn(1);
    // On its side the picture is 135 high and about 76 wide, so in the top row columns 0 and 239
    // are black and 120 lies within it. An inverted border would be white.
    expect([0, WIDTH / 2, WIDTH - 1].map((at) => invertedOnItsSide[at])).toEqual([BLACK, CYAN, BLACK]);
    expect(await turn(3)).toEqual(inverted);
    // One filter and 1 + 3 turns make five steps, each undone by itself.
    for (let step = 0; step < 5; step++) await click(page, 'Undo');
    expect(await pixels()).toEqual(drawn);

    // The same on its side, and around what is left of it.
    await turn(1);
    await invert();
    const onItsSideInverted = await pixels();
    expect(onItsSideInverted).toEqual(invertedOnItsSide);
    await click(page, 'Undo');
    await click(page, 'Undo');
    await click(page, 'Crop');
    const area = (await page.locator('canvas').boundingBox())!;
    await page.mouse.move(area.x + area.width * 0.6, area.y + area.height * 0.7);
    await page.mouse.down();
    await page.mouse.move(area.x + area.width * 0.9, area.y + area.height * 0.8);
    await page.mouse.up();
    await invert();
    const strip = await pixels();
    // The cropped area is about 72 by 13.5 pixels. Widened to 240 it is 45 high, so row 67 lies in
    // the picture and rows 1 and 133 in the black.
    expect([1, HEIGHT / 2, HEIGHT - 2].map((row) => strip[Math.floor(row) * WIDTH + 9])).toEqual([
      BLACK,
      CYAN,
      BLACK,
    ]);
    await click(page, 'Undo');
    await click(page, 'Undo');
    // Both undos took back filter and crop; the tool must change too, or the next drag would crop
    // instead of draw.
    await click(page, 'Draw');
    expect(await pixels()).toEqual(drawn);

    // On its side it is drawn on, and saved.
    const onItsSide = await turn(1);
    const box = (await page.locator('canvas').boundingBox())!;
    await page.mouse.move(box.x + box.width / 2, box.y + box.height * 0.8);
    await page.mouse.down();
    await page.mouse.move(box.x + box.width / 2 + 8, box.y + box.height * 0.8);
    await page.mouse.up();
    expect(await pixels()).not.toEqual(onItsSide);
    await click(page, 'Save');
    await expect(page.getByRole('button', { name: 'Save', exact: true })).toBeDisabled();
    const turned = await turn(1);
    expect([0, WIDTH - 1, WIDTH * (HEIGHT - 1)].map((at) => turned[at])).toEqual([RED, RED, RED]);
    // The stroke from below the middle came to its left.
    expect(turned[WIDTH * Math.floor(HEIGHT / 2) + Math.round(WIDTH * 0.2)]).toBe(0xffffffff);

    // What is drawn beside the picture is part of it from then on.
    await turn(1);
    const { x, y, width, height } = (await page.locator('canvas').boundingBox())!;
    // A tenth of the width is column 24, well inside the black beside the picture.
    await page.mouse.move(x + width * 0.1, y + height / 2);
    await page.mouse.down();
    await page.mouse.move(x + width * 0.1, y + height / 2 + 20);
    await page.mouse.up();
    const whole = await pixels();
    // After the turn, the stroke at 10 percent of the width lies 10 percent down, and its way
    // downwards now leads left from the middle, hence the -1. A number above RED has some green or
    // blue in it.
    const beside = (await turn(1))[WIDTH * Math.round(HEIGHT * 0.1) + Math.floor(WIDTH / 2) - 1];
    // Smaller and paler than it was drawn, but neither black nor red.
    expect(beside).toBeGreaterThan(RED);
    expect(await turn(1)).toEqual(whole.toReversed());
  },
);

test('a still picture is fitted on black; a wallpaper of several frames is refused', async ({
  page,
  told,
}) => {
  await open(page);
  const png = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 100, height: 100 });
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#fff';
    context.fillRect(0, 0, 100, 100);
    return canvas.toDataURL('image/png').split(',')[1]!;
  });
  await importFile(page, 'Import pictures', {
    name: 'white.png',
    mimeType: 'image/png',
    buffer: Buffer.from(png, 'base64'),
  });
  await told('Pictures imported successfully, total 1 Frame');
  await page.getByRole('button', { name: 'Upload as wallpaper' }).click();
  await told('Operation successful!!!');
  // The closing chunk of a PNG has 12 bytes, so losing 30 also damages what comes before it.
  await importFile(page, 'Import pictures', {
    name: 'cut.png',
    mimeType: 'image/png',
    buffer: Buffer.from(png, 'base64').subarray(0, -30),
  });
  await told('Image parsing failed');
  const row = await page.evaluate((command) => {
    const upload = window.simulator.screens.firmware.uploads.get(command)!;
    // The square grows to 135 by 135 and starts at column 52, so it covers 52 to 186 with black on
    // both sides. A wallpaper's pixels start at byte 0.
    return [51, 52, 186, 187].map((x) => upload[x * 2]);
  }, WALLPAPER);
  expect(row).toEqual([0, 255, 255, 0]);

  const buffer = gifOf([0xff0000, 0x00ff00]);
  // The ending in capitals must be taken for a GIF as well.
  await importFile(page, 'Import pictures', { name: 'two.GIF', mimeType: 'image/gif', buffer });
  await told('total 2 Frame');
  await page.getByRole('button', { name: 'Upload as wallpaper' }).click();
  await told('A wallpaper has one frame only');
});
