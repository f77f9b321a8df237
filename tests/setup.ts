import 'fake-indexeddb/auto';
import { createPinia, setActivePinia } from 'pinia';
import { afterAll, beforeEach, vi } from 'vitest';
import { waitingWrites } from '@/store/changeQueue';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { forgetPersistedRefs } from '@/store/persisted';

beforeEach(() => {
  localStorage.clear();
  forgetPersistedRefs();
  waitingWrites.clear();
  devices.clear();
  currentDeviceId.value = '';
  setActivePinia(createPinia());
});

/** Files run one after the other in the same world: none leaves its stand-ins to the next. */
afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});
