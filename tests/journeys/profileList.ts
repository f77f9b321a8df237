/*
 * Finds and works the list of profiles for the journeys, whether it lies open or is a menu. The
 * helpers that act on the list call showList first, as an earlier choice may have closed it.
 * switchTo chains choose and expectActive, so it returns once the profile is marked as current.
 */
import { expect, type Page } from './journey';

// The profiles of the current device, which each layout lists in its own place.

export const profile = (page: Page, index: number) => page.locator('.profiles .profile').nth(index);
/** Where the list is a menu, it closes after each choice. */
export const showList = async (page: Page) => {
  // isVisible answers at once without waiting, so the list must be there before it is asked.
  await expect(page.locator('.profiles')).toBeVisible();
  const closed = page.locator('.profiles > [aria-expanded=false]');
  if (await closed.isVisible()) await closed.click();
};
export const expectActive = async (page: Page, index: number) => {
  // Waits until main can be used again, so that the mark isn't read in the middle of a switch.
  await expect(page.locator('main')).not.toHaveAttribute('inert');
  await showList(page);
  await expect(profile(page, index)).toHaveAttribute('aria-current', 'true');
};
export const choose = async (page: Page, index: number) => {
  await showList(page);
  await profile(page, index).click();
};
export const switchTo = async (page: Page, index: number) => {
  await choose(page, index);
  await expectActive(page, index);
};
export const menu = async (page: Page, index: number, entry: string) => {
  await showList(page);
  await page.locator('.profiles .more').nth(index).click();
  await page.locator('.n-dropdown-option').filter({ hasText: entry }).click();
};
export const create = async (page: Page) => {
  await showList(page);
  await page.getByRole('button', { name: /^Create (File|configuration)$/ }).click();
};
export const chooseImport = async (page: Page) => {
  await showList(page);
  await page.getByRole('button', { name: /^Import (.*file|configuration)/i }).click();
};
