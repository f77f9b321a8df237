/*
 * Checks the frame of the tech layout: its navigation, the room it leaves for the keys, the
 * profile menu beside the profiles page, settings per profile and dropped files. Page helpers such
 * as cards and activeEntry read what the user sees, while slot reads the simulated keyboard and so
 * proves that a switch really arrived there. The tests build up their profiles by clicks, so later
 * steps rely on the order of earlier ones.
 */
import { readFile } from 'node:fs/promises';
import { expect, test, type Page } from './journey';
import { switchTo } from './profileList';

test.use({ layout: 'tech' });

const Q = 33;
const slot = (page: Page) => page.evaluate((at) => window.simulator.kavri8k.slot(at), Q);
const cards = (page: Page) => page.getByRole('main').getByRole('listitem');
const activeEntry = (page: Page) => page.locator('aside nav .active');

/** Opens the profiles of the header's menu, as the pointer does. */
async function openMenu(page: Page) {
  // The pointer first goes to a corner of main, as a button it already rests on wouldn't be
  // entered anew.
  await page.getByRole('main').hover({ position: { x: 5, y: 5 } });
  await page.locator('.profiles > button').hover();
  await expect(page.locator('.profiles .list')).toBeVisible();
}

test('a card leads to the keys, and back finds the way', async ({ page }) => {
  await page.goto('?devices=kavri8k,mouse');
  const mouse = page.getByRole('article').filter({ hasText: 'ZEMTO' });
  await expect(mouse).toContainText('not supported');
  await expect(mouse.getByRole('button')).toBeDisabled();

  await page.getByRole('button', { name: 'KAVRI 8K' }).click();
  await expect(activeEntry(page)).toHaveAccessibleName('Button settings');
  await page.getByRole('link', { name: 'Keyboard settings' }).click();
  await expect(activeEntry(page)).toHaveAccessibleName('Keyboard settings');
  await page.goBack();
  await expect(activeEntry(page)).toHaveAccessibleName('Button settings');
});

test('the frame makes room for the keys, and takes it back', async ({ page }) => {
  await page.goto('?devices=kavri8k#/custom-keys');
  // Gives the width of Q at a window width, once the animations have ended. Ten frames in a row
  // are measured; a second value in the set would mean that the size still swings.
  const keyWidth = async (width: number) => {
    await page.setViewportSize({ width, height: 1024 });
    // The side bar moves for a while.
    await expect.poll(() => page.evaluate(() => document.getAnimations().length)).toBe(0);
    const widths = await page.locator(`.keys [data-value="${Q}"]`).evaluate(async (key) => {
      const seen = new Set<number>();
      for (let frame = 0; frame < 10; frame++) {
        seen.add(key.getBoundingClientRect().width);
        await new Promise(requestAnimationFrame);
      }
      return [...seen];
    });
    expect(widths, `The keys keep their size at ${width}`).toHaveLength(1);
    return widths[0]!;
  };
  const name = page.getByRole('navigation').getByText('Button settings');
  const notice = page.getByRole('alert').filter({ hasText: 'Window size is too small' });

  // The name in the side bar goes at 1695, one pixel below a width that still shows it, and the
  // keys stay as large as before. At 1100 they shrink, and at 973 the notice appears.
  const wide = await keyWidth(1696);
  await expect(name).toBeVisible();
  expect(await keyWidth(1695)).toBe(wide);
  await expect(name).toBeHidden();
  const narrow = await keyWidth(1100);
  expect(narrow).toBeLessThan(wide);
  await expect(notice).toBeHidden();
  await keyWidth(973);
  await expect(notice).toBeVisible();

  // On the way back, 1100 and 1696 must give the same sizes again, whatever came in between.
  expect(await keyWidth(1100)).toBe(narrow);
  await expect(notice).toBeHidden();
  expect(await keyWidth(1696)).toBe(wide);
  await expect(name).toBeVisible();
});

