/*
 * Checks that profiles are made, switched, renamed, copied, deleted, exported and imported without
 * losing what the user bound. The usual proof is one key: bindA binds Q to A in one profile, so
 * the page (shown) and the simulated keyboard's memory (slot) tell that profile from a fresh one.
 * Failed sends, added latency and reloads are used to break a switch or a write midway.
 */
import { expect, test, testLayouts, type Page } from './journey';
import { choose, chooseImport, create, expectActive, menu, profile, showList, switchTo } from './profileList';

/**
 * Serves both as the slot number in the keyboard's memory and as the data-value of the key on the
 * page.
 */
const Q = 33;
const SET_LED_EFFECT = 0x23;

const slot = (page: Page, device: 'kavri8k' | 'magnetic' = 'kavri8k') =>
  page.evaluate(([at, name]) => window.simulator[name].slot(at), [Q, device] as const);
const shown = (page: Page) => page.locator(`.keys [data-value="${Q}"]`);

async function open(page: Page) {
  await page.goto('?devices=kavri8k#/custom-keys');
  await expectActive(page, 0);
}

/**
 * Waits until the keyboard holds the binding, [2, 0, 4, 0] for A; a key left as it was reads [0,
 * 0, 0, 0]. Q stays selected afterwards, so a caller can bind it again without clicking it.
 */
async function bindA(page: Page, device?: Parameters<typeof slot>[1]) {
  await shown(page).click();
  await page.getByRole('tabpanel').getByRole('button', { name: 'A', exact: true }).click();
  await expect.poll(() => slot(page, device)).toEqual([2, 0, 4, 0]);
}

testLayouts(
  'four profiles are kept, switched, and left whole by a switch that fails',
  async ({ page, told }) => {
    await open(page);
    // One profile is there from the start, so three creations fill the four places and the next is
    // refused.
    for (const count of [2, 3, 4]) {
      await create(page);
      await expect(page.locator('.profiles .profile')).toHaveCount(count);
    }
    await create(page);
    await expect(page.getByText('has exceeded the limit')).toBeVisible();
    await page.keyboard.press('Escape');

    // The switch follows the change at once: nothing may get lost between them.
    await bindA(page);
    await switchTo(page, 1);
    await expect(shown(page)).toHaveText('Q');
    // Read once, without polling: by the time the profile is marked active, the keyboard must
    // already hold its keys.
    expect(await slot(page)).toEqual([0, 0, 0, 0]);

    // Four sends of this command fail, which breaks the switch back to the first profile.
    await page.evaluate((command) => {
      window.simulator.kavri8k.failSends({ command, count: 4 });
    }, SET_LED_EFFECT);
    // choose rather than switchTo, as the profile must not become active.
    await choose(page, 0);
    await told('Failed to write the profile');
    await expect.poll(() => slot(page)).toEqual([0, 0, 0, 0]);
    await expectActive(page, 1);
    await page.reload();
    await expectActive(page, 1);
    await switchTo(page, 0);
    await expect(shown(page)).toHaveText('A');
    expect(await slot(page)).toEqual([2, 0, 4, 0]);
  },
);

testLayouts('a switch that ends with the page loses neither profile', async ({ page }) => {
  await open(page);
  await bindA(page);
  await create(page);
  await expect(page.locator('.profiles .profile')).toHaveCount(2);

  // Slows the simulated keyboard so that the reload comes while the switch is under way. The zeros
  // polled for show that Q of the new profile has arrived, yet after the reload the first profile
  // is active again and its A is back.
  await page.evaluate(() => (window.simulator.kavri8k.latency = 30));
  await choose(page, 1);
  await expect.poll(() => slot(page)).toEqual([0, 0, 0, 0]);
  await page.reload();
  await expectActive(page, 0);
  await expect(shown(page)).toHaveText('A');
  expect(await slot(page)).toEqual([2, 0, 4, 0]);

  await switchTo(page, 1);
  await expect(shown(page)).toHaveText('Q');
});

testLayouts('a change right before the page is reloaded reaches the keyboard', async ({ page }) => {
  await open(page);
  await page.evaluate(() => (window.simulator.kavri8k.latency = 100));
  // bindA would wait for the write to arrive; here the reload has to follow the click directly.
  await shown(page).click();
  await page.getByRole('tabpanel').getByRole('button', { name: 'A', exact: true }).click();
  await page.reload();
  await expect(shown(page)).toHaveText('A');
  expect(await slot(page)).toEqual([2, 0, 4, 0]);
});

