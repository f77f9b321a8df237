import type { Page } from './journey';

/** Makes a macro that presses and releases G; it isn't saved yet. */
export async function recordG(page: Page) {
  const click = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await click('New');
  await click('Start Recording');
  await page.keyboard.press('g');
  await click('End Recording');
}
