/*
 * Opens the program with no device in the address and fails on uncaught errors gathered while it
 * starts.
 */
import { expect, testLayouts } from './journey';

testLayouts('the program opens without an error', async ({ page }) => {
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.message));
  await page.goto('');
  await expect(page).toHaveTitle('KAVRI 8K keyboard');
  await expect(page.locator('#app')).not.toBeEmpty();
  expect(errors).toEqual([]);
});
