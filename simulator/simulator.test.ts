/*
 * Drives simulated keyboards, a mouse and a receiver through the HID calls that a web page makes,
 * then checks both the answers and what is left in the devices' memory. `opened` plugs a device in
 * and opens its vendor interface, and `ask` sends one request there and picks up the answer.
 * Faults, unplugging, sleep and key presses are set off on the device object itself. In the table
 * reads and writes the data begins at byte 8, which is why answers are cut from there.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { crc16 } from './firmware/update';
import { kavri1k, kavri8k, magnetic, mouse, plugIn, receiver, type SimulatedDevice } from './index';

// Two tests switch to fake timers and never switch back, so it is done here, even when an
// expectation failed half-way.
afterEach(() => void vi.useRealTimers());

/** Sends a request and gives the answer, or nothing when none came at once. */
async function ask(device: HIDDevice, ...request: number[]) {
  let answer: number[] | undefined;
  // Only the first report counts: `??=` leaves it in place when more follow before the listener
  // goes.
  const take = (event: HIDInputReportEvent) => (answer ??= [...new Uint8Array(event.data.buffer)]);
  device.addEventListener('inputreport', take);
  await device.sendReport(0, Uint8Array.from(request));
  // One microtask turn lets an answer arrive that needs no timer. An answer that waits on a timer
  // comes after the listener is gone, and `ask` gives undefined.
  await Promise.resolve();
  device.removeEventListener('inputreport', take);
  return answer;
}

async function opened<D extends SimulatedDevice>(device: D) {
  const { hid } = plugIn(device);
  await device.vendor.open();
  return { hid, device, port: device.vendor };
}

describe('the HID surface', () => {
  it('refuses reports on a closed, an oversized and a lost connection', async () => {
    const { device, port } = await opened(kavri8k());
    // 33 bytes are one too many. The next attempt sends 32, so that only the closed connection can
    // be the reason for its refusal.
    await expect(port.sendReport(0, new Uint8Array(33))).rejects.toThrow('write');
    await port.close();
    await expect(port.sendReport(0, new Uint8Array(32))).rejects.toThrow('opened');
    device.unplug();
    await expect(port.open()).rejects.toThrow('disconnected');
  });

  it('leaves a pulled device open, and neither sends nor refuses until it is closed', async () => {
    const { device, port } = await opened(kavri8k());
    const heard = vi.fn();
    port.addEventListener('inputreport', heard);
    const request = Uint8Array.of(0xaa, 0x10);
    device.onReceived = () => device.unplug();
    await port.sendReport(0, request);
    // `heard` takes both outcomes, so a send that resolved or rejected would be noticed either
    // way. It must not be awaited, as it is expected to stay pending.
    port.sendReport(0, request).then(heard, heard);
    // A timer runs only after all waiting microtasks, so anything that the send had settled would
    // have been heard by now.
    await new Promise((resolve) => setTimeout(resolve));
    expect(heard).not.toHaveBeenCalled();
    expect(device.received()).toHaveLength(1);
    expect(port.opened).toBe(true);
    await port.close();
    await expect(port.sendReport(0, request)).rejects.toThrow('opened');
  });

  it('announces an unplugged device and brings it back as new objects with the same memory', async () => {
    const { hid, device, port } = await opened(kavri8k());
    const events: [string, boolean][] = [];
    for (const type of ['disconnect', 'connect'] as const)
      hid.addEventListener(type, (event) => events.push([type, event.device === port]));
    device.memory.keys[0] = 9;
    device.replug();
    // The old object hears of its own disconnection but is in none of the three connect events, as
    // those carry new objects.
    expect(events.filter(([, isOld]) => isOld)).toEqual([['disconnect', true]]);
    expect(events.filter(([type]) => type === 'connect')).toHaveLength(3);
    expect(await hid.getDevices()).not.toContain(port);
    expect(device.slot(0)[0]).toBe(9);
  });

  it('shows a device only after the user chose it, until it is forgotten', async () => {
    const keyboard = kavri8k();
    keyboard.granted = false;
    const { hid } = plugIn(keyboard);
    expect(await hid.getDevices()).toEqual([]);
    // A filter that matches nothing gives an empty list and grants nothing.
    expect(await hid.requestDevice({ filters: [{ vendorId: 1 }] })).toEqual([]);
    const [first] = await hid.requestDevice({ filters: [{ vendorId: 14502, usagePage: 0xff60 }] });
    expect(await hid.getDevices()).toContain(first);
    await first?.forget();
    expect(await hid.getDevices()).toEqual([]);
  });
});

