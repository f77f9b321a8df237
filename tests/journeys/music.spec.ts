/*
 * Checks that the music modes of the lighting page reach the keys and the screen of simulated
 * devices, which the address names. openMusic brings a page to the music panel, the mode buttons
 * pick what is drawn, and the tests then poll lastFrame for the keys and isShining for the screen.
 * The simulated companion is read and changed through window.simulator; the last test turns it off
 * and takes its sound from a second tab.
 */
import { expect, test, testLayouts, type Page } from './journey';
import { expectRest, isColoured, isShining, lastFrame } from './liveColors';
import { openPlayer, playingBrowser } from './playedSound';

type Model = 'kavri1k' | 'kavri8k' | 'screens';

interface SimulatedPage {
  simulator: { companion: { isRunning: boolean; effect: string } };
}

// These options hold for the whole file; the last test depends on them, as they pick the shared
// tab by its title and leave the sound unmuted.
test.use({ launchOptions: playingBrowser });

async function openMusic(page: Page, device: Model, query = '') {
  await page.goto(`?devices=${device}${query}#/lighting`);
  await page.getByText('Musical Rhythm').click({ timeout: 20_000 });
}

/**
 * Exact, because a name given as a string would otherwise also match as part of a longer one.
 */
const mode = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

for (const device of ['kavri1k', 'kavri8k'] as const)
  test(`every mode dances on the keys of ${device} and on the screen`, async ({ page }) => {
    await openMusic(page, device);
    const tiles = page.locator('.tiles button');
    await expect(tiles).toHaveCount(12);
    const names = await tiles.allTextContents();
    for (const name of names) {
      await mode(page, name.trim()).click();
      await expect(mode(page, name.trim())).toHaveAttribute('aria-pressed', 'true');
      // A set keeps equal frames from counting twice, so a mode that freezes on one picture stays
      // at size 1 and fails. Frames without 84 entries or without colour are left out; the mode
      // passes at its third distinct picture.
      const pictures = new Set<string>();
      await expect
        .poll(
          async () => {
            const keys = await lastFrame(page, device);
            if (keys.length === 84 && isColoured(keys)) pictures.add(JSON.stringify(keys));
            return pictures.size;
          },
          { message: `${name} moves`, intervals: [50] },
        )
        .toBeGreaterThan(2);
      await expect.poll(() => isShining(page)).toBe(true);
    }
    await page.getByText('Main Panel Lighting Effects').click();
    await expect
      .poll(() => page.evaluate(() => (window as never as SimulatedPage).simulator.companion.effect))
      .toBe('');
    await expectRest(page, device);
  });

test('what the companion was left drawing ends when the lighting page opens', async ({ page }) => {
  await page.goto('?devices=kavri8k#/custom-keys');
  // With an argument it sets the effect, without one it only reads it: undefined falls through ??
  // to the present value.
  const effect = (started?: string) =>
    page.evaluate((wanted) => {
      const { companion } = (window as never as SimulatedPage).simulator;
      return (companion.effect = wanted ?? companion.effect);
    }, started);
  const lighting = page.getByRole('link', { name: 'Lighting' });
  await lighting.waitFor();
  // Set while another view is open, so that opening the lighting page is what has to clear it.
  await effect('2&30&0&0&0');
  await lighting.click();
  await expect.poll(() => effect()).toBe('');
});

testLayouts('mode, strength and background are kept over a restart', async ({ page }) => {
  await openMusic(page, 'kavri8k');
  await mode(page, 'Dormant Volcano').click();
  await mode(page, 'Blue').click();
  const amplitude = page.getByRole('group', { name: 'Amplitude' });
  await amplitude.hover();
  await page.mouse.wheel(0, -100);
  await expect(amplitude).toContainText('51%');

  await page.reload();
  await page.getByText('Musical Rhythm').click({ timeout: 20_000 });
  await expect(mode(page, 'Dormant Volcano')).toHaveAttribute('aria-pressed', 'true');
  await expect(mode(page, 'Blue')).toHaveAttribute('aria-pressed', 'true');
  await expect(amplitude).toContainText('51%');
  // Restored buttons alone prove little: a frame on the keys must hold the blue too, read from the
  // fourth value of an entry.
  await expect
    .poll(async () => (await lastFrame(page, 'kavri8k')).some(([, , , blue]) => blue === 254))
    .toBe(true);
});

test('a missing companion is told and found again', async ({ page }) => {
  const runs = (isRunning: boolean) =>
    page.evaluate((wanted) => {
      (window as never as SimulatedPage).simulator.companion.isRunning = wanted;
    }, isRunning);
  await openMusic(page, 'kavri8k', '&companion=off&installer=https://maker.example/companion.exe');
  const download = page.getByRole('button', { name: 'Download Plugin' });
  await expect(download).toBeVisible();
  // The start is picked up by Refresh, while the stop further down has to be noticed without a
  // click.
  await runs(true);
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.poll(() => isShining(page)).toBe(true);
  await runs(false);
  await expect(download).toBeVisible();
  await expect(mode(page, 'Dormant Volcano')).toBeVisible();
  await expect.poll(() => isShining(page)).toBe(false);
});

test('the keys follow what the computer plays, without the companion', async ({ page, context, baseURL }) => {
  const { play, close } = await openPlayer(context, baseURL!);
  await openMusic(page, 'kavri1k', '&companion=off');
  // Nothing is offered that can't be had.
  await expect(page.getByRole('button', { name: 'Download Plugin' })).toHaveCount(0);
  await page.getByRole('button', { name: "Use this computer's sound" }).click();
  await play(0.5);
  await expect.poll(async () => isColoured(await lastFrame(page, 'kavri1k'))).toBe(true);
  // Silence in between shows that the colours follow the sound; a loud step alone would also pass
  // with an effect that ignores it.
  await play(0);
  await expect.poll(async () => isColoured(await lastFrame(page, 'kavri1k'))).toBe(false);
  await play(0.5);
  await expect.poll(async () => isColoured(await lastFrame(page, 'kavri1k'))).toBe(true);

  // Ended where it plays, the sharing ends here too.
  await close();
  await expect(page.getByText("The music plug-in isn't running")).toBeVisible();
});
