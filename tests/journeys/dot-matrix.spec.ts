/*
 * Checks what arrives at a simulated keyboard whose screen has 63 by 5 lights, by reading the
 * device and not just the page. Stored animations are read with `uploaded` and the live picture
 * with `liveFrame`. Both give three bytes per light in the order of the wires, which `wireOf`
 * computes from row and column and `pictureOf` turns into text. `upload` waits for its end, so its
 * result can be read at once; after `apply` the journeys have to wait or poll.
 */
import { expect, test, testLayouts, type Page } from './journey';

/**
 * Names only what the helpers here reach for. `window` is cast to it by way of `never`, so the
 * compiler doesn't compare these names and types with the simulator's own.
 */
interface SimulatedPage {
  simulator: {
    screens: {
      interfaces: unknown[];
      firmware: { screen: Uint8Array };
      memory: { dotMatrix: Uint8Array };
      animation: (target: string, lights: number) => { delay: number; frames: Uint8Array[] };
    };
  };
}

const LIVE_FRAME = 0x42;
const [COLS, ROWS] = [63, 5];
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

async function apply(page: Page, name: string) {
  // This click comes first because it makes the tile `.current`, by which the next locator finds
  // the right button where each tile has its own.
  await button(page, name).click();
  // One layout has the button on each tile, the other one for all.
  await page.locator('.tile.current, .actions').getByRole('button', { name: 'Apply' }).click();
}

/**
 * `query` lands behind the `devices` parameter and before the hash, so it has to begin with `&`.
 */
async function openScreen(page: Page, query = '') {
  await page.goto(`?devices=screens${query}#/led`);
  await expect(button(page, 'Rainbow')).toBeVisible();
}

/** Where the screen's wires have the light of a place. */
function wireOf(row: number, col: number) {
  // The wires run through strips of 14 columns, row by row within each. As 63 is 4 × 14 + 7, the
  // last strip is only 7 wide. Place (0, 13) is wire 13, but its neighbour (0, 14) is wire 70; the
  // last place, (4, 62), is 280 + 28 + 6 = 314.
  const strip = Math.floor(col / 14);
  return strip * 14 * ROWS + row * (strip < 4 ? 14 : 7) + (col % 14);
}

/** The lit places of a frame, as a picture of the first columns. */
const pictureOf = (frame: number[], cols: number) =>
  Array.from({ length: ROWS }, (_, row) =>
    Array.from({ length: cols }, (_, col) =>
      frame
        .slice(wireOf(row, col) * 3)
        .slice(0, 3)
        .some(Boolean)
        ? '#'
        : '.',
    ).join(''),
  );

/**
 * The function runs in the page and can't see `COLS` or `ROWS`, so the number of lights is passed
 * in. Frames become plain arrays of numbers, like those they are compared with.
 */
const uploaded = (page: Page) =>
  page.evaluate((lights) => {
    const { delay, frames } = (window as never as SimulatedPage).simulator.screens.animation(
      'dotMatrix',
      lights,
    );
    return { delay, frames: frames.map((frame) => [...frame]) };
  }, COLS * ROWS);
const liveFrame = (page: Page) =>
  page.evaluate(() => [...(window as never as SimulatedPage).simulator.screens.firmware.screen]);

async function upload(page: Page) {
  await button(page, 'Upload to Keyboard').click();
  // The 100% has to be seen first, since "Sync Lighting" is also hidden before the upload begins.
  await expect(page.getByText('100%')).toBeVisible();
  await expect(page.getByText('Sync Lighting')).toBeHidden();
}

testLayouts(
  'a drawn animation arrives at the screen light for light, and is there the next time',
  async ({ page }) => {
    await openScreen(page);
    await button(page, 'Add').click();
    await button(page, 'Edit').click();
    const screen = page.getByRole('application');
    const { width, height } = (await screen.boundingBox())!;
    // Half a light is added to hit the middle of a light and not its edge: at a width of 630,
    // column 12 gives x = 12.5 × 630 / 63 = 125.
    const place = (row: number, col: number) => ({
      x: ((col + 0.5) * width) / COLS,
      y: ((row + 0.5) * height) / ROWS,
    });

    await button(page, '#FF0000').click();
    // The pointer goes straight from column 12 to 15, so the page has to fill in the two between.
    // The stroke also crosses from the first strip to the second.
    await screen.hover({ position: place(0, 12) });
    await page.mouse.down();
    await screen.hover({ position: place(0, 15) });
    await page.mouse.up();
    await button(page, 'Copy current frame').click();
    await button(page, 'Down').click();
    await page.getByRole('textbox', { name: 'Light Effect Name' }).fill('Line');

    await button(page, 'Return to previous level').click();
    // Cancelling here doesn't lose the drawing: the upload below still sends both frames.
    await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
    await upload(page);

    const line = (row: number) => {
      const frame = Array(COLS * ROWS * 3).fill(0);
      // Red is the first of a light's three bytes. For row 1 the lit wires are 26, 27, 84 and 85.
      for (const col of [12, 13, 14, 15]) frame[wireOf(row, col) * 3] = 255;
      return frame;
    };
    expect(await uploaded(page)).toEqual({ delay: 6, frames: [line(0), line(1)] });

    await button(page, 'Return to previous level').click();
    await page.reload();
    await expect(button(page, 'Line')).toBeVisible();
  },
);

