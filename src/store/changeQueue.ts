import { createQueue } from '@/utils/queue';

/** Changes to what the keys do, macros among them, are written one after the other. */
export const inTurn = createQueue();

/** Each writes the changes that one of the open views still holds back. */
export const waitingWrites = new Set<() => Promise<void>>();

/** Waits until every change made so far is on the device. */
export async function changesWritten() {
  await Promise.all([...waitingWrites].map((write) => write()));
  await inTurn(async () => {});
}

let isPageLeft = false;
/** Whether the page is going: what counts as done then is only kept for the next one. */
export const isLeavingPage = () => isPageLeft;
const waits = new Set<() => void>();

/** Waits for some work, but no longer than the page stands: what comes behind it gets its turn then, at once. */
export function whilePageStands<T>(work: Promise<T>, leave: () => T): Promise<T> {
  if (isPageLeft) return Promise.resolve(leave());
  return new Promise((resolve, reject) => {
    const end = () => resolve(leave());
    waits.add(end);
    void work.then(resolve, reject).finally(() => waits.delete(end));
  });
}

function leavePage({ persisted }: PageTransitionEvent) {
  // A page that is only put aside goes on with its work when it comes back.
  isPageLeft = !persisted;
  void changesWritten();
  if (isPageLeft) for (const end of waits) end();
}

/** Has every change written at once when the page hides, and nothing wait for an answer when it goes. */
export function watchPageHiding() {
  document.addEventListener('visibilitychange', () => document.hidden && void changesWritten());
  addEventListener('pagehide', leavePage);
}

/** As at the start of a page. */
export const standAgain = () => void (isPageLeft = false);
