/*
 * Drives the keyboard's performance, advanced-key and trigger pages in a browser and then checks
 * the bytes that end up in a simulated keyboard. The simulator hangs on the page's window, so the
 * helpers reach it through `page.evaluate` and bring its memory back as plain arrays that compare
 * directly with literals. Most settings are written some time after the control changes, which is
 * why those bytes are polled; after a save, the closed dialog is awaited first and the bytes are
 * read once.
 */
import { expect, testLayouts, type Page } from './journey';

interface SimulatedPage {
  simulator: Record<'magnetic' | 'analog', Magnetic>;
}

interface Magnetic {
  memory: Record<'travel' | 'dks' | 'triggers', Uint8Array>;
  slot: (slot: number) => Uint8Array;
  move: (slot: number, travel: number) => void;
}

/**
 * Positions of the keys in the simulator's memory; A to G stand in one row and so have consecutive
 * numbers.
 */
const [W, A, S, D, F, G] = [34, 49, 50, 51, 52, 53];
/**
 * USB HID usage codes, which count the letters from A = 4; they are not slots, so F is 9 here and
 * 52 above.
 */
const [USAGE_B, USAGE_C, USAGE_D, USAGE_F] = [5, 6, 7, 9];

/**
 * The callback runs in the browser and can't see variables of the test, so the area, start and
 * length travel as an argument; `as const` keeps them a tuple with the area's literal type.
 */
const bytesOf = (page: Page, area: 'travel' | 'dks' | 'triggers', start: number, length: number) =>
  page.evaluate(
    ([name, from, count]) => [
      ...(window as never as SimulatedPage).simulator.magnetic.memory[name].subarray(from, from + count),
    ],
    [area, start, length] as const,
  );
const slotOf = (page: Page, slot: number) =>
  page.evaluate((at) => [...(window as never as SimulatedPage).simulator.magnetic.slot(at)], slot);
/**
 * Each slot has eight bytes, so A begins at 49 * 8 = 392. Distances are in hundredths of a
 * millimetre, low byte first: 30, 0 is 0.30 mm.
 */
const travelOf = (page: Page, slot: number) => bytesOf(page, 'travel', slot * 8, 8);

/**
 * The same letters also appear among the characters of the tab panel, so each helper searches only
 * its own part of the page; `exact` keeps A from matching longer names that contain it.
 */
const keyOf = (page: Page, name: string) => page.locator('.keys').getByRole('button', { name, exact: true });
const character = (page: Page, name: string) =>
  page.getByRole('tabpanel').getByRole('button', { name, exact: true });

testLayouts('a key at 0.3 mm with rapid trigger, then four keys at once', async ({ page }) => {
  await page.goto('?devices=magnetic#/performance');
  await keyOf(page, 'A').click();
  const trip = page.getByRole('slider', { name: 'Trigger Distance' });
  await trip.focus();
  // Ninety steps of 0.01 mm lead from the default 1.20 mm to 0.30 mm: ArrowUp makes this value
  // smaller.
  for (let step = 0; step < 90; step++) await trip.press('ArrowUp');
  await expect(page.getByText('0.30 mm')).toBeVisible();
  await page.getByRole('switch', { name: 'Fast Trigger', exact: true }).click();
  await expect.poll(() => travelOf(page, A)).toEqual([1, 0, 30, 0, 100, 0, 100, 0]);
  await expect(keyOf(page, 'A')).toContainText('0.3');

  // The controls show the key that was added last; leaving the page writes what still waits.
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('button', { name: 'WASD' }).press('Enter');
  await expect(page.getByRole('region', { name: 'Current selection' }).locator(':focus')).toBeVisible();
  await page.getByRole('switch', { name: 'Fast Trigger', exact: true }).click();
  await page.getByRole('link', { name: 'Trigger settings' }).click();
  // A held 30 before and now gets 120 like the others, because one set of values, that of the key
  // added last, goes to the whole selection.
  for (const slot of [W, A, S, D])
    await expect.poll(() => travelOf(page, slot)).toEqual([1, 0, 120, 0, 100, 0, 100, 0]);
});

