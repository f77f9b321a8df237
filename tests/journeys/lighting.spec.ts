/*
 * Operates the lighting page and follows each choice to three places: the reports that the
 * simulated keyboard received, the record in localStorage and the colours painted on the screen.
 * effectsWritten wraps an action and returns the effect reports that it caused, which lets tests
 * count writes as well as read them. Colours of single keys are read from the simulator's slots.
 * Later tests cover the side lights, the animations, the keyboard focus and the switch between
 * profiles.
 */
import { expect, test, testLayouts, type Page } from './journey';
import { isShining, shownChannels } from './liveColors';

interface SimulatedPage {
  simulator: Record<
    'kavri1k' | 'kavri8k' | 'screens',
    {
      received: (command: number) => Uint8Array[];
      slot: (slot: number, area: 'colours') => number[];
    }
  >;
}

const [SET_EFFECT, SET_COLOURS] = [0x23, 0x24];
/**
 * The content of a report starts at this index. In an effect report the mode comes first, then
 * red, green and blue.
 */
const HEADER = 8;

async function open(page: Page, device = 'kavri1k') {
  await page.goto(`?devices=${device}#/lighting`);
  await expect(effect(page, 'Static Bright')).toBeVisible({ timeout: 20_000 });
}

const effect = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * A preset is named by its colour code, as in #FF0000.
 */
const preset = (page: Page, color: string) => page.getByRole('button', { name: color, exact: true });
const slotKey = (page: Page, slot: number) => page.locator(`.keys [data-value="${slot}"]`);

/**
 * Returns every report so far with that command, so a test that wants new ones must compare with
 * an earlier count.
 */
const reports = (page: Page, command: number) =>
  page.evaluate(
    (wanted) =>
      (window as never as SimulatedPage).simulator.kavri1k.received(wanted).map((bytes) => [...bytes]),
    command,
  );

/** The effects written while something happens, until the program has come to rest. */
async function effectsWritten(page: Page, action: () => Promise<unknown>) {
  // The number of earlier reports is the place where the new ones begin in the slice below.
  const before = (await reports(page, SET_EFFECT)).length;
  await action();
  // An action that writes nothing fails here by timeout, so the result has at least one entry.
  await expect.poll(async () => (await reports(page, SET_EFFECT)).length).toBeGreaterThan(before);
  // Longer than a second write would wait behind the first.
  await page.waitForTimeout(1000);
  return (await reports(page, SET_EFFECT)).slice(before).map((bytes) => bytes.slice(HEADER));
}

/**
 * Looks through all values for the first with a ledEffect, so it depends on no storage key. Each
 * value has to be valid JSON; a stored null is passed over.
 */
const storedEffect = (page: Page) =>
  page.evaluate(
    () =>
      Object.values(localStorage)
        .map((text) => JSON.parse(text)?.ledEffect)
        .find(Boolean) as Record<string, number>,
  );

testLayouts('a colour is one write, the record and the keys on the screen follow', async ({ page }) => {
  await open(page);
  const written = await effectsWritten(page, () => preset(page, '#FF0000').click());
  expect(written).toHaveLength(1);
  // Mode 1 followed by full red; the record checked next holds the same four values under their
  // names.
  expect(written[0]?.slice(0, 4)).toEqual([1, 255, 0, 0]);
  expect(await storedEffect(page)).toMatchObject({ mode: 1, red: 255, green: 0, blue: 0, colorMode: 0 });
  await expect.poll(() => shownChannels(page, 33)).toEqual([true, false, false]);
});

test('a quick drag of the brightness is one write of the last value', async ({ page }) => {
  await open(page);
  // The thumb is pressed at the right end and released at a quarter of the width. Of the values on
  // the way, just the last may be written; it arrives as 2 in byte 9.
  const written = await effectsWritten(page, async () => {
    const card = page.getByRole('group', { name: 'Lighting Brightness' });
    // In the page itself: with a round trip for every step, a busy machine would make it a slow drag.
    await card.getByRole('slider').evaluate((thumb) => {
      const { left, width, top } = thumb.closest('[role=group]')!.getBoundingClientRect();
      const mouse = (type: string, part: number) =>
        new MouseEvent(type, { bubbles: true, clientX: left + width * part, clientY: top });
      thumb.dispatchEvent(mouse('mousedown', 1));
      // Moves and release go to the document, since a real pointer leaves the thumb during a drag.
      for (const part of [0.9, 0.75, 0.5, 0.25]) document.dispatchEvent(mouse('mousemove', part));
      document.dispatchEvent(mouse('mouseup', 0.25));
    });
  });
  expect(written).toHaveLength(1);
  expect(written[0]?.[9]).toBe(2);
});

