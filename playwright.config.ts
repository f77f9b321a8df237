import { defineConfig } from '@playwright/test';
import { findBrowser } from './host/findBrowser.ts';

// Every run gets a port of its own; the workers inherit it.
const port = (process.env.JOURNEYS_PORT ??= String(20_000 + (process.pid % 10_000)));
const address = `http://127.0.0.1:${port}/index.html`;

/** A person's ways through the running page, in an installed browser, with simulated devices. */
export default defineConfig({
  testDir: 'tests/journeys',
  fullyParallel: true,
  workers: process.env.CI ? 2 : 4,
  reporter: 'list',
  // A busy computer may take long to draw a page.
  timeout: 180_000,
  expect: { timeout: 30_000 },
  use: {
    baseURL: address,
    viewport: { width: 1920, height: 1080 },
    locale: 'en-US',
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: findBrowser() },
  },
  webServer: {
    command: 'tsx scripts/serveJourneys.ts',
    url: address,
    timeout: 120_000,
    gracefulShutdown: { signal: 'SIGTERM', timeout: 3000 },
  },
});
