import { expect, type Page } from './journey';

interface SimulatedPage {
  simulator: Record<string, { received: (command: number) => Uint8Array[] }>;
}

/** The command that brings the keys their live colours. */
export const FRAME = 0x32;
const HEADER = 8;

/** The colours of all keys in the last whole frame that the keyboard got, by slot. */
export const lastFrame = (page: Page, device: string) =>
  page.evaluate(
    ([name, command, header]) => {
      const reports = (window as never as SimulatedPage).simulator[name]!.received(command);
      const end = reports.findLastIndex((report) => report[6] === 1);
      const start = reports.findLastIndex((report, at) => at <= end && report[3] === 0 && report[4] === 0);
      const bytes = reports
        .slice(start, end + 1)
        .flatMap((report) => Array.from(report).slice(header, header + report[2]!));
      return Array.from({ length: bytes.length / 4 }, (_, key) => bytes.slice(key * 4, key * 4 + 4));
    },
    [device, FRAME, HEADER] as const,
  );

export const isColoured = (keys: number[][]) => keys.some(([, ...channels]) => channels.some(Boolean));

/** Expects that the keyboard gets no more live colours. */
export async function expectRest(page: Page, device: string) {
  const count = () =>
    page.evaluate(
      ([name, command]) => (window as never as SimulatedPage).simulator[name]!.received(command).length,
      [device, FRAME] as const,
    );
  const more = async () => {
    const before = await count();
    await page.waitForTimeout(500);
    return (await count()) - before;
  };
  // The last ones may still be on their way.
  await expect.poll(more).toBe(0);
}

/** The live colours on the screen: of the key in a slot, near its lower edge, or whether there are any. */
export const paintedColors = (page: Page, slot?: number) =>
  page.locator('.lights').evaluate((lights: HTMLElement, wanted) => {
    const canvas = lights.querySelector<HTMLCanvasElement>('canvas:last-child')!;
    if (!lights.checkVisibility() || !canvas.width) return [];
    const context = canvas.getContext('2d')!;
    if (wanted === undefined)
      return [Number(context.getImageData(0, 0, canvas.width, canvas.height).data.some(Boolean))];
    const frame = canvas.getBoundingClientRect();
    const key = document.querySelector(`.keys [data-value="${wanted}"]`)!.getBoundingClientRect();
    const x = key.left + key.width / 2 - frame.left;
    const y = key.top + key.height * 0.8 - frame.top;
    return [...context.getImageData(x, y, 1, 1).data];
  }, slot);

export const isShining = async (page: Page) => (await paintedColors(page)).some(Boolean);

/** Which of red, green and blue the screen shows on a key. */
export const shownChannels = async (page: Page, slot: number) =>
  (await paintedColors(page, slot)).slice(0, 3).map((channel) => channel > 128);
