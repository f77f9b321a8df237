/*
 * Runs `transferPackets` against a device in memory that records each packet and answers through
 * `inputreport` events. The cases check the bytes that go out, which answers are accepted for
 * which packet, and how a request ends on silence, refusal or cancellation. Timers are fake, so a
 * time-out passes only when a test advances the clock. The link-loss handler is one shared mock,
 * set before each test and reset after it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { contentOf, isAbortError, setLinkLossHandler, transferPackets } from './transport';

/** A device that hands every request to `answer`, which replies whenever it likes. */
class TestDevice extends EventTarget {
  /**
   * Holds re-sends too, so its length tells how often a packet was tried.
   */
  sent: Uint8Array[] = [];
  opened = true;
  collections: unknown[];
  /**
   * The default `answer` does nothing, which makes a silent device. Reports of 32 bytes leave 24
   * for content after the 8 header bytes.
   */
  constructor(
    public answer: (packet: Uint8Array, reply: (report: number[]) => void, count: number) => void = () => {},
    reportSize = 32,
  ) {
    super();
    this.collections = [{ outputReports: [{ items: [{ reportCount: reportSize }] }] }];
  }
  /**
   * An arrow function, because tests pass it on bare, also to `setTimeout`, and it must keep its
   * `this`. Bytes that a test leaves out arrive as 0.
   */
  reply = (report: number[]) => {
    const bytes = new Uint8Array(32);
    bytes.set(report);
    this.dispatchEvent(Object.assign(new Event('inputreport'), { data: new DataView(bytes.buffer) }));
  };
  /**
   * The packet is recorded before it is answered, so the count starts at 1. As the method is
   * async, a throw in `answer` becomes a rejected send, which is how tests refuse a report.
   */
  async sendReport(_id: number, packet: Uint8Array) {
    this.sent.push(packet);
    this.answer(packet, this.reply, this.sent.length);
  }
}
const hid = (device: TestDevice) => device as unknown as HIDDevice;
/**
 * Repeats the command, length and address of a packet, as a device does that fills in addresses.
 * The content byte at place 8 is the low address byte unless given, so the packet for address 24
 * is answered with 24.
 */
const echo = (packet: Uint8Array, content = packet[3]!) => [
  0x55,
  packet[1]!,
  packet[2]!,
  packet[3]!,
  packet[4]!,
  0,
  0,
  0,
  content,
];
const onLinkLoss = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  for (const kind of ['warn', 'error'] as const) vi.spyOn(console, kind).mockImplementation(() => {});
  setLinkLossHandler(onLinkLoss);
  history.replaceState(null, '', '/index.html');
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  onLinkLoss.mockReset();
});

describe('a request', () => {
  // The 50 bytes are cut into 24, 24 and 2. Only the low 16 bits of an address are sent, low byte
  // first: 0x1fff0 goes out as f0 ff, and 24 further on 0x20008 goes out as 08 00.
  it('is cut into reports that carry address, length and the last-packet flag', async () => {
    const device = new TestDevice((packet, reply) => reply(echo(packet)));
    const data = Array.from({ length: 60 }, (_, i) => i);
    const answers = await transferPackets(hid(device), {
      cmd: 0x22,
      contentSize: 50,
      addrStart: 0x1fff0,
      data,
    });
    expect(device.sent.map((packet) => Array.from(packet.slice(0, 10)))).toEqual([
      [0xaa, 0x22, 24, 0xf0, 0xff, 0, 0, 0, 0, 1],
      [0xaa, 0x22, 24, 0x08, 0x00, 0, 0, 0, 24, 25],
      [0xaa, 0x22, 2, 0x20, 0x00, 0, 1, 0, 48, 49],
    ]);
    // Bytes 50 to 59 of `data` lie beyond `contentSize` and must not leak into the padding.
    expect(device.sent[2]!.slice(10).every((byte) => byte === 0)).toBe(true);
    expect(answers).toHaveLength(3);
  });

  // Extra header bytes start at place 5 and the flag sits at place 6, so a second extra byte
  // displaces it. A header of 4 bytes leaves 28 for content, which still fits one report.
  it.each([
    ['extra header bytes', { otherHeader: [7] }, [0xaa, 1, 24, 0, 0, 7, 1, 0]],
    ['an extra byte in place of the flag', { otherHeader: [7, 0] }, [0xaa, 1, 24, 0, 0, 7, 0, 0]],
    ['no flag', { isNeedLastPacketFlag: false }, [0xaa, 1, 24, 0, 0, 0, 0, 0]],
    [
      'a header of its own',
      { customHeader: [9, 8, 7, 6], headerCount: 4, contentSize: 28, data: [5, 4] },
      [9, 8, 7, 6, 5, 4, 0, 0],
    ],
  ])('takes %s', async (_, options, header) => {
    const device = new TestDevice((_packet, reply) => reply([0x55, 1]));
    await transferPackets(hid(device), { cmd: 1, ...options });
    expect(device.sent.map((packet) => Array.from(packet.slice(0, 8)))).toEqual([header]);
  });

  it('without content sends nothing', async () => {
    const device = new TestDevice();
    expect(await transferPackets(hid(device), { cmd: 1, contentSize: 0 })).toEqual([]);
    expect(device.sent).toEqual([]);
  });
});