testLayouts(
  'the arrow keys walk through the travel modes, however slowly they are written',
  async ({ page }) => {
    await page.goto('?devices=magnetic#/performance');
    await page.evaluate(() => (window.simulator.magnetic.latency = 30));
    const mode = (name: string) => page.getByRole('radio', { name });
    await mode('Custom').focus();
    for (const name of ['Office Mode', 'Beginner Mode', 'Game Mode']) {
      await page.keyboard.press('ArrowDown');
      // The next ArrowDown starts from the focused radio, so focus has to arrive first. A slow
      // write that redrew the group and lost the focus would show here.
      await expect(mode(name)).toBeFocused();
    }
    // Game Mode's values, 0.50 mm among them, must be what remains after the writes of the modes
    // passed on the way.
    await expect.poll(() => travelOf(page, A)).toEqual([1, 0, 50, 0, 160, 0, 160, 0]);
    await expect(mode('Game Mode')).toBeChecked();
  },
);

testLayouts('dead zones grow and shrink by hundredths', async ({ page }) => {
  await page.goto('?devices=magnetic#/performance');
  await page.getByRole('tab', { name: 'Advanced Settings' }).click();
  await page.getByRole('switch', { name: 'Dead Zone Settings' }).click();
  const more = page.getByRole('button', { name: 'Top Dead Zone +' });
  await more.click();
  await expect(page.getByText('0.31 mm')).toBeVisible();
  await page.getByRole('slider', { name: 'Bottom Dead Zone' }).press('ArrowLeft');
  await expect(page.getByText('0.29 mm')).toBeVisible();
  // One click has already led from 0.30 to 0.31 mm; nineteen more end at 0.50 mm, the upper limit,
  // where the button switches off.
  for (let step = 0; step < 19; step++) await more.click();
  await expect(page.getByText('0.50 mm')).toBeVisible();
  await expect(more).toBeDisabled();
});

// The same depth of 170 is shown with two decimals for one keyboard and with three for the other.
for (const [device, shown] of [
  ['magnetic', '1.70 mm'],
  ['analog', '1.700 mm'],
] as const)
  testLayouts(`a calibration of ${device} follows each stroke until it is saved`, async ({ page }) => {
    await page.goto(`?devices=${device}#/performance`);
    await page.getByRole('button', { name: 'Switch Calibration' }).click();
    const dialog = page.getByRole('dialog', { name: 'Travel Calibration' });
    const move = (slot: number, travel: number) =>
      page.evaluate(
        ([name, key, depth]) => (window as never as SimulatedPage).simulator[name].move(key, depth),
        [device, slot, travel] as const,
      );
    await expect(dialog.getByText('Wait for key press')).toBeVisible();
    // The dialog stands before the keyboard has answered the start, and a move until then is not reported again.
    await expect(async () => {
      // The move belongs inside the retried block, since waiting longer for an unreported one
      // would not help. The short inner timeout ends a failed attempt early enough for many more
      // within the 30 seconds.
      await move(F, 170);
      await expect(dialog.getByText(shown)).toBeVisible({ timeout: 1000 });
    }).toPass({ timeout: 30_000 });
    // 170 is half of the full stroke of 340. The key counts as calibrated only after the full
    // stroke below.
    await expect(dialog.locator(`[data-value="${F}"] .travel`)).toHaveAttribute('style', /height: 50%/);
    await move(F, 340);
    await expect(dialog.getByText('1 / 84')).toBeVisible();
    await move(F, 0);
    // Pressing keys is what this is for: none of them may press a button of the page.
    await dialog.getByRole('button', { name: 'Clear Calibration' }).focus();
    // Enter or Space would press the focused button and clear the count, Escape could close the
    // dialog and F5 reload the page. That the count goes on to 2 below shows that none of this
    // happened.
    for (const key of ['Enter', 'Space', 'Escape', 'F5']) await page.keyboard.press(key);
    await move(S, 340);
    await expect(dialog.getByText('2 / 84')).toBeVisible();
    await dialog.getByRole('button', { name: 'Save Calibration' }).last().click();
    await expect(dialog).toBeHidden();
  });

