import { expect, test as base } from '@playwright/test';

export { expect } from '@playwright/test';
export type { Page } from '@playwright/test';

declare global {
  interface Window {
    noteToast: (text: string) => void;
  }
}

/**
 * `told(text)` waits until the page has told the user something in a toast since the last such question.
 * Toasts come and go, some after a moment: they are noted as they appear.
 */
export const test = base.extend<{ told: (text: string) => Promise<void> }>({
  told: [
    async ({ page }, use) => {
      const toasts: string[] = [];
      await page.exposeFunction('noteToast', (text: string) => toasts.push(text));
      await page.addInitScript(() => {
        new MutationObserver((changes) => {
          for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
            if (!(node instanceof Element)) continue;
            const toast = node.closest('.n-message') ?? node.querySelector('.n-message');
            if (toast?.textContent) window.noteToast(toast.textContent);
          }
        }).observe(document, { childList: true, subtree: true });
      });
      await use(async (text) => {
        const find = () => toasts.findIndex((toast) => toast.includes(text));
        await expect.poll(find, { message: `The user is told "${text}"`, timeout: 20_000 }).not.toBe(-1);
        toasts.splice(0, find() + 1);
      });
    },
    { auto: true },
  ],
});