testLayouts('WASD shines blue among the other keys, and a reset takes it back', async ({ page }) => {
  await open(page);
  // Waits until the change to Custom has been written, so that the colours read next are settled.
  await effectsWritten(page, () => effect(page, 'Custom').click());
  const colourOf = (slot: number) =>
    page.evaluate((at) => (window as never as SimulatedPage).simulator.kavri1k.slot(at, 'colours'), slot);
  // Slot 33 is outside WASD and serves as the control: it must hold the same colour after the four
  // keys turn blue.
  const other = await colourOf(33);

  await preset(page, '#0000FF').click();
  // With no key selected, a preset just becomes the current colour. Ticking WASD then selects four
  // keys and writes it to them.
  expect(await reports(page, SET_COLOURS)).toEqual([]);
  await page.getByRole('checkbox', { name: 'WASD' }).click();
  // A colour entry begins with its slot number, followed by red, green and blue.
  for (const slot of [34, 49, 50, 51]) await expect.poll(() => colourOf(slot)).toEqual([slot, 0, 0, 255]);
  expect(await colourOf(33)).toEqual(other);
  await expect(slotKey(page, 34)).toHaveAttribute('style', /rgb\(0, 0, 255\)/);

  // A colour dragged off its wheel and over the keyboard selects no keys.
  await page.getByRole('slider', { name: 'Color settings' }).first().hover();
  await page.mouse.down();
  await slotKey(page, 33).hover();
  await page.mouse.up();
  // Still the four WASD keys; a fifth would mean that the release over slot 33 had selected it.
  await expect(page.locator('.keys .selected')).toHaveCount(4);

  await page.getByRole('button', { name: 'Reset', exact: true }).click();
  // The reset clears the colour to zeros and also gives up the selection.
  await expect.poll(() => colourOf(34)).toEqual([34, 0, 0, 0]);
  await expect(page.locator('.keys .selected')).toHaveCount(0);
});

testLayouts('keys are chosen up to where a quick drag ends', async ({ page }) => {
  await open(page);
  await effect(page, 'Custom').click();
  await expect(page.getByRole('checkbox', { name: 'WASD' })).toBeVisible();
  // In the page itself: a round trip for every step would make it a slow drag.
  await page.locator('.keys').evaluate((keys) => {
    const mouse = (type: string, slot: number) => {
      const key = keys.querySelector(`[data-value="${slot}"]`)!;
      const { x, y, width, height } = key.getBoundingClientRect();
      const place = { clientX: x + width / 2, clientY: y + height / 2 };
      key.dispatchEvent(new MouseEvent(type, { bubbles: true, ...place }));
    };
    mouse('mousedown', 33);
    mouse('mousemove', 34);
    mouse('mousemove', 35);
    // Slot 36 gets the release but no move before it. The count of four, from 33 to 36, is reached
    // only if the release itself extends the selection.
    mouse('mouseup', 36);
  });
  await expect(page.locator('.keys .selected')).toHaveCount(4);
});

test('the light goes off and on again', async ({ page }) => {
  await open(page);
  const light = page.getByRole('switch', { name: 'Lighting Effects' });
  const off = await effectsWritten(page, () => light.click());
  // Comparing the whole list of modes also proves that there was just one write: 0 for off, and
  // later 1 for on.
  expect(off.map(([mode]) => mode)).toEqual([0]);
  await expect(effect(page, 'Static Bright')).toBeHidden();
  await expect(page.locator('.keys .lit')).toHaveCount(0);
  await expect.poll(() => isShining(page)).toBe(false);

  // The switch carries no effect of its own, so mode 1 shows that Static Bright was remembered
  // while the light was off.
  const on = await effectsWritten(page, () => light.click());
  expect(on.map(([mode]) => mode)).toEqual([1]);
  await expect(effect(page, 'Static Bright')).toHaveAttribute('aria-pressed', 'true');
});

