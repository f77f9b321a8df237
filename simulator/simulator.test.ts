import { describe, expect, it } from 'vitest';
import { kavri8k, plugIn } from './index';

async function ask(device: HIDDevice, ...request: number[]) {
  const answer = new Promise<Uint8Array>((resolve) =>
    device.addEventListener('inputreport', (event) => resolve(new Uint8Array(event.data.buffer)), {
      once: true,
    }),
  );
  await device.sendReport(0, Uint8Array.from(request));
  return [...(await answer)];
}

describe('a simulated keyboard', () => {
  it('keeps what is written into a table and gives it back, packet by packet', async () => {
    const { keyboard } = plugIn(kavri8k());
    await keyboard.vendor.open();
    expect(await ask(keyboard.vendor, 0xaa, 0x12, 4, 132, 0)).toEqual(
      expect.objectContaining({ 0: 0x55, 1: 0x12, 2: 4, 3: 132, 8: 2, 9: 0, 10: 20, 11: 0 }),
    );
    await ask(keyboard.vendor, 0xaa, 0x22, 4, 132, 0, 0, 1, 0, 2, 0, 4, 0);
    expect(keyboard.slot(33)).toEqual([2, 0, 4, 0]);
    expect(keyboard.slot(34)).toEqual([2, 0, 26, 0]);
    expect(keyboard.received(0x22)).toHaveLength(1);
  });
});