testLayouts('a dynamic keystroke with four actions opens again as it was saved', async ({ page }) => {
  await page.goto('?devices=magnetic#/advanced-keys');
  await page.getByRole('button', { name: '(DKS)' }).click();
  await keyOf(page, 'F').click();
  await page.getByRole('button', { name: 'Continue' }).click();
  // Key 1 is already F, the key being bound, so the loop begins with Key 2.
  for (const [index, name] of ['B', 'C', 'D'].entries()) {
    await page.getByRole('button', { name: `Key ${index + 2}` }).click();
    await character(page, name).click();
  }
  const point = (action: number, name: string) => page.getByRole('button', { name: `${action}, ${name}` });
  await point(1, 'Key Start').click();
  await point(3, 'Lift When Pressed to Bottom').click();
  await point(4, 'Completed Lift').click();
  // Dragging from one point to a later one holds action 2 all the way between them, while the
  // clicks above set single points.
  await point(2, 'Key Start').dragTo(point(2, 'Lift When Pressed to Bottom'));
  await page.getByRole('button', { name: 'Save to Keyboard' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(await slotOf(page, F)).toEqual([8, 0, 0, 0]);
  expect(await bytesOf(page, 'dks', 0, 5)).toEqual([16, 30, 30, 16, 0]);
  // From byte 4 on, each action has a zero and then its usage code: F is at byte 5, B at 7, C at 9
  // and D at 11.
  expect(await bytesOf(page, 'dks', 5, 7)).toEqual([USAGE_F, 0, USAGE_B, 0, USAGE_C, 0, USAGE_D]);
  // One byte for each point of the stroke, from Key Start to Completed Lift. The low half has a
  // bit for each action that fires there, the high half one for each action held from there on. So
  // 0x21 is action 1 firing and action 2 held, 0x20 is action 2 still held at the bottom, 0x04 is
  // action 3 and 0x08 action 4.
  expect(await bytesOf(page, 'dks', 12, 4)).toEqual([0x21, 0x20, 0x04, 0x08]);

  // After a reload the editor has to rebuild the binding from what was stored, including the held
  // stretch of action 2 that passes through Key Bottom.
  await page.reload();
  await page.locator('.bindings li').getByRole('button').first().click();
  for (const [index, name] of ['F', 'B', 'C', 'D'].entries())
    await expect(page.getByRole('button', { name: `Key ${index + 1} ${name}` })).toBeVisible();
  await expect(point(2, 'Key Bottom')).toHaveAttribute('aria-pressed', 'true');
  await expect(point(1, 'Key Bottom')).toHaveAttribute('aria-pressed', 'false');
});

testLayouts('a key with three depths gets its travel back when the binding goes', async ({ page }) => {
  await page.goto('?devices=magnetic#/advanced-keys');
  await page.getByRole('button', { name: '(MPT)' }).click();
  await keyOf(page, 'G').click();
  await page.getByRole('button', { name: 'Continue' }).click();
  // No key is chosen between the clicks: each character goes to the next of the three depths.
  for (const name of ['B', 'C', 'F']) await character(page, name).click();
  await page.getByRole('button', { name: 'Depth 1 +' }).click();
  await page.getByRole('button', { name: 'Save to Keyboard' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(await slotOf(page, G)).toEqual([15, USAGE_B, USAGE_C, USAGE_F]);
  // The two deeper points are split into low and high byte: 2000 becomes 208, 7 and 3000 becomes
  // 184, 11.
  expect(await travelOf(page, G)).toEqual([1, 0, 61, 0, 2000 & 0xff, 2000 >> 8, 3000 & 0xff, 3000 >> 8]);

  await page.getByRole('button', { name: 'Delete: G' }).click();
  await page.getByRole('button', { name: 'Confirm', exact: true }).click();
  // Deleting brings back the default 1.20 mm in place of 61 and empties the bytes of the deeper
  // points.
  await expect.poll(() => travelOf(page, G)).toEqual([1, 0, 120, 0, 0, 0, 0, 0]);
});

testLayouts('a two-stage key triggers at its second stage and releases at its first', async ({ page }) => {
  await page.goto('?devices=magnetic#/trigger');
  await keyOf(page, 'A').click();
  await page.getByRole('button', { name: /^Two-stage trigger axis/ }).click();
  // T1 and T2 are in both radio groups, so the choice is made inside the named one.
  await page.getByRole('radiogroup', { name: 'Trigger point' }).getByText('T2').click();
  await page.getByRole('switch', { name: 'Fast Trigger' }).click();
  await page.getByRole('radiogroup', { name: 'Release point' }).getByText('T1').click();
  // Four bytes for each slot, so A begins at 49 * 4 = 196. The 2 comes from the chosen T2.
  await expect.poll(() => bytesOf(page, 'triggers', A * 4, 4)).toEqual([1, 2, 1, 1]);
  await expect(keyOf(page, 'A')).toContainText('T2/T1');
});