describe('faults', () => {
  it('fails the chosen report only: sending, answering or answering in time', async () => {
    vi.useFakeTimers();
    const { device, port } = await opened(kavri8k());
    // `skip: 1` lets the first write pass and fails the second, so the slot still holds 1
    // afterwards.
    device.failSends({ command: 0x22, skip: 1 });
    const write = (value: number) => ask(port, 0xaa, 0x22, 1, 0, 0, 0, 0, 0, value);
    expect(await write(1)).toBeDefined();
    await expect(write(2)).rejects.toThrow();
    expect(device.slot(0)[0]).toBe(1);

    // A lost answer differs from a failed send: the write is carried out and 3 is stored, only the
    // reply is missing. The fault is used up by one report, so writing 4 is answered again.
    device.loseAnswers({ command: 0x22 });
    expect(await write(3)).toBeUndefined();
    expect(device.slot(0)[0]).toBe(3);
    expect(await write(4)).toBeDefined();

    device.delayAnswers(50);
    expect(await write(5)).toBeUndefined();
    // `ask` has already taken its listener off, so a new one is needed to see the answer that
    // comes after 50 ms.
    const late = vi.fn();
    port.addEventListener('inputreport', late);
    vi.advanceTimersByTime(50);
    expect(late).toHaveBeenCalledOnce();
    // The writes of 1, 3, 4 and 5 arrived; the failed one with 2 is not counted.
    expect(device.received(0x22)).toHaveLength(4);
  });
});

