/*
 * Drives the page against simulated keyboards on `window.simulator` and checks what the user sees
 * when they are plugged in, pulled out, put to sleep or cut off in an update. The `devices`
 * parameter names those present at load, and `testLayouts` runs each journey once per layout. A
 * journey changes a simulated device through `page.evaluate`, then waits for cards, a toast or the
 * start view before it goes on. Where a keyboard is opened by its card, a visible `.keys` usually
 * shows that it could be read.
 */
import { expect, testLayouts, type Page } from './journey';

/**
 * A text given as `name` matches any part of a button's name, so more than one button may fit;
 * `first()` keeps the click from failing on that.
 */
const card = (page: Page, name: string) => page.getByRole('article').getByRole('button', { name }).first();
const keys = (page: Page) => page.locator('.keys');
const atHome = (page: Page) => expect(page).toHaveURL(/#\/$/);

testLayouts('keyboards come and go, and are read anew each time', async ({ page, told }) => {
  await page.goto('?devices=');
  // The button is waited for first: a page that has drawn nothing yet has no articles either, so
  // the zero below would pass too early.
  await expect(page.getByRole('button', { name: /^(Add New Device|Connect devices)$/ })).toBeVisible();
  await expect(page.getByRole('article')).toHaveCount(0);

  await page.evaluate(() => window.simulator.kavri8k.plug());
  await expect(card(page, 'KAVRI 8K')).toBeVisible();
  await page.evaluate(() => window.simulator.kavri1k.plug());
  await expect(page.getByRole('article')).toHaveCount(2);

  await card(page, 'KAVRI 1K').click();
  await expect(page.getByRole('button', { name: 'Mute', exact: true })).toBeVisible();

  await page.evaluate(() => window.simulator.kavri1k.unplug());
  await told('Disconnected!!!');
  await atHome(page);
  await expect(page.getByRole('article')).toHaveCount(1);

  await page.evaluate(() => window.simulator.kavri1k.plug());
  await expect(card(page, 'KAVRI 1K')).toBeVisible();
  // What the program remembers of it may be out of date: no way leads around the card.
  await page.evaluate(() => (location.hash = '#/custom-keys'));
  await atHome(page);
  await card(page, 'KAVRI 1K').click();
  await expect(keys(page)).toBeVisible();
});

testLayouts(
  'a slow keyboard is waited for in the start view, and given up for another one',
  async ({ page }) => {
    // The page itself assigns `window.simulator`, so there is nothing to slow down before it
    // loads. This accessor is in place ahead of the page's scripts and changes both devices within
    // that assignment. After `goto` the reading might already have begun.
    await page.addInitScript(() => {
      let simulator: typeof window.simulator;
      Object.defineProperty(window, 'simulator', {
        get: () => simulator,
        set(devices: typeof simulator) {
          simulator = devices;
          simulator.kavri8k.latency = 300;
          simulator.receiver.silent = true;
        },
      });
    });
    await page.goto('?devices=receiver,kavri8k,kavri1k#/lighting');
    // Three devices make two cards, as the silent receiver gets none. The address asks for the
    // lighting view, but cancelling the wait ends in the start view.
    await expect(page.getByText('Reading KAVRI 8K…')).toBeVisible();
    await expect(page.getByRole('article')).toHaveCount(2);
    await page.getByRole('button', { name: 'Cancel' }).click();
    await atHome(page);
    await card(page, 'KAVRI 1K').click();
    await expect(keys(page)).toBeVisible();
  },
);

testLayouts('a keyboard behind its receiver sleeps, wakes and goes away', async ({ page, told }) => {
  // Another keyboard in the list doesn't keep it from being found.
  await page.goto('?devices=kavri1k');
  await expect(card(page, 'KAVRI 1K')).toBeVisible();
  await page.evaluate(() => {
    const { receiver } = window.simulator;
    receiver.silent = true;
    receiver.plug();
  });
  // The list is counted only after four 0x10 messages have reached the silent receiver. Earlier, a
  // count of one could merely mean that the search had not begun.
  await expect.poll(() => page.evaluate(() => window.simulator.receiver.received(0x10).length)).toBe(4);
  await expect(page.getByRole('article')).toHaveCount(1);

  // The key that wakes it also reaches the page.
  await page.evaluate(() => window.simulator.receiver.wake());
  await page.keyboard.press('Shift');
  await card(page, '2.4G Dongle').click();
  await expect(keys(page)).toBeVisible();

  await page.evaluate(() => window.simulator.receiver.sleep());
  await expect(page.getByText('The device has entered sleep mode')).toBeVisible();
  // Another keyboard can be opened meanwhile.
  await page.getByRole('button', { name: 'Return to home page' }).click();
  await card(page, 'KAVRI 1K').click();
  await expect(keys(page)).toBeVisible();
  await page.evaluate(() => window.simulator.receiver.wake());
  await page.evaluate(() => (location.hash = '#/'));
  await card(page, '2.4G Dongle').click();
  await expect(keys(page)).toBeVisible();

  // Sleep leaves the view open with a notice, whereas a lost link leads back to the start view.
  // The card stays there, and clicking it brings a toast instead of the keys.
  await page.evaluate(() => window.simulator.receiver.loseLink());
  await told('Disconnected!!!');
  await atHome(page);
  await card(page, '2.4G Dongle').click();
  await told('or the device is sleeping');
  await atHome(page);
});

/**
 * Routes belong to the page and outlast `goto` and reloads, so one call before the navigation is
 * enough. Both patterns accept any beginning of the address, and so fit the `/maker` that the
 * journeys pass as `service`.
 */
async function offerFirmware(page: Page) {
  const offer = {
    productId: 32982,
    productName: 'KAVRI 1K',
    v: 1.06,
    file_name: 'fw/1k.bin',
    isHex: true,
    isBootUpdate: true,
  };
  await page.route('**/maker/firmware/query', (route) => route.fulfill({ json: { code: 1, data: [offer] } }));
  await page.route('**/fw/1k.bin', (route) =>
    route.fulfill({ body: Buffer.alloc(6000, 7), contentType: 'application/octet-stream' }),
  );
}

testLayouts('a cut-off update says what to do, and the keyboard that waits for it', async ({ page }) => {
  await offerFirmware(page);
  await page.goto('?devices=kavri8k,kavri1k&service=/maker');
  await card(page, 'KAVRI 1K').click();
  await page.evaluate(() => {
    const { kavri1k } = window.simulator;
    // The cut has to fall in the middle of the transfer, so the page makes it itself at the
    // fiftieth 0x83 message. The handler removes itself before unplugging, so that it can't run a
    // second time.
    kavri1k.onReceived = () => {
      if (kavri1k.received(0x83).length < 50) return;
      kavri1k.onReceived = undefined;
      kavri1k.unplug();
    };
  });
  await page.getByRole('button', { name: 'Download Firmware' }).click();
  await expect(page.getByText('Plug the keyboard in again and repeat the update.')).toBeVisible();
  await atHome(page);
  await page.evaluate(() => window.simulator.kavri1k.plug());
  await page.getByRole('button', { name: 'Confirm' }).click();
  const waiting = page.getByRole('article').filter({ hasText: 'Corrupted firmware' });
  await expect(waiting).toHaveCount(1);
  await expect(waiting).toContainText('KAVRI 1K');
});

testLayouts(
  'corrupted firmware keeps every view closed, until an update over the air mends it',
  async ({ page, told }) => {
    await page.goto('?devices=kavri1k#/lighting');
    // Reaching the lighting view with sound firmware comes first: it shows that the later return
    // to the start view is due to the `corrupted` flag, which still holds after the reload.
    await expect(page).toHaveURL(/lighting/);
    await page.evaluate(() => (window.simulator.kavri1k.firmware.info.corrupted = true));
    await page.reload();
    await told('Corrupted firmware');
    await atHome(page);

    await offerFirmware(page);
    await page.goto('?devices=kavri1k&service=/maker#/lighting');
    await page.getByRole('button', { name: 'Download Firmware' }).click();
    await expect(page.getByRole('progressbar')).toBeVisible();
    await told('Firmware upgrade completed');

    // The page starts anew to read the device as it is now.
    await card(page, 'KAVRI 1K').click();
    await expect(keys(page)).toBeVisible();
    // The offer has the version as the number 1.06, while the device reports it as text.
    expect(await page.evaluate(() => window.simulator.kavri1k.firmware.info.version)).toBe('1.06');
  },
);
