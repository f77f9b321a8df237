/*
 * Checks that animations and pictures offered by a simulated sharing service can be listed, judged
 * and applied to the keys, the dot matrix and the TFT screen of one keyboard. A test fills a
 * MakerService, open attaches it to the page and leads to the sharing view, and the results are
 * read from the memory and uploads of window.simulator.screens.
 */
import { expect, test, type Page } from './journey';
import { MakerService } from './makerService';

test.use({ layout: 'tech' });

/**
 * 84 colours make one frame for the keys, 63 * 5 = 315 one for the dot matrix.
 */
const [KEYS, LIGHTS] = [84, 63 * 5];
const [GIF, LED, TFT] = [4, 5, 3];
const ANIMATION_MODE = 255;
/** Where the screen keeps its mode, and what it may be. */
const [SCREEN_MODE, LETTERS, PATTERN] = [8, 1, 2];

async function open(page: Page, service: MakerService) {
  // Attached before the first visit, so that the page's requests already find the service.
  await service.attach(page);
  await page.goto(`/index.html?devices=screens&${service.query}#/`);
  const card = page.getByRole('button', { name: 'Screens 84' });
  await card.waitFor();
  // Starts the screen on letters; only so does PATTERN later on show that applying a picture
  // changed the mode.
  await page.evaluate(
    ([at, mode]) => (window.simulator.screens.memory.dotMatrix[at!] = mode!),
    [SCREEN_MODE, LETTERS],
  );
  await card.click();
  await page.getByRole('link', { name: 'Cloud sharing' }).click();
}

const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name });
const apply = (page: Page, name: string) =>
  card(page, name).getByRole('button', { name: 'Apply', exact: true });
const uploads = (page: Page) => page.evaluate(() => [...window.simulator.screens.firmware.uploads.keys()]);

test('what others shared is on the keyboard at once, and nothing that is malformed', async ({
  page,
  told,
}) => {
  const service = new MakerService();
  const content = { gifId: '', ledId: '', name: '', speed: 50 };
  // Red holds 168 colours, two frames: one red, one blue. Torn has 83, short of a whole frame, and
  // can't be applied; Long has 5000 frames, far above the limit of 100.
  service.share(
    { type: GIF, file_name: 'Red', user: { nickname: 'Ada', avatar: 'faces/lost.png' } },
    { ...content, data: [...Array(KEYS).fill('#f00'), ...Array(KEYS).fill('#00f')] },
  );
  service.share({ type: GIF, file_name: 'Torn' }, { ...content, data: Array(KEYS - 1).fill('#f00') });
  service.share({ type: GIF, file_name: 'Long' }, { ...content, data: Array(KEYS * 5000).fill('') });
  service.share({ type: LED, file_name: 'Green' }, { ...content, data: Array(LIGHTS).fill('#0f0') });
  await open(page, service);
  const dataUrl = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 240, height: 135 });
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#f00';
    context.fillRect(0, 0, 240, 135);
    return canvas.toDataURL();
  });
  // Added once the page is open, as its picture is drawn on a canvas there, but before the TFT
  // list is opened below.
  service.share(
    { type: TFT, file_name: 'Night' },
    { width: 240, height: 135, frames: 1, frameData: [{ dataUrl, delay: 7 }] },
  );

  await page.getByRole('button', { name: 'GIF Lighting Effect' }).click();
  await expect(card(page, 'Torn')).toContainText("can't be shown");
  await expect(apply(page, 'Torn')).toBeHidden();
  expect(await uploads(page)).toEqual([]);

  // The icon stands in for a picture that can't be had.
  expect(service.asked).toContain('GET /faces/lost.png');
  await expect(card(page, 'Red').locator('[class="i-carbon:user"]')).toBeVisible();

  await apply(page, 'Red').click();
  await told('Operation successful!!!');
  await apply(page, 'Long').click();
  await expect(page.getByRole('dialog')).toContainText('Maximum supported custom animation frames: 100');
  await page.getByRole('button', { name: 'Cancel' }).click();
  // Read after Long was cancelled, so Red must still be in place: the first light is red in one
  // frame and blue in the next, and speed 50 has become a delay of 56.
  const keys = await page.evaluate((lights) => {
    const { delay, frames } = window.simulator.screens.animation('keys', lights)!;
    const mode = window.simulator.screens.memory.ledEffect[0];
    return { delay, colors: frames.map((frame) => Array.from(frame.subarray(0, 3))), mode };
  }, KEYS);
  expect(keys).toEqual({
    delay: 56,
    colors: [
      [255, 0, 0],
      [0, 0, 255],
    ],
    mode: ANIMATION_MODE,
  });

  await apply(page, 'Long').click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await told('Operation successful!!!');
  // Runs inside the page and can't see the constants out here, so the light count is passed in. Of
  // Long's 5000 frames, 100 must be left.
  const frameCount = (lights: number) => window.simulator.screens.animation('keys', lights)!.frames.length;
  expect(await page.evaluate(frameCount, KEYS)).toBe(100);

  await page.getByRole('button', { name: 'Dot matrix screen' }).click();
  await apply(page, 'Green').click();
  await told('Operation successful!!!');
  const screen = await page.evaluate(
    (lights) =>
      Array.from(window.simulator.screens.animation('dotMatrix', lights)!.frames[0]!.subarray(0, 3)),
    LIGHTS,
  );
  expect(screen).toEqual([0, 255, 0]);
  expect(await page.evaluate((at) => window.simulator.screens.memory.dotMatrix[at], SCREEN_MODE)).toBe(
    PATTERN,
  );

  await page.getByRole('button', { name: 'TFT Screen' }).click();
  await apply(page, 'Night').click();
  await told('Operation successful!!!');
  // Four contents were applied, but Red and Long both went to the keys, which leaves three
  // entries.
  expect(await uploads(page)).toHaveLength(3);
});

test('more comes as one scrolls, also after a page that could not be had', async ({ page, told }) => {
  const service = new MakerService();
  // The full stop keeps names apart, since a filter by text would find Wave 4 in Wave 40. The 45
  // items appear in steps: 20, 40, 45.
  for (let number = 1; number <= 45; number++)
    service.share(
      { type: GIF, file_name: `Wave ${number}.` },
      { speed: 90, data: Array(KEYS).fill('#ff2040') },
    );
  await open(page, service);
  await page.getByRole('button', { name: 'GIF Lighting Effect' }).click();
  await expect(page.getByRole('article')).toHaveCount(20);
  // The service fails only now, with the first 20 shown, so the retry concerns the second page.
  service.isDown = true;
  await card(page, 'Wave 20.').hover();
  await page.mouse.wheel(0, 2000);
  await told('Operation failed');
  service.isDown = false;
  await page.getByRole('button', { name: 'Try again' }).last().click();
  await expect(card(page, 'Wave 40.')).toBeVisible();
  await card(page, 'Wave 40.').scrollIntoViewIfNeeded();
  await page.mouse.wheel(0, 4000);
  await expect(page.getByText("That's all there is.")).toBeVisible();
  await expect(page.getByRole('article')).toHaveCount(45);
});
