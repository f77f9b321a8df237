/*
 * Checks on a fake clock that a delayed removal spares later toasts. The error appears after the
 * removal is requested but before it is due, and must survive it and be readable in the assertive
 * live region.
 */
import type { MessageApi } from 'naive-ui';
import { expect, it, vi } from 'vitest';
import { announceToasts, removeToastsSoon } from './toasts';

it('takes away only the toasts that were there when it was asked, and tells errors at once', () => {
  vi.useFakeTimers();
  const gone: string[] = [];
  const show = (text: string) => ({ destroy: () => gone.push(text) });
  const toasts = announceToasts({
    info: show,
    success: show,
    warning: show,
    error: show,
  } as unknown as MessageApi);
  toasts.success('Saved');
  removeToastsSoon(2000);
  vi.advanceTimersByTime(1000);
  toasts.error('The device is gone');
  vi.advanceTimersByTime(5000);
  expect(gone).toEqual(['Saved']);
  expect(document.querySelector('[aria-live=assertive]')?.textContent).toBe('The device is gone');
});
