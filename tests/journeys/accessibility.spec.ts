import axe from 'axe-core';
import { expect, test, testLayouts, type Page } from './journey';
import { MakerService } from './makerService';

/** Here the side bar leads to every view. */
test.use({ viewport: { width: 1280, height: 800 } });

const standard = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'];

const rules = {
  /** The figures on a key, such as its travel, are no part of its name. */
  'label-content-name-mismatch': { enabled: false },
  /** No rule of the standard, but what leads screen readers past the side bar. */
  'landmark-no-duplicate-main': { enabled: true },
};

async function open(page: Page, view: string) {
  if (new URL(page.url()).hash === view) return;
  await page.evaluate((hash) => {
    document.querySelector('main > *, [role="tablist"]')!.setAttribute('data-left', '');
    location.hash = hash;
  }, view);
  await expect(page.locator('[data-left]')).toHaveCount(0);
  await page.locator('main > *, [role="tablist"]').first().waitFor();
  await expect(page.locator('.n-data-table--loading, .n-spin')).toHaveCount(0);
}

/** What the open view does against the standard, and in the dark theme against its rule about colours. */
async function findFaults(page: Page) {
  const faults: string[] = [];
  for (const [colorScheme, runOnly] of [
    ['light', standard],
    ['dark', ['color-contrast']],
  ] as const) {
    await page.emulateMedia({ colorScheme });
    await expect(page.locator('html')).toHaveClass(colorScheme);
    const { violations } = await page.evaluate(
      (options) => (window as never as { axe: typeof axe }).axe.run(options),
      { runOnly: [...runOnly], rules, resultTypes: ['violations' as const] },
    );
    for (const { id, nodes } of violations)
      faults.push(...nodes.map(({ html }) => `${id} (${colorScheme}): ${html}`));
  }
  return faults;
}

testLayouts('every view can be read and understood by everybody', async ({ page, layout }) => {
  const service = new MakerService();
  await service.attach(page);
  const COLOR_SCREEN = 3;
  service.share({ type: COLOR_SCREEN, file_description: 'Waves' }, {});
  await page.addInitScript({ content: axe.source });
  const faults = new Map<string, string[]>();
  for (const devices of ['magnetic', 'screens', ...(layout === 'classic' ? ['mouse'] : [])]) {
    await page.goto(`/index.html?devices=${devices}&${service.query}#/`);
    await page.getByRole('article').getByRole('button').first().click();
    const links = page.getByRole('navigation').getByRole('link');
    await links.first().waitFor();
    const offered = await links.evaluateAll((all) => all.map((link) => (link as HTMLAnchorElement).hash));
    for (const view of ['#/', ...offered, '#/user-info', '#/key-test'].filter((view) => !faults.has(view))) {
      await open(page, view);
      faults.set(view, await findFaults(page));
    }
  }
  expect([...faults].filter(([, found]) => found.length > 0)).toEqual([]);
});
