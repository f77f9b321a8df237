/*
 * Writes macros to a simulated keyboard, checks the bytes in its memory and reads them back. The
 * device record matters as much as the memory: it must follow a successful write and stay as it
 * was when a read breaks off or a list is refused.
 */
import { expect, it } from 'vitest';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { getMacroData, setMacroData } from './macros';

const press = { isPress: true, actionType: 3, keyCode: 4, delay: 10 };
const release = { ...press, isPress: false };
const macros = [
  { macroId: 0, name: 'Greeting', actions: [press, release] },
  { macroId: 5, name: 'Click', actions: [{ ...press, actionType: 1 }] },
];

it('macros are written behind their table and read back with the names that the computer keeps', async () => {
  const { keyboard, device, record } = await openKeyboard();
  expect(await setMacroData(device, null, macros)).toBe(true);
  const memory = new DataView(keyboard.memory.macros.buffer);
  // The table has 100 addresses of 4 bytes, so the first block starts at 400. It is 12 bytes long,
  // which puts the next at 412; an unused number holds 0.
  expect([0, 1, 5].map((id) => memory.getUint32(id * 4, true))).toEqual([400, 0, 412]);
  expect(Array.from(keyboard.memory.macros.subarray(400, 412))).toEqual([
    4, 0, 0, 0, 10, 0, 4, 0xb0, 10, 0, 4, 0x30,
  ]);
  // Only the end of the blocks ends the whole write.
  expect(keyboard.received(0x25).filter((report) => report[6] === 1)).toHaveLength(1);

  expect(await getMacroData(device)).toEqual(macros);
  expect(record.value.macroDataList).toEqual(macros);
});

it('a keyboard that goes away takes no macros with it', async () => {
  quietConsole();
  const { keyboard, device, record } = await openKeyboard();
  await setMacroData(device, null, macros);
  // The table takes 17 reports, each macro two.
  keyboard.failSends({ command: 0x15, skip: 18, count: 100 });
  // The 18 sends that get through cover the table and half of the first macro, so the read fails
  // midway.
  await expect(getMacroData(device)).rejects.toBeDefined();
  expect(record.value.macroDataList).toEqual(macros);
});

it('a macro number out of range changes nothing', async () => {
  const { keyboard, device, record } = await openKeyboard();
  await expect(setMacroData(device, null, [...macros, { macroId: 100, actions: [] }])).rejects.toThrow(
    '0-99',
  );
  // Numbers are checked before anything is sent, so the valid macros in the list aren't written
  // either.
  expect(keyboard.received()).toEqual([]);
  expect(record.value.macroDataList).toBeUndefined();
});
