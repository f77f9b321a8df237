/*
 * Records macros on the kavri8k page and checks them in the simulated keyboard's memory, which
 * stored() decodes into a slot and a list of steps. The first test follows one macro through
 * editing, export, import and assignment to a key. Two further tests hold an unsaved recording
 * against leaving the page and against an unplugged cable. Helpers for profiles and for a short
 * recording come from neighbouring modules, and the layout decides how a macro is deleted.
 */
import { readFile } from 'node:fs/promises';
import { expect, test, testLayouts, type Page } from './journey';
import { choose, create, expectActive, menu } from './profileList';
import { recordG } from './recordMacro';

interface SimulatedPage {
  simulator: {
    kavri8k: { slot: (slot: number) => Uint8Array; memory: { macros: Uint8Array } };
  };
}

const Q = 33;
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const key = (page: Page, slot: number) => page.locator(`.keys [data-value="${slot}"]`);
/**
 * Each step has one delay box, so their count is also the number of steps on the screen.
 */
const delays = (page: Page) => page.getByRole('textbox', { name: /^Delay/ });

/** What the keyboard holds: the key's slot, and the macro's steps without their delays. */
const stored = (page: Page, macro: number) =>
  page.evaluate(
    ([slot, id]) => {
      const { kavri8k } = (window as never as SimulatedPage).simulator;
      const { macros } = kavri8k.memory;
      const view = new DataView(macros.buffer, macros.byteOffset);
      // The memory begins with a table of 32-bit little-endian addresses, one per macro: that of
      // macro 1 stands at byte 4. An address of 0 means that there is no macro, and the list of
      // steps stays empty.
      const address = view.getUint32(4 * id!, true);
      // The stored number is twice the number of steps, so 8 gives 4.
      const count = address ? view.getUint16(address, true) / 2 : 0;
      const steps = Array.from({ length: count }, (_, index) => {
        // Steps take four bytes each and begin four bytes after the address: a 16-bit delay, the
        // key, and whether it goes down or up.
        const at = address + 4 * (index + 1);
        return [view.getUint16(at, true), macros[at + 2], macros[at + 3]];
      });
      return { slot: [...kavri8k.slot(slot!)], steps };
    },
    [Q, macro],
  );

async function chooseFromMenu(page: Page, macro: string, item: string) {
  // After the import two macros share a name. The last one is the imported macro.
  await button(page, `Action: ${macro}`).last().click();
  await page.locator('.n-dropdown-option').filter({ hasText: item }).click();
}

testLayouts(
  'a macro is recorded, edited, exported, imported and played three times by a key',
  async ({ page, told, layout }) => {
    await page.goto('?devices=kavri8k#/macro');
    await button(page, 'New').click();
    await button(page, 'Start Recording').click();
    await page.keyboard.down('Control');
    await page.keyboard.press('c');
    await page.keyboard.up('Control');
    await button(page, 'End Recording').click();
    // Ctrl down, C down, C up and Ctrl up make four steps.
    await expect(delays(page)).toHaveCount(4);
    // As it stands on the key.
    await expect(page.locator('.macro-steps .cap').first()).toHaveText('L-Ctrl');

    for (const [index, delay] of ['20', '30', '40'].entries()) await delays(page).nth(index).fill(delay);
    // Filling a box takes the focus from the one before. The third has none after it, so it is
    // left explicitly.
    await delays(page).nth(2).blur();
    await page.locator('.macro-list li button').first().dblclick();
    await page.getByRole('textbox', { name: 'Rename' }).fill('Copy it');
    await page.keyboard.press('Enter');
    await button(page, 'Save').click();
    await told('Operation successful!!!');
    // Each row is delay, key and direction: 0xb0 when pressed, 0x30 when released. The fourth
    // delay was never filled in and is expected as 0.
    const steps = [
      [20, 0xe0, 0xb0],
      [30, 6, 0xb0],
      [40, 6, 0x30],
      [0, 0xe0, 0x30],
    ];
    expect((await stored(page, 0)).steps).toEqual(steps);

    // The wait is set up before the click, or the download could start unheard. The file chooser
    // below needs the same order.
    const download = page.waitForEvent('download');
    await button(page, 'Export').click();
    const path = await (await download).path();
    expect(JSON.parse(await readFile(path, 'utf8'))).toMatchObject({ id: 0, name: 'Copy it' });
    const chooser = page.waitForEvent('filechooser');
    await button(page, 'Import').click();
    await (
      await chooser
    ).setFiles({
      name: 'macro.json',
      mimeType: 'application/json',
      buffer: await readFile(path),
    });
    // The file says id 0, yet its steps arrive as macro 1, beside the one they came from.
    await expect.poll(async () => (await stored(page, 1)).steps).toEqual(steps);

    await key(page, Q).click();
    await page.getByText('Add shortcut').click();
    const dialog = page.getByRole('dialog');
    await dialog.getByRole('button', { name: 'Copy it' }).last().click();
    await dialog.getByText('Play once').click();
    await page.getByText('Repeat Playback').click();
    await dialog.getByRole('textbox', { name: 'Repeat Count' }).fill('3');
    await dialog.getByRole('button', { name: 'Confirm' }).click();
    await expect(key(page, Q)).toHaveText('Copy it');
    // The last byte is the repeat count entered above.
    await expect.poll(async () => (await stored(page, 1)).slot).toEqual([6, 1, 1, 3]);

    await page.reload();
    await expect(key(page, Q)).toHaveText('Copy it');
    await expect(delays(page)).toHaveCount(4);
    // Slot and steps are compared together after the reload, so the key and the macro it plays
    // must both have been kept.
    expect(await stored(page, 1)).toEqual({ slot: [6, 1, 1, 3], steps });

    // The key still plays it, so it can't go.
    await page.locator('.macro-list li').last().click();
    // In the tech layout Delete is in the menu of each macro; elsewhere it is a button that acts
    // on the selected one.
    if (layout === 'tech') await chooseFromMenu(page, 'Copy it', 'Delete');
    else await button(page, 'Delete').first().click();
    await button(page, 'Confirm').click();
    await expect(page.getByText('Please remove the shortcut from its key first')).toBeVisible();
  },
);

