/** Percent of a transfer; 100 is left to the caller, once the whole operation has succeeded. */
export const percentOf = (done: number, total: number) => Math.min(99, Math.floor((done * 100) / total));