describe('a silent device', () => {
  // The first send and three re-sends wait 500 ms each, 2000 ms in all. Command 0x1c is optional,
  // so its silence is not reported as a lost link.
  it.each([
    [0x12, 1],
    [0x1c, 0],
  ])('is given up after four sends of command %i', async (cmd, losses) => {
    const device = new TestDevice();
    const request = transferPackets(hid(device), { cmd });
    // The expectation is attached before the clock moves, or the rejection would come while
    // nothing handles it.
    const outcome = expect(request).rejects.toEqual([]);
    await vi.advanceTimersByTimeAsync(2000);
    await outcome;
    expect(device.sent).toHaveLength(4);
    expect(onLinkLoss).toHaveBeenCalledTimes(losses);
  });

  // Of five packets, two are answered and the third is not. The two answers are dropped and the
  // last two packets are never sent.
  it('ends a request without re-sends quietly, with nothing', async () => {
    const device = new TestDevice((packet, reply, count) => count < 3 && reply(echo(packet)));
    const request = transferPackets(hid(device), { cmd: 1, contentSize: 120, maxRetries: 0, timeout: 10 });
    await vi.advanceTimersByTimeAsync(10);
    expect(await request).toEqual([]);
    expect(device.sent).toHaveLength(3);
    expect(onLinkLoss).not.toHaveBeenCalled();
  });

  // The refused packet is tried four times after `refused - 1` answered ones, which makes `refused
  // + 3` sends. The clock is never advanced, so a refused send is tried again without waiting for
  // the time-out.
  it.each([
    ['at once is still there', 1, true, 0],
    ['in the middle of a request holds a mixture', 2, true, 1],
    ['because it is closed is lost', 1, false, 1],
  ])('that refuses a report %s', async (_, refused, opened, losses) => {
    const device = new TestDevice((packet, reply, count) => {
      if (count >= refused) throw new Error('refused');
      reply(echo(packet));
    });
    device.opened = opened;
    await expect(transferPackets(hid(device), { cmd: 1, contentSize: 48 })).rejects.toEqual([]);
    expect(device.sent).toHaveLength(refused + 3);
    expect(vi.getTimerCount()).toBe(0);
    expect(onLinkLoss).toHaveBeenCalledTimes(losses);
  });
});