testLayouts('the lights beside the keys have effects and colours of their own', async ({ page }) => {
  await open(page, 'screens');
  // Takes mode, red, green and blue from the newest report. Before the first one it gives an empty
  // list, and the poll goes on.
  const lastWrite = (command: number) =>
    page.evaluate(
      (wanted) => [
        ...((window as never as SimulatedPage).simulator.screens.received(wanted).at(-1)?.slice(8, 12) ?? []),
      ],
      command,
    );
  // Each of the two lights is written with its own command, so a colour sent to the wrong one
  // would not satisfy the poll.
  for (const [tab, command] of [
    ['Light box light effect', 0x2b],
    ['Side light effect', 0x2d],
  ] as const) {
    await page.getByText(tab).click();
    await effect(page, 'Static Bright').click();
    await preset(page, '#FF00FF').click();
    // The mode may be any number here; the colour is what has to arrive.
    await expect.poll(() => lastWrite(command)).toEqual([expect.any(Number), 255, 0, 255]);
    await expect(effect(page, 'Static Bright')).toHaveAttribute('aria-pressed', 'true');
  }
  // The record of the main light must not have taken over the colour of the side lights.
  expect(await storedEffect(page)).not.toMatchObject({ red: 255, green: 0, blue: 255 });
});

testLayouts('a visit to the animations leaves the light as it was', async ({ page }) => {
  await open(page);
  await effect(page, 'Custom').click();
  await preset(page, '#FF00FF').click();
  await page.getByText('GIF Lighting Effect').click();
  // Makes sure that the view has really changed; otherwise the checks after the return could pass
  // on the old one.
  await expect(effect(page, 'Custom')).toBeHidden();
  await page.getByText('Main Panel Lighting Effects').click();
  await expect(effect(page, 'Custom')).toHaveAttribute('aria-pressed', 'true');
  await expect(preset(page, '#FF00FF')).toHaveAttribute('aria-pressed', 'true');
});

testLayouts('effects and colours are one stop each on the way of the Tab key', async ({ page }) => {
  await open(page);
  const focused = page.locator(':focus');
  await effect(page, 'Static Bright').focus();
  await page.keyboard.press('ArrowRight');
  await expect(focused).toHaveAccessibleName('Single Point On');
  await page.keyboard.press('Enter');
  await expect(effect(page, 'Single Point On')).toHaveAttribute('aria-pressed', 'true');

  const brightness = page.getByRole('group', { name: 'Lighting Brightness' }).getByRole('slider');
  // Compares inside the page, where the focused element is known.
  const isThere = () => brightness.evaluate((thumb) => thumb === document.activeElement);
  let presses = 0;
  // The limit of 20 presses ends the loop if the slider is never reached. Twelve or fewer is
  // possible only while the arrow keys, not Tab, move within the groups of effects and colours.
  while (!(await isThere()) && presses < 20) {
    await page.keyboard.press('Tab');
    presses++;
  }
  expect(presses).toBeLessThanOrEqual(12);
});

test('animations are offered on the model that has them', async ({ page }) => {
  await open(page);
  // Opening the tab is enough to write mode 255; no animation has to be picked.
  const written = await effectsWritten(page, () => page.getByText('GIF Lighting Effect').click());
  expect(written.map(([mode]) => mode)).toEqual([255]);

  await open(page, 'kavri8k');
  await page.reload();
  // A count of zero is true on an empty page as well, so the effects have to be there before the
  // tab is looked for.
  await expect(effect(page, 'Static Bright')).toBeVisible({ timeout: 20_000 });
  await expect(page.getByText('GIF Lighting Effect')).toHaveCount(0);
});

test('a profile keeps the colour chosen right before another one, and the animation that it plays', async ({
  page,
}) => {
  await open(page);
  const profile = (index: number) => page.locator('.profiles .profile').nth(index);
  // The side panel is inert while a switch is under way. Waiting for its end keeps the next click
  // from being lost.
  const switchTo = async (index: number) => {
    await profile(index).click();
    await expect(page.locator('aside:has(.profiles)')).not.toHaveAttribute('inert');
    await expect(profile(index)).toHaveAttribute('aria-current', 'true');
  };
  // The new profile doesn't become the active one, so red goes to the first.
  await page.getByRole('button', { name: 'Create File' }).click();
  await preset(page, '#FF0000').click();
  // Follows the colour at once, without waiting for its write. Red must neither be lost nor end up
  // in the second profile.
  await switchTo(1);
  await expect(preset(page, '#FF0000')).toHaveAttribute('aria-pressed', 'false');

  await page.getByText('GIF Lighting Effect').click();
  await switchTo(0);
  await page.getByText('Main Panel Lighting Effects').click();
  await expect(preset(page, '#FF0000')).toHaveAttribute('aria-pressed', 'true');
  expect(await storedEffect(page)).toMatchObject({ mode: 1, red: 255, green: 0, blue: 0 });

  await switchTo(1);
  // Profile 1 was left while it played an animation, so its return brings back the animation view
  // and mode 255.
  await expect(page.getByRole('button', { name: 'Love' })).toBeVisible();
  expect(await storedEffect(page)).toMatchObject({ mode: 255 });
});
