/*
 * Checks that orTell reports each failed piece of work by itself, even when two fail together, but
 * stays silent once the device is lost.
 */
import { expect, it, vi } from 'vitest';
import { openKeyboard } from '../../tests/openKeyboard';
import { reportLoss, takeIntoUse } from './inUse';
import { orTell } from './orTell';
import { setDeviceLostHandler } from './shell';

it('two failures at the same time are each told, and none after the loss of the device was', async () => {
  setDeviceLostHandler(vi.fn());
  const { device } = await openKeyboard();
  takeIntoUse(device);
  const tell = vi.fn();
  const fail = () => Promise.resolve(false);
  await Promise.all([orTell('keyboard', fail, tell), orTell('keyboard', fail, tell)]);
  expect(tell).toHaveBeenCalledTimes(2);
  await orTell(
    'keyboard',
    async () => {
      // The loss comes while the work runs, so isInUse must be asked afterwards.
      reportLoss(device);
      return false;
    },
    tell,
  );
  expect(tell).toHaveBeenCalledTimes(2);
});
