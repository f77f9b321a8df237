/*
 * Runs the macro reader and writer against a 64 KiB byte array in place of a device. The writer
 * fills the array through a recorded mock and the reader takes its bytes from the same array, so a
 * test can check the raw layout, spoil single entries between the two calls or see that nothing
 * was sent.
 */
import { expect, test, vi } from 'vitest';
import { readMacros, writeMacros } from './macroMemory';

const key = (keyCode: number, isPress = true) => ({ isPress, actionType: 3, keyCode, delay: 10 });

function memory() {
  const bytes = new Uint8Array(0x10000);
  const read = vi.fn(async (address: number, size: number) => bytes.slice(address, address + size));
  const write = vi.fn(async (address: number, content: Uint8Array) => bytes.set(content, address));
  return { bytes, read, write };
}

test('macros are laid out behind their table and read back with the names kept here', async () => {
  const { bytes, read, write } = memory();
  const macros = [
    { macroId: 5, name: 'Combo', actions: [key(4), { ...key(1, false), actionType: 1 }] },
    { macroId: 0, actions: [key(5)] },
    { macroId: 7, name: 'Empty', actions: [] },
  ];
  // The table of 100 slots takes 400 bytes, so macro 5, first in the list, starts at 400 (0x190),
  // and its 12 bytes put macro 0 at 412 (0x19c).
  await writeMacros(100, write, macros);
  expect(bytes.slice(0, 4)).toEqual(Uint8Array.of(0x9c, 1, 0, 0));
  expect(bytes.slice(20, 24)).toEqual(Uint8Array.of(0x90, 1, 0, 0));
  expect(bytes.slice(400, 412)).toEqual(Uint8Array.of(4, 0, 0, 0, 10, 0, 4, 0xb0, 10, 0, 1, 0x10));
  expect(write.mock.calls.map((call) => [call[0], call[1].length])).toEqual([
    [0, 400],
    [400, 20],
  ]);
  expect(await readMacros(100, read, macros)).toEqual([macros[1], macros[0]]);
});

test.each([-1, 32, 1.5])('the macro id %s is refused before anything is sent', async (macroId) => {
  const { write } = memory();
  await expect(writeMacros(32, write, [{ macroId, actions: [] }])).rejects.toThrow('0-31');
  expect(write).not.toHaveBeenCalled();
});

test('macros beyond the last address are refused before anything is sent', async () => {
  const { write } = memory();
  // A block of 8180 actions takes 4 * 8181 = 32724 bytes: one fits behind the 400-byte table, two
  // need 65848.
  const actions = Array.from({ length: 8180 }, () => key(4));
  const macros = [0, 1].map((macroId) => ({ macroId, actions }));
  await expect(writeMacros(100, write, macros)).rejects.toThrow('65536');
  expect(write).not.toHaveBeenCalled();
});

test('erased entries and blocks beyond the memory leave the other macros alone', async () => {
  const { bytes, read, write } = memory();
  await writeMacros(32, write, [
    { macroId: 0, actions: [key(4)] },
    { macroId: 3, actions: [key(5)] },
  ]);
  bytes.fill(0xff, 4, 8);
  // Slot 2 now points to 0xfffe, where even the four length bytes would run past the end.
  bytes.set([0xfe, 0xff, 0, 0], 8);
  // The length of macro 0 becomes 0xffff, which halves to 32767 actions.
  bytes.set([0xff, 0xff], 128);
  expect((await readMacros(32, read)).map(({ macroId }) => macroId)).toEqual([3]);
});

test('a device that falls silent in the middle rejects instead of losing macros', async () => {
  const { read, write } = memory();
  await writeMacros(32, write, [{ macroId: 0, actions: [key(4)] }]);
  // The table is still read; the next read, for the length of macro 0, fails with a list.
  read.mockImplementationOnce(read.getMockImplementation()!).mockRejectedValueOnce([]);
  await expect(readMacros(32, read)).rejects.toEqual([]);
});
