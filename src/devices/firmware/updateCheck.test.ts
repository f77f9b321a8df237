/*
 * Tests the version check at two depths: first the plain comparison of entries with a device, then
 * the whole query against a local server. The query needs the device table filled beforehand,
 * because the product name and connection type come from there. Its outcome is checked in the
 * returned value and in the shared refs, which outlive a test; each check writes the values for
 * "pad" anew.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { build } from '@/config/build';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { answerJson, startLocalServer } from '../../../tests/localServer';
import { checkDeviceUpdate, findDeviceUpdate, useUpdateState } from './updateCheck';

const offered = { productId: 8, productName: 'Pad', v: '1.3', file_name: 'pad.bin', isHex: true };
const info = { vid: 5, pid: 8, version: '1.20', manufacturer: 17, product: 8 };
const { hasNewVersion, isLatestVersion } = useUpdateState();

// Each row changes one offered entry for a device at "1.20", which is read as 1.2. So "1.2" counts
// as the same version, and "1.10" becomes 1.1 and is older.
it.each([
  ['a newer version', { v: 1.3 }, 'USB', true],
  ['the same version', { v: '1.2' }, 'USB', false],
  ['a version that is older as a decimal number', { v: '1.10' }, 'USB', false],
  ['another product name', { productName: 'Pad 2' }, 'USB', false],
  ['another product id', { productId: 9 }, 'USB', false],
  ['foreign codes, which matter only behind a receiver', { manufacturer: 1, product: 1 }, 'USB', true],
  ['foreign codes behind a receiver', { manufacturer: 17, product: 9 }, '2.4G', false],
  ['its own codes, as texts, behind a receiver', { manufacturer: '17', product: '8' }, '2.4G', true],
] as const)('compares with %s', (_, change, connectType, hasUpdate) => {
  expect(findDeviceUpdate([{ ...offered, ...change }], info, 'Pad', connectType).hasUpdate).toBe(hasUpdate);
});

beforeEach(() => {
  const device = { productName: 'Pad' } as HIDDevice;
  const keyboardConfig = { connectType: 'USB' } as KeyboardConfig;
  devices.set('pad', {
    device,
    isConnected: true,
    deviceType: 'keyboard',
    keyboardConfig,
    mouseConfig: null,
  });
  currentDeviceId.value = 'pad';
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => void (build.apiUrl = ''));

it('announces an update, unless it is only for those who ask', async () => {
  // Read again at each request, so assigning another entry changes the next answer without a new
  // server.
  let entry: object = offered;
  const { url, requests } = await startLocalServer((_, response) =>
    answerJson(response, { code: 1, data: entry }),
  );
  build.apiUrl = url;
  // The current version comes back as "1.2", since "1.20" went through a number. The service may
  // also send a single entry in place of a list.
  expect(await checkDeviceUpdate(info)).toEqual({
    hasUpdate: true,
    currentVersion: '1.2',
    latestVersion: offered,
  });
  expect(hasNewVersion.value).toBe(true);
  entry = { ...offered, isHideHome: true };
  expect(await checkDeviceUpdate(info)).toMatchObject({ hasUpdate: true });
  // The result still says that there is an update; only the announcement is held back by
  // isHideHome.
  expect(hasNewVersion.value).toBe(false);
  // No manufacturer or product is sent over USB; they are added for "2.4G" alone.
  expect(JSON.parse(requests[0]?.body ?? '')).toEqual({
    supplier_name: 'kavri',
    connect_type: 'USB',
    vid: 5,
    pid: 8,
    product_name: 'Pad',
  });
});

// An expected undefined means that the check could tell nothing, unlike a result whose hasUpdate
// is false.
it.each([
  ['an answer without firmware', 200, { code: 1 }, { hasUpdate: false }],
  [
    'odd extras',
    200,
    { code: 1, data: [{ ...offered, hexType: 'x', csType: {}, updateLog: 5, product: [], sha256: 7 }] },
    { hasUpdate: true, latestVersion: { file_name: 'pad.bin', sha256: '7' } },
  ],
  ['an entry without a file', 200, { code: 1, data: [{ productId: 8 }] }, { hasUpdate: false }],
  ['a refusal', 200, { code: 0, msg: 'no' }, undefined],
  ['an answer of another form', 200, 'hello', undefined],
  ['a failing service', 500, { code: 1, data: offered }, undefined],
])('tells "no update" from "not known": %s', async (_, status, answer, expected) => {
  const { url } = await startLocalServer((_, response) => answerJson(response, answer, status));
  build.apiUrl = url;
  const result = await checkDeviceUpdate(info);
  if (expected) expect(result).toMatchObject(expected);
  else expect(result).toBeUndefined();
  // True only for the rows without an update: a found update and a failed check both have to leave
  // this false.
  expect(isLatestVersion.value).toBe(expected?.hasUpdate === false);
});
