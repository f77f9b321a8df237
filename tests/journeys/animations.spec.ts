/*
 * Takes animations through the editor in the browser: chosen, drawn, imported from a GIF and
 * uploaded to a simulated keyboard. keyColor reads what the page shows on a key, uploaded reads
 * the bytes that reached the keyboard. The GIFs are made in memory by twoFrames and handed over by
 * importGif, so the tests need no picture files.
 */
import omggif from 'omggif';
import { expect, test, testLayouts, type Page } from './journey';
import { paintedColors } from './liveColors';

interface SimulatedPage {
  simulator: {
    kavri1k: {
      firmware: { uploads: Map<number, Uint8Array> };
      log: { port: string; command: number }[];
    };
  };
}
/**
 * The simulator keeps uploads under their command and notes the command in its log; both are
 * searched by this number.
 */
const UPLOAD = 0x42;

const openAnimations = async (page: Page) => {
  await page.goto('?devices=kavri1k#/lighting');
  await page.getByText('GIF Lighting Effect').click();
};
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/** An editor that covers the page has keys of its own. */
const slotKey = (page: Page, slot: number) => page.locator(`.keys [data-value="${slot}"]`).last();
/**
 * In lower case, so expected colours must be written that way, although the colour buttons have
 * upper-case names.
 */
const keyColor = (page: Page, slot: number) =>
  slotKey(page, slot).evaluate((key) => key.style.getPropertyValue('--light').toLowerCase());
/**
 * Gives an empty array when nothing has been uploaded.
 */
const uploaded = (page: Page) =>
  page.evaluate(
    (command) => [
      ...((window as never as SimulatedPage).simulator.kavri1k.firmware.uploads.get(command) ?? []),
    ],
    UPLOAD,
  );

/** A red frame, then a blue one. */
function twoFrames() {
  // The buffer is larger than needed; end() tells how much was written, and the rest is cut off.
  const bytes = new Uint8Array(2000);
  const writer = new omggif.GifWriter(bytes, 17, 6, { palette: [0xff0000, 0x0000ff], loop: 0 });
  // Each frame is 17 * 6 = 102 pixels of one palette index. A delay of 10 hundredths is 100 ms.
  for (const color of [0, 1]) writer.addFrame(0, 0, 17, 6, Array(17 * 6).fill(color), { delay: 10 });
  return Buffer.from(bytes.subarray(0, writer.end()));
}

async function importGif(page: Page, buffer: Buffer) {
  // The wait begins before the click, or the event could pass unheard.
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Import GIF').click();
  await (await chooser).setFiles({ name: 'picture.gif', mimeType: 'image/gif', buffer });
}

const [Q, W] = [33, 34];

test('the built-in heart beats on the keys and goes to the keyboard', async ({ page }) => {
  await openAnimations(page);
  await expect(button(page, 'Love')).toHaveAttribute('aria-pressed', 'true');
  const G = 53;
  const colors = new Set<string>();
  // The set keeps each colour once, so at least four different ones must have been seen: the key
  // is moving, not just lit.
  await expect.poll(async () => colors.add(String(await paintedColors(page, G))).size).toBeGreaterThan(3);

  // Each library applies its own; the user's has nothing chosen.
  const [builtIn, custom] = await button(page, 'Apply').all();
  await expect(custom!).toBeDisabled();
  await builtIn!.click();
  await expect(page.getByText('100%')).toBeVisible();
  await expect(page.getByText('Sync Lighting')).toBeHidden();
  const bytes = await uploaded(page);
  // The first byte is the number of frames: 9 here, and 2 for the GIF with two frames below.
  expect(bytes.slice(0, 4)).toEqual([9, 0, 19, 0]);
});

