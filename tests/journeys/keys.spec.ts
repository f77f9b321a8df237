/*
 * Drives the custom-keys page in a browser and compares what the keys show with the bytes that the
 * simulated keyboard holds. A click on a key selects it and a click on a character then writes to
 * the selected key, so the order of the two clicks matters; a drag does both at once. Slots are
 * read through the simulator, with a poll where the write may still be on its way.
 */
import { expect, test, testLayouts, type Page } from './journey';

async function open(page: Page) {
  await page.goto('?devices=kavri1k#/custom-keys');
  await expect(key(page, 'Q')).toBeVisible({ timeout: 20_000 });
}

/**
 * Finds a key by its current label, so it loses the key once that is remapped. slotKey finds the
 * same key whatever it shows.
 */
const key = (page: Page, name: string) => page.locator('.keys').getByRole('button', { name, exact: true });
const slotKey = (page: Page, slot: number) => page.locator(`.keys [data-value="${slot}"]`);
/**
 * Limited to the tab panel, because a key on the keyboard can bear the same name as a character.
 */
const character = (page: Page, name: string) =>
  page.getByRole('tabpanel').getByRole('button', { name, exact: true });
const layer = (page: Page, name: string) =>
  page.locator('.layers').getByRole('button', { name, exact: true });

/**
 * The bytes are spread into a plain array, which toEqual can compare with a literal one. Without
 * an area, the choice is left to the simulator.
 */
const slotOf = (page: Page, slot: number, area?: 'keys' | 'fnKeys') =>
  page.evaluate(([at, of]) => [...(window as never as SimulatedPage).simulator.kavri1k.slot(at, of)], [
    slot,
    area,
  ] as const);
interface SimulatedPage {
  simulator: { kavri1k: { slot: (slot: number, area?: 'keys' | 'fnKeys') => Uint8Array } };
}

const [Q, K, MUTE] = [33, 56, 15];

testLayouts('a key gets another character on each layer, and keeps it', async ({ page, told }) => {
  await page.goto('?devices=kavri1k');
  await page.getByRole('button', { name: 'KAVRI 1K', exact: true }).click();
  // No key is selected yet, so this click has to bring the message.
  await character(page, 'A').click();
  await told('Please select a key!');

  await key(page, 'Q').click();
  await character(page, 'A').click();
  await told('Operation successful!!!');
  await expect(slotKey(page, Q)).toHaveText('A');
  // The third byte follows the letter: 4 for A, 5 for B, 6 for C and 29 for Z in the tests below.
  expect(await slotOf(page, Q)).toEqual([2, 0, 4, 0]);

  await layer(page, 'Fn').click();
  await slotKey(page, K).click();
  await character(page, 'B').click();
  await expect(slotKey(page, K)).toHaveText('B');
  // The Fn layer is kept in an area of its own, so the normal slot of K would not show this write.
  await expect.poll(() => slotOf(page, K, 'fnKeys')).toEqual([2, 0, 5, 0]);
  await expect(slotKey(page, 1)).toHaveAttribute('aria-disabled', 'true');

  await page.reload();
  await expect(slotKey(page, Q)).toHaveText('A', { timeout: 20_000 });
  expect(await slotOf(page, Q)).toEqual([2, 0, 4, 0]);
  await layer(page, 'Fn').click();
  await expect(slotKey(page, K)).toHaveText('B');
});

test('the knob takes a function, and a reset of the normal layer takes everything back', async ({ page }) => {
  await open(page);
  // Read before the change, so that the test needs no fixed bytes for what the knob does at first.
  const factory = await slotOf(page, MUTE);
  await page.getByRole('button', { name: 'Mute', exact: true }).click();
  const reset = page.getByRole('button', { name: 'Reset', exact: true });
  await expect(reset).toBeDisabled();
  await page.getByRole('tab', { name: 'Special Characters' }).click();
  await character(page, 'Play /Pause').click();
  // Two buttons bear the name now: the character in the panel and the knob that took it.
  await expect(page.getByRole('button', { name: 'Play /Pause', exact: true })).toHaveCount(2);
  await expect.poll(() => slotOf(page, MUTE)).not.toEqual(factory);
  await expect(reset).toBeEnabled();

  await page.getByRole('button', { name: 'Normal Layer: Reset' }).click();
  await page.locator('.n-dropdown-option').click();
  // A reset leaves four zeros in the slot, and the knob shows its own name again.
  await expect.poll(() => slotOf(page, MUTE)).toEqual([0, 0, 0, 0]);
  await expect(page.locator('.knob').getByRole('button', { name: 'Mute', exact: true })).toBeVisible();
});

testLayouts('one click writes one key that is shown', async ({ page, told }) => {
  await open(page);
  const mute = page.getByRole('button', { name: 'Mute', exact: true });
  const factory = await slotOf(page, MUTE);
  await mute.click();
  // The change of layer drops the selection of Mute, so B finds no key to go to.
  await layer(page, 'Fn').click();
  await character(page, 'B').click();
  await told('Please select a key!');

  await layer(page, 'Normal Layer').click();
  await mute.click();
  // Selecting Q takes the selection from Mute; B must reach slot 33 and leave slot 15 alone.
  await key(page, 'Q').click();
  await character(page, 'B').click();
  await expect.poll(() => slotOf(page, Q)).toEqual([2, 0, 5, 0]);
  expect(await slotOf(page, MUTE)).toEqual(factory);

  await mute.click();
  await expect(page.locator('.keys .selected')).toHaveCount(0);
  await character(page, 'C').click();
  await expect.poll(() => slotOf(page, MUTE)).toEqual([2, 0, 6, 0]);
  expect(await slotOf(page, Q)).toEqual([2, 0, 5, 0]);
});

testLayouts('a character dragged onto a key is its new action, until the key is reset', async ({ page }) => {
  await open(page);
  await character(page, 'Z').dragTo(key(page, 'Q'));
  await expect(slotKey(page, Q)).toHaveText('Z');
  await expect.poll(() => slotOf(page, Q)).toEqual([2, 0, 29, 0]);

  await slotKey(page, Q).click({ button: 'right' });
  // Playwright clicks a locator only if it matches one element, so this also holds the menu to a
  // single option.
  await page.locator('.n-dropdown-option').click();
  await expect(slotKey(page, Q)).toHaveText('Q');
  expect(await slotOf(page, Q)).toEqual([0, 0, 0, 0]);
});

testLayouts('a key is remapped without a mouse', async ({ page }) => {
  await open(page);
  await key(page, 'Tab').focus();
  // The arrow moves the focus from Tab to its neighbour Q, and Enter selects it. The same two
  // presses later lead from A to B.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(slotKey(page, Q)).toHaveAttribute('aria-pressed', 'true');
  await character(page, 'A').focus();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect(slotKey(page, Q)).toHaveText('B');
});
