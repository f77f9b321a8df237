/*
 * Operates the mouse pages in a browser and compares the memory of a simulated mouse with what was
 * set. The simulator also plays the device's side: it changes the profile by itself, makes sends
 * fail and counts the commands it received. Several tests deal with questions left open when the
 * page or the profile changes beneath them, so they wait for the new state before checking that a
 * question is gone.
 */
import { expect, test, type Page } from './journey';
import { expectActive } from './profileList';
import { recordG } from './recordMacro';

interface SimulatedPage {
  simulator: {
    mouse: {
      memory: Record<'parameters' | 'buttons' | 'light' | 'macros', Uint8Array>;
      switchProfile: (profile: number) => void;
      received: (command: number) => Uint8Array[];
      failSends: (fault: { command: number; count: number }) => void;
    };
  };
}

/**
 * Exact, because Save would otherwise match Save and Select too.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const tab = (page: Page, name: string) => page.getByRole('tab', { name });
const open = (page: Page, route: string) => page.goto(`?devices=mouse#/mouse/${route}`);

/** Bytes that the mouse holds. */
const stored = (
  page: Page,
  area: 'parameters' | 'buttons' | 'light' | 'macros',
  start: number,
  end: number,
) =>
  page.evaluate(
    ([name, from, to]) => [
      ...(window as never as SimulatedPage).simulator.mouse.memory[name].subarray(from, to),
    ],
    [area, start, end] as const,
  );