describe('a keyboard', () => {
  it('keeps what is written into a table and gives it back by address', async () => {
    const { device, port } = await opened(kavri8k());
    const read = () => ask(port, 0xaa, 0x12, 4, 132, 0);
    expect((await read())?.slice(0, 12)).toEqual([0x55, 0x12, 4, 132, 0, 0, 0, 0, 2, 0, 20, 0]);
    await ask(port, 0xaa, 0x22, 4, 132, 0, 0, 1, 0, 2, 0, 4, 0);
    expect((await read())?.slice(8, 12)).toEqual([2, 0, 4, 0]);
    // Address 132 is 33 × 4, which is slot 33 at four bytes a slot. Its neighbour must be
    // untouched by the write.
    expect(device.slot(34)).toEqual([2, 0, 26, 0]);
  });

  it('keeps one memory a hardware profile, and all of it over a restart of the program', async () => {
    const { device, port } = await opened(kavri8k({ maxProfile: 3 }));
    expect((await ask(port, 0xaa, 0x90, 2))?.[2]).toBe(2);
    device.memory.keys.set([2, 0, 99, 0]);
    // Profile 4 is beyond `maxProfile`, so the answer names the profile that stays in use, 2.
    expect((await ask(port, 0xaa, 0x90, 4))?.[2]).toBe(2);

    const next = kavri8k();
    next.firmware.restore(device.firmware.save());
    expect(next.slot(0)).toEqual([2, 0, 99, 0]);
    // The key was changed while profile 2 was in use, so profile 1 must still have its own value
    // after the restore.
    expect([...next.firmware.profile(1).keys.subarray(0, 4)]).toEqual([2, 0, 41, 0]);
  });

  it('shows live colours until the next lighting write', async () => {
    const { port } = await opened(kavri8k());
    const shown = async () => (await ask(port, 0xaa, 0x33, 4, 0, 0, 0, 0, 0, 17))?.slice(8, 12);
    await ask(port, 0xaa, 0x32, 4, 0, 0, 0, 1, 0, 17, 1, 2, 3);
    expect(await shown()).toEqual([17, 1, 2, 3]);
    await ask(port, 0xaa, 0x23, 4, 0, 0, 0, 1, 0, 1, 7, 8, 9);
    expect(await shown()).toEqual([17, 7, 8, 9]);
  });

  it('shows each effect on the keys that it lights, in its colour and as bright as it is set', () => {
    const { firmware } = kavri8k();
    const lit = () => {
      const colours = Array.from({ length: 92 }, (_, slot) => firmware.shownColour(slot));
      // Black is dropped and equal colours fall together, so the size of the set counts different
      // colours, not lit keys.
      return new Set(colours.filter((colour) => colour.some(Boolean)).map(String));
    };
    const [STATIC, SINGLE_POINT, FLOWING, COLOURFUL] = [1, 2, 11, 1];
    // The last byte is the brightness. At 1 it leaves a fifth of the colour: 200 becomes 40 and
    // 100 becomes 20.
    firmware.memory.ledEffect.set([STATIC, 200, 100, 0, 0, 0, 0, 0, 0, 1]);
    expect(lit()).toEqual(new Set(['40,20,0']));
    firmware.memory.ledEffect[0] = SINGLE_POINT;
    expect(lit().size).toBeLessThan(4);
    firmware.memory.ledEffect.set([FLOWING, 0, 0, 0, 0, 0, 0, 0, COLOURFUL]);
    expect(lit().size).toBeGreaterThan(20);
  });

  it('takes bulk uploads and live frames on its second interface, each with its own answer', async () => {
    const { device } = await opened(kavri1k());
    const { bulk } = device;
    await bulk.open();
    expect((await ask(bulk, 0xaa, 0x42, 0, 0, 0, 2, 0, 0, 7))?.[1]).toBe(0x42);
    // The request announces two blocks, so nothing is kept as an upload until the second is in.
    // Together they make 2 × 4096 = 8192 bytes, with the second block's 8 at index 4096.
    expect(device.firmware.uploads.has(0x42)).toBe(false);
    await ask(bulk, 0xaa, 0x42, 0, 1, 0, 2, 0, 0, 8);
    const upload = device.firmware.uploads.get(0x42);
    expect([upload?.length, upload?.[0], upload?.[4096]]).toEqual([8192, 7, 8]);
    // The same command with 147 as its third byte goes straight to the screen and is answered as
    // 0x41.
    expect((await ask(bulk, 0xaa, 0x42, 147, 0, 0, 0, 1, 0, 5))?.[1]).toBe(0x41);
    expect(device.firmware.screen[0]).toBe(5);
  });

  it('tells how deep its keys are pressed and keeps what was uploaded as pictures', async () => {
    const { device, port } = await opened(magnetic());
    const stateOf = async (slot: number) =>
      (await ask(port, 0xaa, 0x68, 8, 0, 0, 0, 1, 0, slot))?.slice(8, 13);
    await ask(port, 0xaa, 0x69);
    await device.glide(49, 150, 0);
    // The bytes are a state, a reading and a depth, both numbers with the low byte first. At a
    // depth of 150 the reading is 1200 below the 4000 seen after the press.
    expect(await stateOf(49)).toEqual([0, 2800 & 0xff, 2800 >> 8, 150, 0]);
    await device.press(49, 340, 0);
    expect(await stateOf(49)).toEqual([2, 4000 & 0xff, 4000 >> 8, 0, 0]);

    await device.bulk.open();
    // Four bytes stand ahead of the pictures, with the delay of 10 among them; the other twelve
    // make two frames of six.
    const frames = [2, 0, 10, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];
    await ask(device.bulk, 0xaa, 0x41, 0, 0, 0, 1, 0, 0, ...frames);
    expect(device.animation('dotMatrix', 2)).toEqual({
      delay: 10,
      frames: [Uint8Array.of(1, 2, 3, 4, 5, 6), Uint8Array.of(7, 8, 9, 10, 11, 12)],
    });
    await ask(port, 0xaa, 0x34, 24, 0, 0, 0, 1, 0, 0x3a, 1, 0x5a, 26, 12, 24, 18, 0, 0, 4);
    expect(device.firmware.clocks).toEqual({ dotMatrix: { time: [26, 12, 24, 18, 0, 0], weekday: 4 } });
  });

  it('takes new firmware sector by sector and restarts into it', async () => {
    vi.useFakeTimers();
    const { device, port } = await opened(kavri1k({ version: '1.09' }));
    await ask(port, 0xaa, 0x82);
    vi.advanceTimersByTime(1000);
    // The interface is read from the device anew and opened again, as the restart ended the old
    // connection.
    await device.vendor.open();
    expect(device.firmware.running).toBe('boot');

    const image = Uint8Array.from({ length: 4100 }, (_, index) => index);
    // 74 × 55 + 26 = 4096, so chunk 75 ends exactly at the sector's end and chunk 76 carries the
    // last 4 bytes.
    const chunks = [...Array.from({ length: 74 }, () => 55), 26, 4];
    let start = 0;
    const send = async (number: number, damage = 0) => {
      const length = chunks[number - 1] ?? 0;
      const end = start + length;
      const isChecked = end % 4096 === 0 || end === image.length;
      // The checksum covers the current sector only: bytes 0 to 4095 for chunk 75, and 4096 to
      // 4099 for chunk 76. Other chunks carry 0xffff. `damage` flips bits to make it wrong.
      const crc = isChecked ? crc16(image.slice(end > 4096 ? 4096 : 0, end)) ^ damage : 0xffff;
      const header = [0xaa, 0x83, 0, number, 0, chunks.length, length, crc >> 8, crc & 0xff];
      return await ask(device.vendor, ...header, ...image.slice(start, end));
    };
    for (let number = 1; number < 75; number++) {
      // Between the first chunk and the end of a sector no answer comes.
      expect((await send(number))?.[2]).toBe(number === 1 ? 0 : undefined);
      start += 55;
    }
    // `start` stays where it is after the refusal, so the next call repeats the same chunk with a
    // correct checksum.
    expect((await send(75, 1))?.[2]).toBe(3);
    expect((await send(75))?.[2]).toBe(0);
    expect(device.firmware.info.corrupted, 'half an image can not run').toBe(true);
    start += 26;
    expect((await send(76))?.[2]).toBe(0);
    vi.advanceTimersByTime(1000);
    expect(device.firmware).toMatchObject({ running: 'app', info: { version: '1.10', corrupted: false } });
    expect(device.firmware.update.image).toEqual(image);
  });

  it('behind a receiver is silent while it sleeps', async () => {
    const { device, port } = await opened(receiver());
    const notices: number[][] = [];
    port.addEventListener('inputreport', ({ data }) => notices.push([...new Uint8Array(data.buffer, 0, 3)]));
    device.sleep();
    expect(await ask(port, 0xaa, 0x10, 24)).toBeUndefined();
    device.wake();
    // This has to be checked before the next request, whose answer would also land in `notices`.
    expect(notices).toEqual([
      [0x55, 0xfc, 6],
      [0xa6, 0xff, 1],
    ]);
    expect((await ask(port, 0xaa, 0x10, 24))?.slice(20, 24)).toEqual([17, 0, 8, 0]);
  });
});

it('a mouse keeps its buttons by profile and says what it is when asked as a keyboard', async () => {
  const { device, port } = await opened(mouse());
  const buttons = (profile: number) => ask(port, 0xaa, 0xa2, 8, 0, 0, profile, 1, 0, 3, 0, 0, 0, 1);
  await ask(port, 0xaa, 0xb2, 4, 0, 0, 2, 1, 0, 2, 0, 4, 0);
  expect((await buttons(0))?.slice(8, 16)).toEqual([1, 1, 4, 0, 1, 1, 1, 0]);
  // The write named profile 2, so only that profile has the new four bytes, and the profile in use
  // is still 0.
  expect((await buttons(2))?.slice(8, 16)).toEqual([1, 1, 4, 0, 2, 0, 4, 0]);
  expect((await ask(port, 0xaa, 0x10, 48))?.slice(18, 20)).toEqual([0xfe, 0xff]);
  expect(device.firmware.currentProfile).toBe(0);
});
