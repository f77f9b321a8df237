import { expect, test } from 'vitest';
import { useLongWork } from './useLongWork';

test('of two works only the newer one gives its result, also when the older one ends last', async () => {
  const { run, isBusy } = useLongWork();
  let endOlder = (_result: string) => {};
  const older = run(() => new Promise<string>((resolve) => (endOlder = resolve)));
  expect(await run(async () => 'newer')).toBe('newer');
  expect(isBusy.value).toBe(false);
  endOlder('older');
  expect(await older).toBeUndefined();
});