test('a mouse button plays a recorded macro, another one a key, and a reset takes both back', async ({
  page,
  told,
}) => {
  await open(page, 'macro');
  await recordG(page);
  await button(page, 'Save').click();
  await told('Operation successful!!!');

  await page.getByRole('link', { name: 'Custom Keys' }).click();
  // The fourth callout; with four bytes for each button, its record is bytes 12 to 15.
  const forward = page.locator('.callout button').nth(3);
  await forward.click();
  await tab(page, 'Shortcut command').click();
  await button(page, 'M1').click();
  await button(page, 'Confirm').click();
  await told('Operation successful!!!');
  await expect(forward).toHaveText('M1');
  expect(await stored(page, 'buttons', 12, 16)).toEqual([6, 0, 0, 0]);

  // The middle button, clicked where it is on the mouse.
  await page.locator('.place.small').first().click();
  await tab(page, 'Special Keys').click();
  await button(page, 'L-Ctrl').click();
  await button(page, 'Save and Select').nth(1).click();
  await told('Operation successful!!!');
  // The middle button is the third record, so bytes 8 to 11 change while the macro in the next
  // four stays.
  expect(await stored(page, 'buttons', 8, 12)).toEqual([2, 1, 0, 0]);

  await button(page, 'Reset').click();
  await button(page, 'Confirm').click();
  await told('Operation successful!!!');
  await expect(forward).toHaveText('Mouse forward button');
  // Both records are back to plain mouse buttons, with the usual button bits: 4 for the middle one
  // and 16 for forward.
  expect(await stored(page, 'buttons', 8, 16)).toEqual([1, 1, 4, 0, 1, 1, 16, 0]);

  // A question goes with its page.
  await button(page, 'Reset').click();
  await page.goBack();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('an unsaved macro outlasts the profile button of the mouse, and only its own page asks about it', async ({
  page,
}) => {
  await open(page, 'macro');
  await recordG(page);
  await expectActive(page, 0);
  // The change comes from the device and not from a control of the page, so the page only hears of
  // it afterwards.
  await page.evaluate(() => (window as never as SimulatedPage).simulator.mouse.switchProfile(1));
  await expectActive(page, 1);
  // The two delay fields belong to the recorded key, so the unsaved macro is still in the editor.
  await expect(page.getByRole('textbox', { name: /^Delay/ })).toHaveCount(2);

  const question = page.getByText('Leave without saving them?');
  await page.getByRole('link', { name: 'Custom Keys' }).click();
  await expect(question).toBeVisible();
  await button(page, 'Confirm').click();
  await expect(page).toHaveURL(/mouse\/keys/);
  await page.getByRole('link', { name: 'Lighting Settings' }).click();
  // The address is checked first: until the page has changed, a missing question would prove
  // nothing.
  await expect(page).toHaveURL(/mouse\/lighting/);
  await expect(question).toBeHidden();
});

test('a question about a profile goes when the mouse changes to another one', async ({ page, told }) => {
  // Returns only once the page shows the new profile, so the checks after it don't look at the old
  // one.
  const changeTo = async (profile: number) => {
    await page.evaluate(
      (to) => (window as never as SimulatedPage).simulator.mouse.switchProfile(to),
      profile,
    );
    await expectActive(page, profile);
  };
  await open(page, 'macro');
  // Both profiles get a macro. The question is then asked about the one in profile 1, and the M1
  // seen after changing to profile 0 shows that this profile's own macro is untouched.
  for (const profile of [0, 1]) {
    await changeTo(profile);
    await recordG(page);
    await button(page, 'Save').click();
    await told('Operation successful!!!');
  }
  await button(page, 'Delete').first().click();
  await changeTo(0);
  await expect(button(page, 'Confirm')).toBeHidden();
  await expect(page.getByRole('button', { name: 'M1' })).toBeVisible();

  await page.getByRole('link', { name: 'Custom Keys' }).click();
  // Counts the reset commands that reached the mouse: none after the abandoned question, one after
  // the confirmed one.
  const received = () =>
    page.evaluate(() => (window as never as SimulatedPage).simulator.mouse.received(0x0f).length);
  await button(page, 'Reset').click();
  // The question must be open before the profile changes, or the check that it is hidden could
  // pass too early.
  await expect(button(page, 'Confirm')).toBeVisible();
  await changeTo(1);
  await expect(button(page, 'Confirm')).toBeHidden();
  expect(await received()).toBe(0);
  // Asked anew, it holds.
  await button(page, 'Reset').click();
  await button(page, 'Confirm').click();
  await told('Operation successful!!!');
  expect(await received()).toBe(1);
});

test('a mouse gets three sensitivity levels with colours of their own', async ({ page }) => {
  await open(page, 'dpi');
  await expect(page.getByText('5/8')).toBeVisible();
  // Runs for 5 and 4, so two deletions leave three levels.
  for (let level = 5; level > 3; level--) await button(page, 'Delete').last().click();
  for (const [index, [dpi, color]] of [
    ['650', '#112233'],
    ['1200', '#445566'],
    ['5000', '#778899'],
  ].entries()) {
    const field = page.getByRole('textbox', { name: `DPI${index + 1} X/Y axes` });
    await field.clear();
    await field.pressSequentially(dpi!);
    await field.blur();
    await page.getByLabel(`DPI${index + 1} Color settings`).fill(color!);
  }
  // One step of the slider is 50, which takes the first level from 650 to 600.
  await page.getByRole('slider', { name: 'DPI1 X/Y axes' }).press('ArrowLeft');
  await button(page, 'DPI3').click();

  // The three low bits stand for three levels, and the 2 is DPI3 counted from zero. Each level
  // then has two values of two bytes, low byte first, in units of 50: 12 is 600, 24 is 1200 and
  // 100 is 5000.
  await expect
    .poll(() => stored(page, 'parameters', 13, 27))
    .toEqual([0b111, 2, 12, 0, 12, 0, 24, 0, 24, 0, 100, 0, 100, 0]);
  // Three bytes of red, green and blue for each level, in the order of the levels.
  expect(await stored(page, 'parameters', 47, 56)).toEqual([
    0x11, 0x22, 0x33, 0x44, 0x55, 0x66, 0x77, 0x88, 0x99,
  ]);
});

test('a mouse gets another polling rate and light; a refused rate goes back', async ({ page, told }) => {
  await open(page, 'parameter');
  await button(page, '8K').click();
  await expect.poll(() => stored(page, 'parameters', 4, 5)).toEqual([6]);

  await page.getByRole('link', { name: 'Lighting Settings' }).click();
  await button(page, 'Breathing').click();
  await expect.poll(() => stored(page, 'light', 0, 1)).toEqual([2]);

  await page.getByRole('link', { name: 'Parameter Settings' }).click();
  // Set only now, so that the change to 8K above goes through and there is a stored rate to return
  // to.
  await page.evaluate(() =>
    (window as never as SimulatedPage).simulator.mouse.failSends({ command: 0xb1, count: 4 }),
  );
  await button(page, '1K').click();
  await told('Application failed');
  await expect(button(page, '8K')).toHaveAttribute('aria-pressed', 'true');
  // The page and the mouse have to agree: 8K is pressed again and its value 6 was never
  // overwritten.
  expect(await stored(page, 'parameters', 4, 5)).toEqual([6]);
});
