import { workerSetTimeout } from './workerTimers';

/**
 * Does something at once and then in step with the clock, whenever it is a multiple of the period. It never runs twice
 * at a time, and keeps its pace while the window is hidden.
 */
export async function repeat(period: number, signal: AbortSignal, work: () => unknown) {
  while (!signal.aborted) {
    await work();
    await new Promise<void>((resolve) => workerSetTimeout(resolve, period - (Date.now() % period)));
  }
}
