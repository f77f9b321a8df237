/*
 * Binds special behaviours to keys in the browser and reads the outcome from the simulated
 * keyboard's memory. bind chooses a type and its keys and leaves the drawer open, character fills
 * in what the type still needs, and save writes and waits until the drawer has closed. slotOf then
 * gives the four bytes of a key. The tests also leave the editor in various ways, to see what is
 * kept, asked or dropped.
 */
import { expect, testLayouts, type Page } from './journey';
import { choose, create, expectActive } from './profileList';

interface SimulatedPage {
  simulator: { kavri1k: { slot: (slot: number) => Uint8Array } };
}

/**
 * The bytes are spread into a plain array inside the page, so that they come back as one that
 * toEqual can compare with a literal.
 */
const slotOf = (page: Page, slot: number) =>
  page.evaluate((at) => [...(window as never as SimulatedPage).simulator.kavri1k.slot(at)], slot);

/**
 * Looks in the tab panel only, because a key of the same name can stand on the keyboard, too.
 */
const character = (page: Page, name: string) =>
  page.getByRole('tabpanel').getByRole('button', { name, exact: true });
const bindings = (page: Page) => page.locator('.bindings li');
const save = async (page: Page) => {
  await page.getByRole('button', { name: 'Save to Keyboard' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
};

/** Chooses a type and its keys on the keyboard, up to the open drawer. */
async function bind(page: Page, type: string, ...keys: string[]) {
  await page.getByRole('button', { name: type }).click();
  for (const name of keys) await page.locator('.keys').getByRole('button', { name, exact: true }).click();
  await page.getByRole('button', { name: 'Continue' }).click();
}

/**
 * Places of these keys in the keyboard's memory, where each takes four bytes from slot * 4 on.
 */
const [A, D, F, C, Z] = [49, 51, 52, 67, 65];

testLayouts(
  'four behaviours are bound, listed, edited and deleted, and survive a reload',
  async ({ page }) => {
    await page.goto('?devices=kavri1k#/advanced-keys');

    // There is nothing to delete yet.
    await page.getByRole('button', { name: '(TGL)' }).click();
    await page.locator('.keys').getByRole('button', { name: 'C', exact: true }).click();
    await page.getByRole('button', { name: 'Continue' }).click();
    await expect(page.getByRole('dialog').getByRole('button', { name: 'Delete' })).toBeHidden();
    await page.keyboard.press('Escape');

    // A pair takes two keys before Continue; the other types here take one.
    await bind(page, 'SOCD', 'A', 'D');
    await save(page);
    await bind(page, '(MT)', 'F');
    await character(page, 'B').click();
    await save(page);
    await bind(page, '(TGL)', 'C');
    await save(page);
    await bind(page, '(CB)', 'Z');
    await character(page, 'L-Ctrl').click();
    // V stands under another tab of the panel than L-Ctrl.
    await page.getByRole('button', { name: 'Regular keys' }).click();
    await character(page, 'V').click();
    await save(page);

    // Both keys of the pair hold the same four bytes.
    expect(await slotOf(page, A)).toEqual([11, 3, 4, 7]);
    expect(await slotOf(page, D)).toEqual([11, 3, 4, 7]);
    expect(await slotOf(page, F)).toEqual([9, 9, 5, 40]);
    expect(await slotOf(page, C)).toEqual([10, 6, 0, 0]);
    expect(await slotOf(page, Z)).toEqual([7, 224, 0, 25]);

    await page.reload();
    // Five keys are bound, but A and D share one entry.
    await expect(bindings(page)).toHaveCount(4);

    // The locator searches anew at each use. It finds the pair as long as this priority is set, so
    // after the change to another one the entry is reached by its delete button instead.
    const pair = bindings(page).filter({ hasText: 'Last Input Priority' });
    await pair.getByRole('button').first().click();
    await expect(page.locator('.keys .selected')).toHaveCount(2);
    // Escape answers the question first, and closes the editor only then.
    await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
    await page.keyboard.press('Escape');
    await expect(page.getByText('Confirm deletion?')).toBeHidden();
    await expect(page.getByRole('dialog')).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(page.getByRole('dialog')).toBeHidden();
    await expect(page.locator('.keys .selected')).toHaveCount(0);

    await pair.getByRole('button').first().click();
    await page.getByText('Absolute Key 2 Priority').click();
    await save(page);
    // Only the second byte differs from before, 2 instead of 3, and D has it as well although the
    // entry was edited as one.
    expect(await slotOf(page, D)).toEqual([11, 2, 4, 7]);

    await page.getByRole('button', { name: 'Delete: A, D' }).click();
    await page.getByRole('button', { name: 'Confirm', exact: true }).click();
    await expect(bindings(page)).toHaveCount(3);
    // The entry may leave the list before the memory is written, so this read is repeated until it
    // fits.
    await expect.poll(() => slotOf(page, A)).toEqual([0, 0, 0, 0]);
    expect(await slotOf(page, D)).toEqual([0, 0, 0, 0]);
  },
);

testLayouts(
  'changes in an open editor are asked about, unless it is left by its own button',
  async ({ page }) => {
    await page.goto('?devices=kavri1k#/advanced-keys');
    const editor = page.getByRole('dialog', { name: '(TGL)' });
    await expectActive(page, 0);
    await create(page);
    const question = page.getByText('Leave without saving them?');
    // Escape counts wherever the last click was.
    await page.getByRole('button', { name: '(TGL)' }).click();
    await page.locator('.keys').getByRole('button', { name: 'C', exact: true }).click();
    // No character has been chosen yet, so there is nothing to ask about.
    await page.keyboard.press('Escape');
    await expect(editor).toBeHidden();

    await bind(page, '(TGL)', 'C');
    await character(page, 'B').click();
    // With B chosen there is something to lose, and this click puts the last one outside the
    // editor.
    await page.locator('.keys').getByRole('button', { name: 'D', exact: true }).click();
    // Functions, so that each way is taken in its turn; plain calls would all start here.
    const ways = [
      () => page.keyboard.press('Escape'),
      () => choose(page, 1),
      () => page.getByRole('link', { name: /^(Custom Keys|Button settings)$/ }).click(),
    ];
    for (const leave of ways) {
      await leave();
      await expect(question).toBeVisible();
      // It has come to stay: the key that opens it doesn't close it.
      const stay = page.getByRole('button', { name: 'Cancel', exact: true }).last();
      // The last Cancel is the question's, as the editor can have one of its own.
      await expect(stay).toBeFocused();
      // A click on its words leaves the focus nowhere; the next Escape is still for the question.
      await question.click();
      await page.keyboard.press('Escape');
      await expect(question).toBeHidden();
      await expect(editor).toBeVisible();
    }
    await editor.getByRole('button', { name: /^(Cancel|Back)$/ }).click();
    await expect(editor).toBeHidden();
    await expect(question).toBeHidden();
  },
);

testLayouts('who saves a binding and goes on at once is asked nothing', async ({ page }) => {
  await page.goto('?devices=kavri1k#/advanced-keys');
  await bind(page, '(TGL)', 'C');
  await character(page, 'B').click();
  // The keyboard now answers slowly, so the link is clicked while the save is still under way.
  await page.evaluate(() => (window.simulator.kavri1k.latency = 50));
  await page.getByRole('button', { name: 'Save to Keyboard' }).click();
  await page.getByRole('link', { name: /^(Custom Keys|Button settings)$/ }).click();
  await expect(page).toHaveURL(/custom-keys/);
  // The view has been left, yet the write came to its end.
  expect(await slotOf(page, C)).toEqual([10, 5, 0, 0]);

  await page.goBack();
  await bindings(page).getByRole('button').first().click();
  // V is an unsaved change. Deleting the binding settles it, so the link leads away without a
  // question.
  await character(page, 'V').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Confirm', exact: true }).click();
  await page.getByRole('link', { name: /^(Custom Keys|Button settings)$/ }).click();
  await expect(page).toHaveURL(/custom-keys/);
  expect(await slotOf(page, C)).toEqual([0, 0, 0, 0]);
});

testLayouts('a binding that is being set up outlasts a cable that came loose', async ({ page, told }) => {
  await page.goto('?devices=kavri1k#/advanced-keys');
  await bind(page, '(TGL)', 'C');
  await character(page, 'B').click();
  await page.evaluate(() => window.simulator.kavri1k.unplug());
  await told('Disconnected!!!');
  // Losing the keyboard brings up a question. Cancel keeps the editor with its binding, which the
  // next line tries to save.
  await page.getByRole('button', { name: 'Cancel', exact: true }).last().click();
  await page.getByRole('button', { name: 'Save to Keyboard' }).click();
  await told('Disconnected!!!');

  // What else it does by now stays.
  await page.evaluate((slot) => {
    const { kavri1k } = window.simulator;
    // D changes while the cable is out, at bytes 204 to 207 (51 * 4 and on). Saving C afterwards
    // must not write back what the page had read for D before.
    kavri1k.memory.keys.set([2, 0, 5, 0], slot * 4);
    kavri1k.plug();
  }, D);
  // The page opens the returned keyboard in its own time, and a save before that would fail again.
  await expect.poll(() => page.evaluate(() => window.simulator.kavri1k.vendor.opened)).toBe(true);
  await page.getByRole('button', { name: 'Save to Keyboard' }).click();
  await told('Operation successful!!!');
  expect(await slotOf(page, C)).toEqual([10, 5, 0, 0]);
  expect(await slotOf(page, D)).toEqual([2, 0, 5, 0]);
  await expect(page).toHaveURL(/#\/$/);
});

testLayouts('without a mouse, a binding is made and deleted from where the focus was', async ({ page }) => {
  await page.goto('?devices=kavri1k#/advanced-keys');
  const type = page.locator('.type', { hasText: '(TGL)' });
  const binding = page.locator('.bindings .binding');
  await type.press('Enter');
  await page.locator('.keys').getByRole('button', { name: 'C', exact: true }).press('Enter');
  await page.getByRole('button', { name: 'Continue' }).press('Enter');
  await expect(page.getByRole('dialog')).toBeFocused();
  await page.getByRole('button', { name: 'Save to Keyboard' }).press('Enter');
  // Closing the drawer gives the focus back to the button that opened it.
  await expect(type).toBeFocused();

  await binding.press('Enter');
  await page.getByRole('button', { name: 'help' }).press('Enter');
  // The first Escape closes the help and the second one the editor; each returns the focus to
  // where it was opened.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'help' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(binding).toBeFocused();

  // The deleted row takes its buttons along: the nearest control is next.
  await page.getByRole('button', { name: 'Delete: C' }).press('Enter');
  await page.getByRole('button', { name: 'Confirm', exact: true }).press('Enter');
  await expect(binding).toBeHidden();
  await expect(page.locator('.advanced button').first()).toBeFocused();
});