testLayouts('an unsaved macro is asked about on every way out', async ({ page, told }) => {
  await page.goto('?devices=kavri8k#/macro');
  const profiles = page.locator('.profiles .profile');
  await expectActive(page, 0);
  // A second profile is needed so that there is one to switch to.
  await create(page);
  await expect(profiles).toHaveCount(2);
  await recordG(page);

  const question = page.getByText('Leave without saving them?');
  // Declines the question and checks that both recorded steps are still there. It runs after each
  // way out, so the next one starts from the same unsaved macro.
  const stay = async () => {
    await expect(question).toBeVisible();
    await button(page, 'Cancel').click();
    await expect(question).toBeHidden();
    await expect(delays(page)).toHaveCount(2);
  };
  await choose(page, 1);
  await stay();
  // The link is named differently from layout to layout, and the pattern accepts either name.
  await page.getByRole('link', { name: /^(Custom Keys|Button settings)$/ }).click();
  await stay();
  await menu(page, 0, 'Copy');
  await stay();
  await expectActive(page, 0);
  // Still two profiles, so the copy that was asked for did not take place.
  await expect(profiles).toHaveCount(2);

  // The browser asks for the page itself.
  const asked = page.waitForEvent('dialog');
  // The promise is awaited only after the dialog has been answered, since the answer decides
  // whether the page closes. Dismissing it keeps the page open.
  const closing = page.close({ runBeforeUnload: true });
  const dialog = await asked;
  expect(dialog.type()).toBe('beforeunload');
  await dialog.dismiss();
  await closing;
  await expect(delays(page)).toHaveCount(2);

  await button(page, 'Save').click();
  await told('Operation successful!!!');
  // The same switch that raised the question before now goes through, because the macro has been
  // saved.
  await choose(page, 1);
  await expectActive(page, 1);
  await expect(question).toBeHidden();
  await expect(delays(page)).toHaveCount(0);
});

testLayouts('an unsaved macro outlasts a cable that came loose', async ({ page, told }) => {
  await page.goto('?devices=kavri8k,kavri1k#/macro');
  await recordG(page);
  await page.evaluate(() => window.simulator.kavri8k.unplug());
  await told('Disconnected!!!');
  await button(page, 'Cancel').click();
  await expect(page.getByText('Disconnected!!!')).toBeHidden();
  // Saving without the keyboard brings the message again, and the two steps must survive the
  // failed attempt.
  await button(page, 'Save').click();
  await told('Disconnected!!!');
  await expect(delays(page)).toHaveCount(2);

  await page.evaluate(() => window.simulator.kavri8k.plug());
  // Plugging in doesn't open the device at once. Saving before it is open would be another attempt
  // without a keyboard.
  await expect.poll(() => page.evaluate(() => window.simulator.kavri8k.vendor.opened)).toBe(true);
  await button(page, 'Save').click();
  await told('Operation successful!!!');
  expect((await stored(page, 0)).steps).toHaveLength(2);
  // The page was opened at the macro view; after the save it stands on the start view.
  await expect(page).toHaveURL(/#\/$/);
});

test.describe('tech', () => {
  test.use({ layout: 'tech' });
  test('each macro has a menu of its own', async ({ page }) => {
    await page.goto('?devices=kavri8k#/macro');
    const macros = page.locator('.macro-list li .name');
    await button(page, 'New').click();
    await button(page, 'New').click();
    await chooseFromMenu(page, 'M1', 'Copy');
    // A list of texts checks number and order too, so the copy must come last.
    await expect(macros).toHaveText(['M1', 'M2', 'M1_copy']);

    // The first attempt is cancelled and must leave all three macros; the second is confirmed and
    // removes just the copy.
    await chooseFromMenu(page, 'M1_copy', 'Delete');
    await button(page, 'Cancel').click();
    await expect(macros).toHaveCount(3);
    await chooseFromMenu(page, 'M1_copy', 'Delete');
    await button(page, 'Confirm').click();
    await expect(macros).toHaveText(['M1', 'M2']);
  });
});