describe('answers', () => {
  // The first three replies each differ in one thing: the command, the mark, and the address 99
  // instead of 24.
  it('of another command, mark or address are not taken', async () => {
    const device = new TestDevice((packet, reply) => {
      reply([0x55, 2]);
      reply([0xa6, 1]);
      reply([0x55, 1, 0, 99]);
      reply(echo(packet, 42));
    });
    const answers = await transferPackets(hid(device), { cmd: 1, addrStart: 24, checkAddr: true });
    expect(answers[0]![8]).toBe(42);
  });

  // The re-send goes out at 500 ms, and the late answer at 510 settles the first packet. Its twin
  // comes at 520, while the second packet waits until 540, and must be passed over because of its
  // address.
  it('that come late are not taken for the next packet', async () => {
    const device = new TestDevice((packet, reply, count) => {
      // The first packet's answer outlasts the time-out, so that it is answered twice.
      if (count === 1) setTimeout(reply, 510, echo(packet, 1));
      if (count === 2) setTimeout(reply, 20, echo(packet, 1));
      if (count === 3) setTimeout(reply, 30, echo(packet, 2));
    });
    const request = transferPackets(hid(device), { cmd: 1, contentSize: 48 });
    await vi.advanceTimersByTimeAsync(600);
    expect((await request).map((answer) => answer[8])).toEqual([1, 2]);
  });

  it('to a cancelled request are not taken for the next one', async () => {
    const device = new TestDevice();
    const controller = new AbortController();
    const cancelled = transferPackets(hid(device), {
      cmd: 1,
      addrStart: 24,
      abortSignal: controller.signal,
    }).catch(isAbortError);
    controller.abort();
    await cancelled;
    const next = transferPackets(hid(device), { cmd: 1 });
    await vi.advanceTimersByTimeAsync(0);
    // The late answer carries address 24, while the running request waits for address 0.
    device.reply(echo(device.sent[0]!, 1));
    device.reply(echo(device.sent[1]!, 2));
    expect((await next)[0]![8]).toBe(2);
  });

  // Each answer here has address 0, though the four packets ask for 0, 24, 48 and 72. Insisting on
  // the address after a re-send would leave the later packets unanswered.
  it('of a device that leaves addresses out are still taken after a re-send', async () => {
    const device = new TestDevice((_packet, reply, count) => count > 1 && reply([0x55, 1]));
    const request = transferPackets(hid(device), { cmd: 1, contentSize: 96 });
    await vi.advanceTimersByTimeAsync(1000);
    expect(await request).toHaveLength(4);
  });

  it('that hold less than was asked for are refused', () => {
    expect(() => contentOf([new Uint8Array(32)], 25)).toThrow('24 of 25');
    expect(contentOf([new Uint8Array(32).fill(1), new Uint8Array(32).fill(2)], 25).at(-1)).toBe(2);
  });
});

describe('requests of one device', () => {
  // Sharing a command, the second request stays unsent until the first has its answer, while
  // command 2 goes out at once.
  it('take turns when they await the same command, and only then', async () => {
    const device = new TestDevice();
    const [first, second] = [1, 1].map((cmd, i) => transferPackets(hid(device), { cmd, addrStart: i }));
    const other = transferPackets(hid(device), { cmd: 2 });
    expect(device.sent.map((packet) => [packet[1], packet[3]])).toEqual([
      [1, 0],
      [2, 0],
    ]);
    device.reply([0x55, 2]);
    device.reply([0x55, 1, 0, 0, 0, 0, 0, 0, 10]);
    await Promise.all([first, other]);
    await vi.advanceTimersByTimeAsync(0);
    device.reply([0x55, 1, 0, 1, 0, 0, 0, 0, 20]);
    expect((await second!)[0]![8]).toBe(20);
  });

  // The request cancelled while waiting is never sent. Cancelling the running one lets the last go
  // out, hence the addresses 0 and 5.
  it('free their place when cancelled, waiting or running', async () => {
    const device = new TestDevice();
    const running = new AbortController();
    const waiting = new AbortController();
    const requests = [running, waiting].map(({ signal }) =>
      transferPackets(hid(device), { cmd: 1, abortSignal: signal }).catch(isAbortError),
    );
    const last = transferPackets(hid(device), { cmd: 1, addrStart: 5 });
    waiting.abort();
    expect(await requests[1]).toBe(true);
    expect(device.sent).toHaveLength(1);
    running.abort();
    expect(await requests[0]).toBe(true);
    await vi.advanceTimersByTimeAsync(0);
    expect(device.sent.map((packet) => packet[3])).toEqual([0, 5]);
    device.reply([0x55, 1, 0, 5]);
    expect(await last).toHaveLength(1);
    expect(onLinkLoss).not.toHaveBeenCalled();
  });
});
