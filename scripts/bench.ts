import { chromium, type Browser, type Page } from '@playwright/test';
import { join } from 'node:path';
import { servePage } from '../host/pageServer.ts';
import type { SimulatedKeyboard } from '../simulator/index.ts';
import { provideBrowser } from './browser.ts';
import { buildStale, root } from './build.ts';

/**
 * Times the page as a person uses it, in a real browser, with simulated keyboards that answer after 1 ms.
 * Every figure is the best of some runs: other work on the computer only ever adds to it.
 */
const RUNS = 8;
const PORT = 20_000 + (process.pid % 10_000);

type Model = 'kavri8k' | 'kavri1k' | 'screens';
type SimulatedWindow = typeof globalThis & { simulator: Record<Model, SimulatedKeyboard> };

interface Measurement {
  name: string;
  aim: string;
  measure(browser: Browser): Promise<string>;
}

const milliseconds = (time: number) => `${time.toFixed(0)} ms`;
const kilobytes = (bytes: number) => `${(bytes / 1000).toFixed(0)} kB`;

async function openPage(browser: Browser, model: Model, view = '') {
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 }, locale: 'en-US' });
  await page.goto(`http://127.0.0.1:${PORT}/index.html?devices=${model}#/${view}`, { waitUntil: 'commit' });
  return page;
}

interface Traffic {
  reports: number;
  /** From the click to the last answer. */
  time: number;
  /** From the first report to the last answer. */
  talking: number;
}

/** Clicks, waits until the keyboard has heard nothing for a while, and tells what went over the cable. */
async function trafficAfter(page: Page, model: Model, click: () => Promise<void>): Promise<Traffic> {
  await page.evaluate((name) => {
    (window as unknown as SimulatedWindow).simulator[name].log.length = 0;
    addEventListener('click', ({ timeStamp }) => performance.mark('click', { startTime: timeStamp }), {
      capture: true,
      once: true,
    });
  }, model);
  await click();
  return page.evaluate(async (name) => {
    const { log, latency } = (window as unknown as SimulatedWindow).simulator[name];
    while (!(log.length > 0 && performance.now() - log.at(-1)!.time > 400))
      await new Promise((resolve) => setTimeout(resolve, 50));
    const end = log.at(-1)!.time + latency;
    const clicked = performance.getEntriesByName('click').at(-1)!.startTime;
    return { reports: log.length, time: end - clicked, talking: end - log[0]!.time };
  }, model);
}

/** The quickest of some runs; the first ones warm up. */
async function best(run: (index: number) => Promise<Traffic>, by: 'time' | 'talking' = 'time') {
  const runs: Traffic[] = [];
  for (let index = 0; index < RUNS; index++) runs.push(await run(index));
  return runs.reduce((quickest, each) => (each[by] < quickest[by] ? each : quickest));
}

const keyChange = (model: Model): Measurement => ({
  name: `key change, ${model}`,
  aim: 'below 100 ms: felt as at once',
  async measure(browser) {
    const page = await openPage(browser, model, 'custom-keys');
    const character = (name: string) => page.getByRole('tabpanel').getByRole('button', { name, exact: true });
    await page.locator('.keys').getByRole('button', { name: 'Q', exact: true }).click();
    const { time, reports } = await best((index) =>
      trafficAfter(page, model, () => character(index % 2 ? 'A' : 'B').click()),
    );
    await page.close();
    return `${milliseconds(time)} for ${reports} reports`;
  },
});

/** The live frames that reach the keys in a second. */
const frameRate = (page: Page, model: Model) =>
  page.evaluate(async (name) => {
    const { firmware } = (window as unknown as SimulatedWindow).simulator[name];
    const [start, first] = [performance.now(), firmware.liveFrames];
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return ((firmware.liveFrames - first) * 1000) / (performance.now() - start);
  }, model);

