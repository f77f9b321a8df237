/*
 * Arranges shapes over a picture of the keyboard and checks both where they lie and how they
 * colour the keys. Positions are measured as parts of the keyboard's size, so the same numbers
 * hold in each layout. The second test plays sound in the browser and reads the colour frames sent
 * to the simulated keyboard, polling because they follow the sound with a delay.
 */
import { expect, test, testLayouts, type Page } from './journey';
import { expectRest, isColoured, isShining, lastFrame } from './liveColors';
import { openPlayer, playingBrowser } from './playedSound';

// Launch options belong to the browser, which starts before a test does, so they are set for the
// whole file.
test.use({ launchOptions: playingBrowser });

const TAB = 'Musical Groove DIY';

async function openShapes(page: Page, query = '') {
  await page.goto(`?devices=screens${query}#/lighting`);
  await page.getByText(TAB).click({ timeout: 20_000 });
}

const add = (page: Page, kind: string) => page.getByRole('button', { name: kind, exact: true }).click();
/** On the keyboard; the list has one of the same name. */
const shape = (page: Page, name: string) => page.locator('.keys .area').getByRole('button', { name });
const handle = (page: Page, corner: string) => page.locator(`.handle.resize-${corner}`);

/** A shape's edges as parts of the keyboard's size. */
const edges = async (page: Page, name: string) => {
  const [area, box] = await Promise.all([
    page.locator('.keys .area').boundingBox(),
    shape(page, name).boundingBox(),
  ]);
  // Rounded to hundredths, so that fractions of a pixel don't matter.
  const part = (value: number) => Math.round(value * 100) / 100;
  return {
    left: part((box!.x - area!.x) / area!.width),
    top: part((box!.y - area!.y) / area!.height),
    right: part((box!.x + box!.width - area!.x) / area!.width),
    bottom: part((box!.y + box!.height - area!.y) / area!.height),
  };
};

/** Moves the pointer from the middle of an element by parts of the keyboard's size. */
async function drag(page: Page, from: ReturnType<Page['locator']>, dx: number, dy: number) {
  const area = (await page.locator('.keys .area').boundingBox())!;
  // Hovering scrolls the element into view if needed, so its box is measured only afterwards.
  await from.hover();
  const { x, y, width, height } = (await from.boundingBox())!;
  await page.mouse.down();
  const [endX, endY] = [x + width / 2 + dx * area.width, y + height / 2 + dy * area.height];
  // Sends several moves on the way, as a real drag does, instead of one jump.
  await page.mouse.move(endX, endY, { steps: 5 });
  await page.mouse.up();
}

testLayouts(
  'a shape is dragged and resized, by pointer and by keys, and is there again after a restart',
  async ({ page }) => {
    await openShapes(page, '&companion=off');
    await add(page, 'Round');
    expect(await edges(page, 'Round 2')).toEqual({ left: 0.32, top: 0.21, right: 0.68, bottom: 0.79 });
    // Though the bars cover the whole keyboard and are chosen, the circle can be taken hold of.
    await page.locator('li').getByRole('button', { name: 'Columnar 1' }).click();
    await drag(page, shape(page, 'Round 2'), -0.2, -0.5);
    // Moved left by 0.2 as asked, but only up to the edge: the top would be at -0.29 and stops at
    // 0, with the height still 0.58.
    expect(await edges(page, 'Round 2')).toEqual({ left: 0.12, top: 0, right: 0.48, bottom: 0.58 });
    await drag(page, handle(page, 'se'), 0.1, -0.1);
    // Pulls the left edge far beyond the right one; it stops at 0.54 and leaves a width of 0.04.
    // The downward part has no effect on a side handle.
    await drag(page, handle(page, 'w'), 0.9, 0.2);
    expect(await edges(page, 'Round 2')).toEqual({ left: 0.54, top: 0, right: 0.58, bottom: 0.48 });

    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Shift+ArrowRight');
    await page.keyboard.press('Shift+ArrowDown');
    // An arrow moves the shape by 0.02, from 0.54 to 0.56 on the left; with Shift it moves the
    // right or bottom edge instead, to 0.62 and 0.50.
    const arranged = { left: 0.56, top: 0, right: 0.62, bottom: 0.5 };
    expect(await edges(page, 'Round 2')).toEqual(arranged);

    await page.reload();
    await page.getByText(TAB).click({ timeout: 20_000 });
    await expect(shape(page, 'Round 2')).toBeVisible();
    expect(await edges(page, 'Round 2')).toEqual(arranged);

    await shape(page, 'Round 2').focus();
    await page.keyboard.press('Delete');
    await expect(shape(page, 'Round 2')).toHaveCount(0);
  },
);

test('the keys under a shape follow what the computer plays, and rest once nobody looks', async ({
  page,
  context,
  baseURL,
}) => {
  const { play, close } = await openPlayer(context, baseURL!);
  await openShapes(page, '&companion=off');
  await expect(page.getByText("The music plug-in isn't running")).toBeVisible();
  await add(page, 'Rectangle');
  await page.getByRole('button', { name: 'Monochrome' }).click();
  await page.getByRole('button', { name: '#0000FF' }).click();
  // Takes the bars out, which would otherwise colour the keys beside the block as well.
  await page.getByRole('checkbox', { name: 'Columnar 1' }).click();
  // Moves the left edge to the right, so that the left Ctrl is no longer covered.
  await drag(page, handle(page, 'w'), 0.5, 0);

  await page.getByRole('button', { name: "Use this computer's sound" }).click();
  await play(0.5);
  // An entry of a frame is the slot followed by its three channels; the result is undefined if the
  // slot isn't in the frame.
  const colourOf = async (slot: number) =>
    (await lastFrame(page, 'screens')).find(([key]) => key === slot)?.slice(1);
  // The arrows lie under the block, the left Ctrl beside it.
  await expect.poll(() => colourOf(90)).toEqual([0, 0, 255]);
  await expect.poll(() => colourOf(80)).toEqual([0, 0, 0]);
  await expect.poll(() => isShining(page)).toBe(true);

  await play(0);
  // Silence has to darken the keys, and the sound after it has to light them again.
  await expect.poll(async () => isColoured(await lastFrame(page, 'screens'))).toBe(false);
  await play(0.5);
  await expect.poll(() => colourOf(90)).toEqual([0, 0, 255]);

  // Half a rainbow apart, wherever the block lies: each is bright where the other is dark.
  await page.getByRole('button', { name: 'RGB' }).click();
  const mixture = async () => {
    const [middle, end] = await Promise.all([colourOf(86), colourOf(91)]);
    // Opposite colours add up to 255 in each channel, and this is the largest deviation: [200, 55,
    // 0] and [60, 190, 250] give 5, 10 and 5, so 10. The two colours may come from different
    // frames, hence the generous limit of 60.
    return Math.max(...middle!.map((channel, at) => Math.abs(channel + end![at]! - 255)));
  };
  await expect.poll(mixture).toBeLessThan(60);

  // Opening another tab hides the shapes while the sound still plays, so the rest can't come from
  // silence.
  await page.getByText('Main Panel Lighting Effects').click();
  await expectRest(page, 'screens');
  await close();
});