testLayouts('a GIF becomes an animation that is edited, kept and uploaded', async ({ page }) => {
  await openAnimations(page);
  await page.getByText('No animation yet').click();
  await button(page, 'Edit').click();
  await importGif(page, twoFrames());
  await expect(page.getByText('1/2')).toBeVisible();
  expect(await keyColor(page, Q)).toBe('#ff0000');

  // A stroke of the brush over two keys of the second frame.
  await button(page, 'Current Frame 2').click();
  await button(page, '#00FF00').click();
  await slotKey(page, Q).hover();
  await page.mouse.down();
  await slotKey(page, W).hover();
  await page.mouse.up();
  // The key after W was not touched and keeps the blue of the second frame.
  expect([await keyColor(page, Q), await keyColor(page, W), await keyColor(page, W + 1)]).toEqual([
    '#00ff00',
    '#00ff00',
    '#0000ff',
  ]);
  await page.getByRole('textbox', { name: 'Light Effect Name' }).fill('Police');
  await button(page, 'Upload to Keyboard').click();
  await expect(page.getByText('100%')).toBeVisible();

  const bytes = await uploaded(page);
  const [KEYS, Q_PLACE] = [84, 13 + 17 + 1];
  expect(bytes.slice(0, 7)).toEqual([2, 0, 6, 0, 255, 0, 0]);
  // After 4 bytes of header come three bytes per key, frame after frame. Q of the second frame
  // begins at 4 + (84 + 31) * 3 = 349: Q and W are green, the next key is blue.
  expect(bytes.slice(4 + (KEYS + Q_PLACE) * 3).slice(0, 9)).toEqual([0, 255, 0, 0, 255, 0, 0, 0, 255]);
  const ports = await page.evaluate(
    (upload) =>
      (window as never as SimulatedPage).simulator.kavri1k.log
        .filter(({ command }) => command === upload)
        .map(({ port }) => port),
    UPLOAD,
  );
  // One entry in the log, so the whole animation went out as a single command.
  expect(ports).toEqual(['bulk']);

  await expect(page.getByText('Sync Lighting')).toBeHidden();
  await button(page, 'Return to previous level').click();
  await page.reload();
  await expect(button(page, 'Police')).toBeVisible();
  await page.locator('.tile').getByRole('button', { name: 'Delete' }).click();
  await button(page, 'Confirm').click();
  await expect(page.getByText('No animation yet')).toBeVisible();
});

test.describe('on the page itself', () => {
  test.use({ layout: 'tech' });

  test('a drawing is left with another tab only after a question', async ({ page }) => {
    await openAnimations(page);
    // The copy is what gets edited.
    await button(page, 'Copy').click();
    await button(page, 'Edit').click();
    await button(page, '#00FF00').click();
    await page.getByRole('switch', { name: 'Brush mode' }).click();
    await slotKey(page, Q).click();
    await expect.poll(() => keyColor(page, Q)).toBe('#00ff00');
    // Without the brush, chosen keys follow the colour.
    await button(page, '#0000FF').click();
    await expect.poll(() => keyColor(page, Q)).toBe('#0000ff');

    const otherTab = page.getByRole('tab', { name: 'Main Panel Lighting Effects' });
    await otherTab.click();
    await button(page, 'Cancel').click();
    // Cancel keeps the editor and the drawing as they were.
    expect(await keyColor(page, Q)).toBe('#0000ff');
    await otherTab.click();
    await button(page, 'Confirm').click();
    await expect(button(page, 'Static Bright')).toBeVisible();
    await expect(page.getByRole('switch', { name: 'Brush mode' })).toHaveCount(0);
  });
});

test('a broken or huge picture is refused, and the animation stays', async ({ page }) => {
  await openAnimations(page);
  await button(page, 'Copy').click();
  await button(page, 'Edit').click();
  await expect(page.getByText('1/9')).toBeVisible();

  const huge = twoFrames();
  // Bytes 6 and 7 of a GIF hold its width, low byte first. 2001 is just over the limit, while the
  // rest of the file stays valid.
  huge.writeUInt16LE(2001, 6);
  const refusals = [
    [twoFrames().subarray(0, 20), 'Invalid image file: no valid frame found'],
    [huge, 'lower than 2000 * 2000'],
    [Buffer.from('no picture'), 'Invalid image file: no valid frame found'],
  ] as const;
  for (const [file, reason] of refusals) {
    await importGif(page, file);
    await expect(page.getByText(reason)).toBeVisible();
  }
  await expect(page.getByText('1/9')).toBeVisible();
});
