/*
 * Checks which total getFileList reports when the service's own count is plausible, textual or
 * impossible. A stubbed fetch wraps whatever `answer` returns in a successful envelope, so the
 * real request and parsing code runs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { build } from '@/config/build';
import { getFileList } from './community';

const answer = vi.fn<() => unknown>();
/**
 * Carries the `id` and `type` that the item schema demands; rows without them would be dropped.
 */
const rows = (count: number) => Array.from({ length: count }, (_, id) => ({ id, type: 4 }));

beforeEach(() => {
  build.apiUrl = 'https://maker.example';
  vi.stubGlobal('fetch', async () => Response.json({ code: 1, msg: '', data: answer() }));
});
afterEach(() => (build.apiUrl = ''));

test.each([
  ['what the service counts', 45, 20, 45],
  ['a count as text', '45', 20, 45],
  ['far more than there can be', 1e9, 20, 40],
  ['no end', 'Infinity', 20, 40],
  ['fewer than are there', -1, 20, 40],
  ['a part of one', 45.5, 20, 40],
  ['more, but none of them', 45, 0, 20],
  ['more at once than were asked for', 45, 30, 45],
])('a second page with %s', async (_, total, count, expected) => {
  // Page 2 with 20 rows has shown (2 - 1) * 20 + 20 = 40 items, the fallback for an unlikely
  // total; with no rows it is 20.
  answer.mockReturnValue({ list: { data: rows(count), total } });
  const { data } = await getFileList({ limit: 20, page: 2, device_id: 1, device_model: '' });
  expect(data!.total).toBe(expected);
  expect(data!.items).toHaveLength(Math.min(count, 20));
});
