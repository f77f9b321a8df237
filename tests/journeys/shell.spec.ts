/*
 * Covers what surrounds the single views: where an address leads, settings that last or are
 * written, use of the tabs by keyboard, and the reset. Labels and places differ between the
 * layouts, so steps shared by them match several names or branch on the layout.
 */
import { expect, test, testLayouts, type Page } from './journey';

const SET_GAME_MODE = 0x21;

testLayouts('a view that the keyboard does not offer leads home', async ({ page }) => {
  await page.goto('?devices=kavri8k#/performance');
  await expect(page.getByRole('article')).toHaveCount(1);
  await expect(page).toHaveURL(/#\/$/);
});

testLayouts('language and theme survive a restart', async ({ page, context, layout }) => {
  const open = async (tab: Page) => {
    await tab.goto('?devices=kavri8k#/settings');
    // In this layout the settings sit behind a tab, whose name is looked up in two languages,
    // since the second visit starts in Turkish.
    if (layout === 'tech') await tab.getByRole('tab', { name: /^Sistem|System/i }).click();
  };
  await open(page);
  await page.getByRole('radio', { name: 'Dark Theme' }).click();
  await expect(page.locator('html')).toHaveClass(/dark/);
  await page.locator('.language').click();
  await page.getByText('Türkçe').click();
  await expect(page.getByRole('radio', { name: 'Koyu Tema' })).toBeVisible();
  // A new page in the same context still finds the stored data, so closing this one works as a
  // restart.
  await page.close();

  const next = await context.newPage();
  await open(next);
  await expect(next.getByRole('radio', { name: 'Koyu Tema' })).toBeChecked();
  await expect(next.locator('html')).toHaveClass(/dark/);
  await expect(next.locator('html')).toHaveAttribute('lang', 'tr-TR');
});

test('settings opened on their own page lead home', async ({ page }) => {
  await page.goto('?devices=kavri8k#/settings');
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/#\/$/);
});

testLayouts('a setting moved back and forth is written once, as it was left', async ({ page }) => {
  await page.goto('?devices=kavri1k#/settings');
  await page.getByText(/^(Device Settings|Keys)$/).click();
  // In the page itself: between clicks from outside, a busy machine would let the setting come to rest.
  await page
    .getByRole('radio', { name: /^[1-5] Level$/ })
    .evaluateAll((levels) => [5, 1, 4, 2].forEach((level) => (levels[level - 1] as HTMLElement).click()));
  // The clicks go 5, 1, 4, 2, and the result must be [1, 2]: one command received, and 2 at index
  // 4 of the game mode. A count of 4 would mean that every click was sent.
  const written = () =>
    page.evaluate((command) => {
      const { kavri1k } = window.simulator;
      return [kavri1k.received(command).length, kavri1k.memory.gameMode[4]];
    }, SET_GAME_MODE);
  await expect.poll(written).toEqual([1, 2]);
});

test('tabs are reached and chosen with the keyboard', async ({ page }) => {
  await page.goto('?devices=magnetic#/performance');
  await page.getByRole('radio', { name: 'Custom' }).focus();
  // Goes back from the radio button to the tabs; the arrow then moves along them and Enter
  // chooses.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Dead Zone Settings' })).toBeVisible();
});

testLayouts('a reset of all settings is confirmed once the page has started anew', async ({ page, told }) => {
  await page.goto('?devices=kavri8k#/settings');
  await page.getByText(/^(system|Device Settings)$/i).click();
  await page.getByRole('button', { name: /^Reset All/ }).click();
  const question = page.getByRole('dialog');
  await expect(question).toContainText('Are you sure you want to reset?');
  await question.getByRole('button', { name: 'Confirm' }).click();
  await told('Operation successful!!!');
});
