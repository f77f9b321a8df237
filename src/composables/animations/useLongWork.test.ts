/*
 * Drives `useLongWork` with promises that the test settles by hand, so that the order of progress,
 * result and failure is fixed without timers. Starting newer work aborts the older, whose late
 * calls must then change neither `percent` nor `isBusy`. A failure reaches the caller only when
 * the work was not cancelled.
 */
import { expect, test } from 'vitest';
import { effectScope } from 'vue';
import { useLongWork, type OnProgress } from './useLongWork';

/** Work whose end and progress the test decides. */
function controlled() {
  let resolve!: (result: string) => void;
  let reject!: (error: Error) => void;
  // The promise runs this function at once, so both ends are set before `controlled` returns them.
  const promise = new Promise<string>((...ends) => ([resolve, reject] = ends));
  let tell: OnProgress = () => {};
  const run = (_signal: AbortSignal, onProgress: OnProgress) => {
    tell = onProgress;
    return promise;
  };
  // `tell` is looked up at each call, because `run` replaces it; handing it out directly would
  // give the empty function.
  return { run, resolve, reject, tell: (percent: number) => tell(percent) };
}

test('newer work takes the place of older work, whose result and failure nobody gets', async () => {
  const scope = effectScope();
  const work = scope.run(useLongWork)!;
  const [first, second, third] = [controlled(), controlled(), controlled()];
  const results = [work.run(first.run), work.run(second.run)];
  second.tell(40);
  first.tell(90);
  first.resolve('old');
  expect(await results[0]).toBeUndefined();
  expect([work.isBusy.value, work.percent.value]).toEqual([true, 40]);
  second.resolve('new');
  expect(await results[1]).toBe('new');
  expect(work.isBusy.value).toBe(false);

  const cancelled = work.run(third.run);
  // Stopping the scope cancels the work first, so the rejection that follows ends as `undefined`.
  scope.stop();
  third.reject(new Error('ended'));
  expect(await cancelled).toBeUndefined();
});

test('a failure is passed on', async () => {
  const { run, isBusy } = useLongWork();
  await expect(run(() => Promise.reject(new Error('broken')))).rejects.toThrow('broken');
  expect(isBusy.value).toBe(false);
});
