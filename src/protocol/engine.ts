import { workerClearTimeout, workerSetTimeout } from '@/utils/workerTimers';
import { addressOf, type PacketBytes } from './frames';

/** A request that its caller cancelled: nothing to tell the user. */
export class AbortError extends Error {
  override readonly name = 'AbortError';
  constructor() {
    super('The request was cancelled');
  }
}
export const isAbortError = (error: unknown): error is AbortError => error instanceof AbortError;

/** A device that took a request and never answered it. */
class SilenceError extends Error {}

let handleLinkLoss = (_device: HIDDevice) => {};
/** Sets what happens when a device stays silent after the last re-send. */
export const setLinkLossHandler = (handler: typeof handleLinkLoss) => void (handleLinkLoss = handler);

/** Tells that a device has to be opened and read again. At the bare address nobody works with one. */
export const reportLinkLoss = (device: HIDDevice) => {
  if (location.pathname !== '/') handleLinkLoss(device);
};

/** Bytes of an output report, as the device declares them. */
export const reportSizeOf = (device: HIDDevice, fallback = 32) =>
  device.collections[0]?.outputReports?.[0]?.items?.[0]?.reportCount || fallback;

const commandName = (command: number) => `0x${command.toString(16).padStart(2, '0').toUpperCase()}`;

/** A device that some work has for itself: whatever else is to reach it waits until that is over. */
interface Reservation {
  includes: (device: HIDDevice) => boolean;
  /** The work's own commands. */
  commands: readonly number[];
  over: Promise<void>;
}
let reservation: Reservation | undefined;

/** Keeps devices from everything but these commands, until the returned function is called. */
export function reserveDevice(includes: Reservation['includes'], commands: Reservation['commands']) {
  let end = () => {};
  const over = new Promise<void>((resolve) => (end = resolve));
  reservation = { includes, commands, over };
  return () => {
    reservation = undefined;
    end();
  };
}

/** Nothing when the command may go out at once. */
const turnOf = (device: HIDDevice, command: number) =>
  reservation && !reservation.commands.includes(command) && reservation.includes(device)
    ? reservation.over
    : undefined;

/** Hands a packet to the device as soon as it may; a raised signal rejects without waiting for the send. */
export async function sendOutputReport(
  device: HIDDevice,
  packet: PacketBytes,
  abortSignal?: AbortSignal,
): Promise<void> {
  const turn = turnOf(device, packet[1]!);
  if (turn) await orAbort(turn, abortSignal);
  await orAbort(device.sendReport(0, packet), abortSignal);
}

function orAbort<T>(work: Promise<T>, signal?: AbortSignal): Promise<T> {
  if (!signal) return work;
  return new Promise((resolve, reject) => {
    const abort = () => reject(new AbortError());
    if (signal.aborted) abort();
    signal.addEventListener('abort', abort);
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort));
  });
}

interface ReportWait {
  command: number;
  timeout: number;
  matches: (report: Uint8Array) => boolean;
  abortSignal?: AbortSignal;
  /** Runs once the wait is armed, so that no answer comes too early; its failure ends the wait. */
  send?: () => Promise<unknown>;
}

/** Resolves with the first input report that matches. */
export async function awaitReport(device: HIDDevice, wait: ReportWait): Promise<Uint8Array> {
  const { command, timeout, matches, abortSignal, send } = wait;
  // The time for the answer runs from when its request may go out.
  const turn = turnOf(device, command);
  if (turn) await orAbort(turn, abortSignal);
  return new Promise((resolve, reject) => {
    if (abortSignal?.aborted) return reject(new AbortError());

    const close = () => {
      device.removeEventListener('inputreport', listen);
      abortSignal?.removeEventListener('abort', abort);
      workerClearTimeout(timer);
    };
    const fail = (error: unknown) => {
      close();
      reject(error);
    };
    const abort = () => fail(new AbortError());
    const listen = ({ data }: HIDInputReportEvent) => {
      const report = new Uint8Array(data.buffer, data.byteOffset, data.byteLength);
      if (!matches(report)) return;
      close();
      resolve(report);
    };
    const timer = workerSetTimeout(
      () => fail(new SilenceError(`No answer to ${commandName(command)} within ${timeout} ms`)),
      timeout,
    );
    abortSignal?.addEventListener('abort', abort);
    device.addEventListener('inputreport', listen);
    send?.().catch(fail);
  });
}

/** One report of a request, and how its answer is known. */
export interface Packet {
  address: number;
  bytes: PacketBytes;
  matches: (report: Uint8Array) => boolean;
}

