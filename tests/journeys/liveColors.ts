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
