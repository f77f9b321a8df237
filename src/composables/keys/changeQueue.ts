import { createQueue } from '@/utils/queue';

/** Changes to what the keys do, macros among them, are written one after the other. */
export const inTurn = createQueue();

/** Waits until every change made so far is on the device. */
export const changesWritten = () => inTurn(async () => {});