test('the menu and the page of the profiles tell the same', async ({ page }) => {
  await page.goto('?devices=kavri8k#/custom-keys');
  await page.locator(`.keys [data-value="${Q}"]`).click();
  await page.getByRole('tabpanel').getByRole('button', { name: 'A', exact: true }).click();
  // The binding has to reach the first profile before others are made: it is what tells the
  // profiles apart below.
  await expect.poll(() => slot(page)).toEqual([2, 0, 4, 0]);

  await openMenu(page);
  const create = page.locator('.profiles').getByRole('button', { name: 'Create configuration' });
  await create.click();
  await create.click();
  await expect(page.locator('.profiles .profile')).toHaveCount(3);
  await page.getByRole('link', { name: 'My configuration' }).click();
  await expect(cards(page)).toHaveCount(3);

  const choose = async (index: number, entry: string) => {
    await cards(page).nth(index).getByRole('button', { name: 'Action' }).click();
    await page.locator('.n-dropdown-option').filter({ hasText: entry }).click();
  };
  // Three cards are there now: the second is renamed and the third deleted, which leaves profile
  // and Work for the menu to list.
  await choose(1, 'Rename');
  await page.getByPlaceholder('Rename').fill('Work');
  await page.keyboard.press('Enter');
  await expect(cards(page).nth(1)).toContainText('Work');
  await choose(2, 'Delete');
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(cards(page)).toHaveCount(2);

  await openMenu(page);
  await expect(page.locator('.profiles .profile')).toHaveText(['profile', 'Work']);
  await page.locator('.profiles .profile').nth(1).click();
  await expect(cards(page).nth(1)).toContainText('Default configuration');
  // Work was given no binding, so Q reads zeros. Then main must have lost inert before a card in
  // it can be clicked again.
  await expect.poll(() => slot(page)).toEqual([0, 0, 0, 0]);
  await expect(page.getByRole('main')).not.toHaveAttribute('inert');
  await cards(page).nth(0).getByRole('button', { name: 'profile' }).click();
  await expect.poll(() => slot(page)).toEqual([2, 0, 4, 0]);
  await expect(page.locator('.profiles > button')).toHaveText('profile');
});

test('the settings are those of the active profile, and a change reaches no other', async ({ page }) => {
  await page.goto('?devices=magnetic#/settings');
  await page.getByRole('tab', { name: 'Keys' }).click();
  const lock = (name: string) => page.getByRole('switch', { name });
  // Each profile gets a lock that the other lacks, so a value leaking either way would show.
  await lock('Disable the Win Key').click();
  await switchTo(page, 1);
  await expect(lock('Disable the Win Key')).not.toBeChecked();
  await lock('Disable Alt + Tab').click();
  await switchTo(page, 0);
  await expect(lock('Disable the Win Key')).toBeChecked();
  await expect(lock('Disable Alt + Tab')).not.toBeChecked();
});

test('a dropped profile is taken from among other files', async ({ page, told }) => {
  await page.goto('?devices=kavri8k#/profiles');
  // Works without an index because there is a single card; with two, the click would fail as
  // ambiguous.
  await cards(page).getByRole('button', { name: 'Action' }).click();
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.locator('.n-dropdown-option').filter({ hasText: 'Export' }).click(),
  ]);
  const profile = await readFile(await download.path(), 'utf8');

  const drop = async (files: [name: string, content: string][]) => {
    // The events need a DataTransfer that lives in the page, so the files are built there and
    // handed on as a handle.
    const data = await page.evaluateHandle((files) => {
      const transfer = new DataTransfer();
      for (const [name, content] of files) transfer.items.add(new File([content], name));
      return transfer;
    }, files);
    const zone = page.getByText('Drag and drop configuration here');
    await zone.dispatchEvent('dragenter', { dataTransfer: data });
    await zone.dispatchEvent('drop', { dataTransfer: data });
  };
  // A file that is no profile must fail and add nothing. The next drop holds the profile second,
  // so the text file before it has to be passed over.
  await drop([['picture.png', 'PNG']]);
  await told('Import failed');
  await expect(cards(page)).toHaveCount(1);
  await drop([
    ['notes.txt', 'Buy milk'],
    ['profile.json', profile],
  ]);
  await told('Imported successfully');
  await expect(cards(page)).toHaveCount(2);
});
