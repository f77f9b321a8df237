import 'fake-indexeddb/auto';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach } from 'vitest';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { forgetPersistedRefs } from '@/store/persisted';

beforeEach(() => {
  localStorage.clear();
  forgetPersistedRefs();
  devices.clear();
  currentDeviceId.value = '';
  setActivePinia(createPinia());
});
