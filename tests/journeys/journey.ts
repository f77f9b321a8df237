import { expect, test as base } from '@playwright/test';
import { layoutNames, type LayoutName } from '../../src/config/layoutNames';

export { expect } from '@playwright/test';
export type { Page } from '@playwright/test';

declare global {
  interface Window {
    noteToast: (text: string) => void;
  }
}

interface Steps {
  told: (text: string) => Promise<void>;
  /** The arrangement that the program opens in; `test.use({ layout: 'tech' })` chooses for a file. */
  layout: LayoutName;
}

/**
 * `told(text)` waits until the page has told the user something in a toast since the last such question.
 * Toasts come and go, some after a moment: they are noted as they appear.
 */
export const test = base.extend<Steps>({
  layout: ['classic', { option: true }],
  context: async ({ context, layout }, use) => {
    await context.addInitScript((layout) => {
      const address = new URL(location.href);
      if (window !== top || !address.protocol.startsWith('http')) return;
      address.searchParams.set('layout', layout);
      history.replaceState(history.state, '', address);
    }, layout);
    await use(context);
  },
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

/** A way that is the same in every layout. */
export function testLayouts(title: string, journey: Parameters<typeof test>[2]) {
  for (const layout of layoutNames)
    test.describe(layout, () => {
      test.use({ layout });
      test(title, journey);
    });
}