interface Exchange {
  command: number;
  responseCommand?: number;
  responseDevice?: HIDDevice;
  timeout: number;
  maxRetries: number;
  abortSignal?: AbortSignal;
  /** Answers tell in bytes 3 and 4 which packet they belong to, on devices that fill them in. */
  hasAddress: boolean;
  /** A device without this command is no lost device. */
  isOptional?: boolean;
}

/**
 * Sends packets one after another, each when the one before it was answered, and resolves with the answers.
 * Requests that await the same command of the same device take turns.
 */
export function exchange(
  device: HIDDevice,
  packets: Iterable<Packet>,
  options: Exchange,
): Promise<Uint8Array[]> {
  const { responseDevice = device, responseCommand = options.command, abortSignal } = options;
  const lane = laneOf(responseDevice, responseCommand);
  return inTurn(lane, abortSignal, async () => {
    const answers: Uint8Array[] = [];
    const late = options.hasAddress ? lane.late : undefined;
    late?.begin();
    for (const packet of packets) {
      const answer = await sendUntilAnswered(
        device,
        responseDevice,
        packet,
        options,
        late,
        answers.length > 0,
      );
      if (!answer) return [];
      answers.push(answer);
    }
    return answers;
  });
}

async function sendUntilAnswered(
  device: HIDDevice,
  responseDevice: HIDDevice,
  { address, bytes, matches }: Packet,
  { command, timeout, maxRetries, abortSignal, isOptional }: Exchange,
  late: LateAnswers | undefined,
  isBegun: boolean,
): Promise<Uint8Array | undefined> {
  for (let failures = 0; ;) {
    try {
      return await awaitReport(responseDevice, {
        command,
        timeout,
        matches: (report) => matches(report) && !late?.isLate(report),
        abortSignal,
        send: () => {
          late?.sent(address);
          return sendOutputReport(device, bytes, abortSignal);
        },
      });
    } catch (error) {
      if (abortSignal?.aborted || isAbortError(error)) throw new AbortError();
      if (maxRetries === 0) return undefined;
      failures += 1;
      if (failures > maxRetries) {
        console.error(`${commandName(command)} failed ${failures} times`, error);
        // An open device that refuses a request is still there: its caller tells. What was cut off in the middle left
        // it with a mixture, so that it has to be opened and read again.
        const isLost = error instanceof SilenceError || !device.opened || isBegun;
        if (isLost && !isOptional) reportLinkLoss(device);
        // Callers know a silent device by the empty list.
        throw [];
      }
      console.warn(`${commandName(command)} is sent again (${failures})`);
    }
  }
}

/**
 * Knows the answers that come after a packet was given up or sent again: while an address was sent more often
 * than it was answered, its answer can't belong to another packet. Answers beyond that come from devices that
 * don't fill the address in.
 */
class LateAnswers {
  #unanswered = new Map<number, number>();
  #current = 0;

  /** Of earlier requests only the last packet can still be answered. */
  begin() {
    const isOpen = this.#unanswered.get(this.#current);
    this.#unanswered = new Map(isOpen ? [[this.#current, 1]] : []);
  }

  sent(address: number) {
    this.#current = address & 0xffff;
    this.#unanswered.set(this.#current, (this.#unanswered.get(this.#current) ?? 0) + 1);
  }

  isLate(report: Uint8Array) {
    const address = addressOf(report);
    const count = this.#unanswered.get(address) ?? 0;
    if (count > 0) this.#unanswered.set(address, count - 1);
    return count > 0 && address !== this.#current;
  }
}

/** The requests that await one command of one device: one at a time. */
interface Lane {
  last?: Promise<unknown>;
  late: LateAnswers;
}
const lanes = new WeakMap<HIDDevice, Map<number, Lane>>();

function laneOf(device: HIDDevice, command: number): Lane {
  const ofDevice = lanes.get(device) ?? new Map<number, Lane>();
  lanes.set(device, ofDevice);
  const lane = ofDevice.get(command) ?? { late: new LateAnswers() };
  ofDevice.set(command, lane);
  return lane;
}

function inTurn<T>(lane: Lane, signal: AbortSignal | undefined, run: () => Promise<T>): Promise<T> {
  const start = () => (signal?.aborted ? Promise.reject(new AbortError()) : run());
  const work = lane.last ? lane.last.then(start) : start();
  const end = work
    .catch(() => {})
    .finally(() => {
      if (lane.last === end) lane.last = undefined;
    });
  lane.last = end;
  return orAbort(work, signal);
}
