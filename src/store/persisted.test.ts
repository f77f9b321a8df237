/*
 * Tests how a persisted ref keeps its value in `localStorage`: when changes are written, what a
 * failing write does, and when a stored value is refused. The tests share the key 'record', which
 * `stored` reads back without going through the ref. They let a tick pass after a change before
 * they look at the outcome.
 */
import { expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { setUnkeptHandler, usePersistedRef, writeOnce } from './persisted';

const stored = () => JSON.parse(localStorage.getItem('record') ?? 'null');

it('every change is written at once, also deep inside', async () => {
  const record = usePersistedRef('record', { keys: [{ name: 'A' }] });
  record.value.keys[0]!.name = 'B';
  await nextTick();
  expect(stored()).toEqual({ keys: [{ name: 'B' }] });
});

it('a full store is told once, and the values go on', async () => {
  const record = usePersistedRef('record', { count: 0 });
  const tell = vi.fn();
  setUnkeptHandler(tell);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const setItem = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('No room', 'QuotaExceededError');
  });
  // Each count gets its own tick, so that the two changes can't merge into a single failed write.
  for (const count of [1, 2]) {
    record.value.count = count;
    await nextTick();
  }
  setItem.mockRestore();
  expect(record.value.count).toBe(2);
  expect(tell).toHaveBeenCalledOnce();
});

it('a value that its reader could not use gives way to the default', () => {
  localStorage.setItem('record', '{"keys":[null]}');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The stored text parses as JSON, so it takes this check to refuse the `null` among the keys.
  const isSound = (stored: unknown) => (stored as { keys: unknown[] }).keys.every(Boolean);
  expect(usePersistedRef('record', { keys: [{}] }, isSound).value).toEqual({ keys: [{}] });
});

it('many changes are written together when their work ends, or when the page goes before', async () => {
  const record = usePersistedRef('record', { count: 0 });
  // The tick would let a write through after each change; a store still at 0 after two of them
  // shows that they are held back.
  const change = async () => {
    record.value.count += 1;
    await nextTick();
  };
  await writeOnce('record', async () => {
    await change();
    await change();
    expect(stored()).toEqual({ count: 0 });
  });
  await nextTick();
  expect(stored()).toEqual({ count: 2 });

  await writeOnce('record', async () => {
    await change();
    // The work hasn't ended here, so the 3 (2 from before and 1 more) has to be written because
    // the page goes.
    dispatchEvent(new Event('pagehide'));
    await nextTick();
    expect(stored()).toEqual({ count: 3 });
  });
});
