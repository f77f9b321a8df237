import omggif from 'omggif';
import { expect, test, type Page } from './journey';

interface SimulatedPage {
  simulator: {
    companion: { isRunning: boolean };
    screens: {
      model: { ports: unknown[] };
      interfaces: unknown[];
      firmware: { liveFrame?: Uint8Array; clocks: { dotMatrix?: { weekday: number } } };
      animation: (target: 'dotMatrix', lights: number) => { delay: number; frames: Uint8Array[] } | undefined;
    };
  };
}

const [COLS, ROWS] = [63, 5];
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const tile = (page: Page, name: string) => page.locator('.tile').filter({ has: page.getByText(name, { exact: true }) });

async function openScreen(page: Page, query = '') {
  await page.goto(`?devices=screens${query}#/led`);
  await expect(tile(page, 'Rainbow')).toBeVisible();
}
