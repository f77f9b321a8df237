import 'fake-indexeddb/auto';
import { setTimeout as startTimer } from 'node:timers';
import { createPinia, setActivePinia } from 'pinia';
import { afterAll, beforeEach, vi } from 'vitest';
import { standAgain, waitingWrites } from '@/store/changeQueue';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { forgetPersistedRefs } from '@/store/persisted';

/** On a busy computer a second may pass before anything happens; what never happens fails all the same. */
const PATIENCE = 20_000;
const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options) => waitFor(check, options ?? PATIENCE);
vi.waitUntil = (check, options) => waitUntil(check, options ?? PATIENCE);

/** The timers are Node's and outlive the page: what a test left at work would go on without one. */
let isOver = false;
globalThis.setTimeout = ((run: (...args: unknown[]) => void, delay?: number, ...args: unknown[]) =>
  startTimer(() => !isOver && run(...args), delay)) as typeof setTimeout;

beforeEach(() => {
  localStorage.clear();
  forgetPersistedRefs();
  waitingWrites.clear();
  standAgain();
  devices.clear();
  currentDeviceId.value = '';
  setActivePinia(createPinia());
});

/** Files run one after the other in the same world: none leaves its stand-ins to the next. */
afterAll(() => {
  isOver = true;
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  Object.assign(vi, { waitFor, waitUntil });
});
