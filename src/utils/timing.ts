export { useDebounceFn as debounceFn, useThrottleFn as throttleFn } from '@vueuse/core';

/**
 * Cannot be cancelled; browsers may delay it in hidden windows.
 */
export const waitMs = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
