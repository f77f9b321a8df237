/*
 * Tests with a fake clock that a delayed removal spares the toasts shown after it was requested.
 */
import type { MessageApi } from 'naive-ui';
import { expect, it, vi } from 'vitest';
import { removeToastsSoon, watchToasts } from './toasts';

it('takes away only the toasts that were there when it was asked', () => {
  vi.useFakeTimers();
  const gone: string[] = [];
  const show = (type: string) => () => ({ destroy: () => gone.push(type) });
  const toasts = watchToasts({ success: show('success'), error: show('error') } as unknown as MessageApi);
  toasts.success('Saved');
  removeToastsSoon(2000);
  vi.advanceTimersByTime(1000);
  // Shown at 1000 ms, before the removal at 2000 ms, but after the list was taken at 0 ms.
  toasts.error('The device is gone');
  vi.advanceTimersByTime(5000);
  expect(gone).toEqual(['success']);
});