/** What the keys get in a second from a tab of the lighting page that follows the music, and what that costs. */
const liveLighting = (
  model: Model,
  { name, aim, open }: { name: string; aim: string; open: (page: Page) => Promise<void> },
): Measurement => ({
  name: `${name}, ${model}`,
  aim,
  async measure(browser) {
    const page = await openPage(browser, model, 'lighting');
    await open(page);
    await page.locator('.keys .lights').waitFor();
    const rates: number[] = [];
    for (let index = 0; index < RUNS; index++) rates.push(await frameRate(page, model));

    // Processor time of the page alone: without the simulated keyboard's waiting, nor other work on the computer.
    await page.evaluate((name) => {
      (window as unknown as SimulatedWindow).simulator[name].latency = 0;
    }, model);
    const metrics = await page.context().newCDPSession(page);
    await metrics.send('Performance.enable', { timeDomain: 'threadTicks' });
    const worked = async () =>
      (await metrics.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!
        .value;
    const work: number[] = [];
    for (let index = 0; index < RUNS; index++) {
      const before = await worked();
      const frames = await frameRate(page, model);
      work.push(((await worked()) - before) / frames);
    }
    await page.close();
    return `${Math.max(...rates).toFixed(1)} frames a second, ${milliseconds(Math.min(...work) * 1000)} of work each`;
  },
});

const musicLighting = (model: Model) =>
  liveLighting(model, {
    name: 'music lighting',
    aim: '20 frames a second, below 15 ms of work each',
    open: (page) => page.getByText('Musical Rhythm').click(),
  });

/** As many as are allowed, of all kinds in turn; the first one is there from the start. */
const musicShapes = liveLighting('screens', {
  name: 'twenty music shapes',
  aim: '20 frames a second',
  async open(page) {
    await page.getByText('Musical Groove DIY').click();
    for (let count = 1; count < 20; count++)
      await page
        .locator('.kinds button')
        .nth(count % 4)
        .click();
  },
});

const measurements: Measurement[] = [
  {
    name: 'complete read, kavri8k',
    aim: 'at most 1.3 x reports x 1 ms',
    async measure(browser) {
      const page = await openPage(browser, 'kavri8k');
      const card = page.locator('article button').first();
      const { talking, reports } = await best(async () => {
        await card.waitFor();
        const traffic = await trafficAfter(page, 'kavri8k', () => card.click());
        // On a busy computer the view opens later than the keyboard falls silent.
        await page.waitForURL('**/custom-keys');
        await page.goBack();
        return traffic;
      }, 'talking');
      await page.close();
      return `${milliseconds(talking)} for ${reports} reports: ${(talking / reports).toFixed(2)} x`;
    },
  },
  keyChange('kavri8k'),
  keyChange('kavri1k'),
  musicLighting('kavri8k'),
  musicLighting('kavri1k'),
  musicShapes,
  {
    name: 'profile switch, kavri8k',
    aim: 'below 300 ms',
    async measure(browser) {
      const page = await openPage(browser, 'kavri8k', 'custom-keys');
      await page.getByRole('button', { name: 'Create File' }).click();
      const profiles = page.locator('button.profile');
      await profiles.nth(1).waitFor();
      const { time, reports } = await best((index) =>
        trafficAfter(page, 'kavri8k', () => profiles.nth((index + 1) % 2).click()),
      );
      await page.close();
      return `${milliseconds(time)} for ${reports} reports`;
    },
  },
  {
    name: 'first view, kavri8k',
    aim: 'below 1 s',
    async measure(browser) {
      const times: number[] = [];
      let size = 0;
      for (let index = 0; index < RUNS; index++) {
        const page = await openPage(browser, 'kavri8k');
        // Asked before every frame.
        const shown = await page.waitForFunction(
          () => document.querySelector('article button') && performance.now(),
        );
        times.push((await shown.jsonValue())!);
        size = await page.evaluate(() => {
          // The page's own entry holds the simulated keyboards, which the program doesn't load.
          const entry = document.querySelector<HTMLScriptElement>('script[type=module]')!.src;
          const scripts = performance
            .getEntriesByType('resource')
            .filter(({ name }) => name.endsWith('.js') && name !== entry) as PerformanceResourceTiming[];
          return scripts.reduce((sum, script) => sum + script.decodedBodySize, 0);
        });
        await page.close();
      }
      return `${milliseconds(Math.min(...times))}, ${kilobytes(size)} of script`;
    },
  },
];

await buildStale('simulate');
const server = await servePage(join(root, 'dist', 'simulate'), PORT);
const browser = await chromium.launch({ executablePath: provideBrowser() });
try {
  const rows: Record<string, { measured: string; aim: string }> = {};
  for (const { name, aim, measure } of measurements) rows[name] = { measured: await measure(browser), aim };
  console.table(rows);
} finally {
  await browser.close();
  server.close();
}
