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