testLayouts('a profile travels in a file', async ({ page, told }) => {
  await open(page);
  await bindA(page);
  // The wait is set up before the click, or a quick download could be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), menu(page, 0, 'Export')]);
  expect(download.suggestedFilename()).toBe('profile.json');
  const file = await download.path();

  await create(page);
  await switchTo(page, 1);
  await expect(shown(page)).toHaveText('Q');

  const chooser = page.waitForEvent('filechooser');
  await chooseImport(page);
  await (await chooser).setFiles(file);
  await told('Imported successfully');
  // The import is added behind the two present profiles, at index 2.
  await switchTo(page, 2);
  await expect(shown(page)).toHaveText('A');
  expect(await slot(page)).toEqual([2, 0, 4, 0]);
});

test('the menu of a profile opens by every means, with the side bar closed too', async ({ page }) => {
  await page.setViewportSize({ width: 1366, height: 768 });
  await open(page);
  const profiles = page.locator('.profiles .profile');
  const entry = (text: string) => page.locator('.n-dropdown-option').filter({ hasText: text });

  await profile(page, 0).click({ button: 'right' });
  // The sole profile can't be deleted, so Delete is missing until the copy exists.
  await expect(entry('Delete')).toHaveCount(0);
  await entry('Copy').click();
  await expect(profiles).toHaveCount(2);

  await menu(page, 1, 'Rename');
  await page.getByPlaceholder('Rename').fill('Work');
  await page.keyboard.press('Enter');
  await expect(profile(page, 1)).toHaveAccessibleName('Work');
  await expect(page.getByPlaceholder('Rename')).toBeHidden();

  await profile(page, 1).focus();
  await expect(page.locator('.n-tooltip').filter({ hasText: 'Work' })).toBeVisible();
  // Tab goes from the profile to its menu button, and four steps down reach Delete.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(entry('Delete')).toBeVisible();
  for (let step = 0; step < 4; step++) await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(profiles).toHaveCount(1);
});

testLayouts('a profile is lost only after a question that names it', async ({ page, told }) => {
  // Waits for the dialog to go, so that the next step doesn't meet it.
  const answer = async (question: string, button: 'Cancel' | 'Confirm') => {
    const dialog = page.locator('.n-dialog').filter({ hasText: question });
    await dialog.getByRole('button', { name: button }).click();
    await expect(dialog).toHaveCount(0);
  };
  await open(page);
  await create(page);
  await expect(page.locator('.profiles .profile')).toHaveCount(2);
  await menu(page, 1, 'Rename');
  await page.getByPlaceholder(/^(profile|Rename)$/).fill('Work');
  await page.keyboard.press('Enter');
  await menu(page, 1, 'Delete');
  await answer('Delete the profile “Work”?', 'Cancel');
  await showList(page);
  await expect(profile(page, 1)).toHaveText(/Work/);
  await menu(page, 1, 'Delete');
  await answer('Delete the profile “Work”?', 'Confirm');
  await showList(page);
  await expect(page.locator('.profiles .profile')).toHaveCount(1);

  // A keyboard with profiles of its own runs the one that an import replaces.
  await page.goto('?devices=magnetic#/custom-keys');
  await bindA(page, 'magnetic');
  const [download] = await Promise.all([page.waitForEvent('download'), menu(page, 0, 'Export')]);
  const file = await download.path();
  // S sets the key apart from the exported A: a cancelled import leaves S, a confirmed one brings
  // A back.
  await page.getByRole('tabpanel').getByRole('button', { name: 'S', exact: true }).click();
  await expect(shown(page)).toHaveText('S');
  const importFile = async () => {
    const chooser = page.waitForEvent('filechooser');
    await chooseImport(page);
    await (await chooser).setFiles(file);
  };
  await importFile();
  await answer('Replace the profile “profile”', 'Cancel');
  await expect(shown(page)).toHaveText('S');
  await importFile();
  await answer('Replace the profile “profile”', 'Confirm');
  await told('Imported successfully');
  await expect(shown(page)).toHaveText('A');
});

test('a double click renames any profile, also one that it switches to first', async ({ page }) => {
  await open(page);
  await create(page);
  // The first click of the pair also switches to this profile, so the rename field has to come
  // through that switch and keep the focus.
  await profile(page, 1).dblclick();
  const name = page.getByPlaceholder('profile');
  await expect(name).toBeFocused();
  await name.fill('Work');
  await page.keyboard.press('Enter');
  await expect(profile(page, 1)).toHaveAccessibleName('Work');
  await expectActive(page, 1);
});