testLayouts('a typed text runs over the screen', async ({ page }) => {
  await openScreen(page);
  await button(page, 'Add').click();
  await button(page, 'Edit').click();
  await button(page, 'Start Recording').click();
  await page.keyboard.type('Go-x');
  await page.keyboard.press('Backspace');
  await expect(page.getByText('This time has been recorded: GO')).toBeVisible();
  await button(page, 'End Recording').click();
  await expect(page.getByText('1/1')).toBeVisible();
  await upload(page);
  // The G fills columns 1 to 5 and the O columns 7 to 11, with an empty column before, between and
  // after them.
  expect(pictureOf((await uploaded(page)).frames[0]!, 13)).toEqual([
    '.#####.#####.',
    '.#.....#...#.',
    '.#.###.#...#.',
    '.#...#.#...#.',
    '.#####.#####.',
  ]);
});

testLayouts('every live widget shows on the screen, in place of the one before', async ({ page }) => {
  await openScreen(page);
  // Each sign is the middle row of the screen in its first eight columns. They all differ, so a
  // picture left by the widget before can't pass for the next one. Patterns stand where the
  // picture may vary.
  const signs = [
    ['CPU Usage', '..##..##'],
    ['GPU Usage', '..##.##.'],
    ['Network Speed', '....#.#.'],
    ['Time', /^\.#\.{3}/],
    ['Sitting Reminder', /^\.{3}(#\.{3}#|#{5})$/],
    ['Musical Rhythm', '########'],
  ] as const;
  for (const [name, sign] of signs) {
    await apply(page, name);
    await expect(page.getByText('Sync Lighting')).toBeHidden();
    await expect.poll(async () => pictureOf(await liveFrame(page), 8)[2], name).toMatch(sign);
  }
});

testLayouts('what can not be shown is told', async ({ page, told }) => {
  await openScreen(page, '&companion=off');
  await apply(page, 'CPU Usage');
  await told("The music plug-in isn't running");

  await page.evaluate(() => (window as never as SimulatedPage).simulator.screens.interfaces.pop());
  await apply(page, 'Rainbow');
  await told('Application failed');
  await expect(page.getByText('Sync Lighting')).toBeHidden();
});

testLayouts('colours of a text and ways to follow the music go to the screen at once', async ({ page }) => {
  await openScreen(page);
  const held = () =>
    page.evaluate(() => [...(window as never as SimulatedPage).simulator.screens.memory.dotMatrix]);
  const choose = async (names: string[]) => {
    for (const name of names) await page.getByText(name, { exact: true }).click();
  };
  await choose(['Character Mode']);
  await button(page, '#FF0000').click();
  await choose(['Background Color']);
  await button(page, '#0000FF').click();
  // Bytes 0 to 2 are the background's blue and 3 to 5 the characters' red, although red was chosen
  // first. Row Mode below changes only bytes 7 and 8, from 1 to 3.
  await expect.poll(held).toEqual([0, 0, 255, 255, 0, 0, 1, 1, 1, 3]);

  await choose(['Sound Pickup Light Mode', 'Row Mode']);
  await expect.poll(held).toEqual([0, 0, 255, 255, 0, 0, 1, 3, 3, 3]);
});

test.describe('where all play on one screen', () => {
  test.use({ layout: 'tech' });
  test('a live widget ends when another animation is chosen', async ({ page }) => {
    await openScreen(page);
    await apply(page, 'Time');
    const live = button(page, 'Time').locator('.live');
    await expect(live).toBeVisible();
    await button(page, 'Rainbow').click();
    await expect(live).toBeHidden();
    // The mark on the tile only shows what the page believes; a count that stands still on the
    // device shows that no more frames are sent.
    const sent = () =>
      page.evaluate((command) => window.simulator.screens.received(command).length, LIVE_FRAME);
    // The last frame may still be on its way.
    await page.waitForTimeout(500);
    const before = await sent();
    // Two frames would have come by then.
    await page.waitForTimeout(2500);
    expect(await sent()).toBe(before);
  });
});
