/*
 * Opens a keyboard in a browser that can't store profiles, and checks that they still work from
 * memory with a single warning.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { kavri1k, kavri8k, plugIn } from '~sim/index';
import { isCurrentDeviceRead } from '../completeRead';
import { useHidDevicesStore } from '../store';
import { createProfile, getProfileConfig, switchAndApplyProfile } from '.';

afterEach(() => void vi.restoreAllMocks());

it.each([
  [
    'keeps no database',
    kavri8k(),
    () =>
      vi.spyOn(indexedDB, 'open').mockImplementation(() => {
        // Already the first read fails here, and load falls back to memory.
        throw new DOMException('No access', 'SecurityError');
      }),
  ],
  [
    'has no room left',
    kavri1k(),
    () =>
      vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
        // Here reading works, and the first write of the new library fails instead.
        throw new DOMException('The disk is full', 'QuotaExceededError');
      }),
  ],
])('lasts as long as the page where the browser %s, and says so', async (_, model, failStore) => {
  const warning = vi.fn();
  vi.stubGlobal('$loadingBar', { start() {}, finish() {}, error() {} });
  vi.stubGlobal('$message', { warning });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  failStore();
  const { keyboard } = plugIn(model);
  const store = useHidDevicesStore();
  await store.initialize();
  expect(isCurrentDeviceRead()).toBe(true);
  // Once a library is held in memory, later reads and writes skip the database, so the warning
  // isn't repeated.
  expect(warning).toHaveBeenCalledExactlyOnceWith('profiles_not_kept');

  const deviceId = store.currentDeviceId;
  const other = plainCopy(useProtocolStore().deviceStorage);
  other.ledEffect!.speed = 1;
  await createProfile(deviceId, other, 'other');
  expect(await switchAndApplyProfile(deviceId, 1)).toBe(true);
  // The speed of the second profile reached the device, so switching works without a database.
  expect(keyboard.memory.ledEffect[10]).toBe(1);
  expect(await getProfileConfig(deviceId)).toMatchObject({ currentProfileIndex: 1 });
});
