import 'fake-indexeddb/auto';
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
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  Object.assign(vi, { waitFor, waitUntil });
});
