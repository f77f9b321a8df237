import { SimulatedInterface, type SimulatedHid } from './hid';

export interface Port {
  name: 'typing' | 'vendor' | 'bulk';
  usagePage: number;
  usage: number;
  /** Bytes of one report. */
  reportSize: number;
}

export interface Model {
  vendorId: number;
  productId: number;
  productName: string;
  /** In the order in which the system lists them. */
  ports: Port[];
}

/** What a firmware does about one report. */
export interface Reaction {
  answer?: Uint8Array | undefined;
  /** Reports that it sends on its own afterwards. */
  notices?: Uint8Array[];
  restart?: boolean;
}

export interface Firmware {
  receive(report: Uint8Array, port: Port['name']): Reaction;
  powerUp(): void;
  /** Everything that outlives a power loss, as text. */
  save(): string;
  restore(saved: string): void;
}

export interface ReceivedReport {
  port: Port['name'];
  command: number;
  bytes: Uint8Array;
  /** On the clock of `performance.now()`. */
  time: number;
}

interface FaultScope {
  /** Only reports of this command; without it, of any. */
  command?: number;
  /** How many reports it hits, 1 unless given. */
  count?: number;
  /** How many matching reports pass before. */
  skip?: number;
}

interface Fault {
  kind: 'lost answer' | 'late answer' | 'failed send';
  command: number | undefined;
  count: number;
  skip: number;
  ms: number;
}

const LOG_LIMIT = 10_000;

/** A device with its cable, its faults and the log of what reached it. */
export class SimulatedDevice<F extends Firmware = Firmware> {
  /** Milliseconds until an answer; 0 answers in the same turn of the event loop, never synchronously. */
  latency = 0;
  /** How an answer waits for its time. */
  wait = (respond: () => void, ms: number): void => void setTimeout(respond, ms);
  /** Takes every report and answers none; its memory stays as it is. */
  silent = false;
  /** The page may see it without asking the user. */
  granted = true;
  /** Opens that fail from now on. */
  failingOpens = 0;
  /** Milliseconds that a restart takes. */
  restartTime = 300;
  /** Whether it comes back after it restarted. */
  comesBack = true;
  interfaces: SimulatedInterface[] = [];
  log: ReceivedReport[] = [];
  /** Called after each report that reached the firmware. */
  onReceived?: () => void;

  #hid?: SimulatedHid;
  #faults: Fault[] = [];

  constructor(
    readonly model: Model,
    readonly firmware: F,
  ) {}

  /** The interface that the program talks to. */
  get vendor() {
    return this.#interface('vendor');
  }

  /** The interface for bulk uploads. */
  get bulk() {
    return this.#interface('bulk');
  }

  /** Connects it, with new interface objects each time; without an argument to where it was before. */
  plug(hid = this.#hid) {
    if (!hid) throw new Error('Plug the device into a SimulatedHid first');
    if (this.interfaces.length) return;
    this.#hid = hid;
    if (!hid.devices.includes(this)) hid.devices.push(this);
    this.firmware.powerUp();
    this.interfaces = this.model.ports.map((port) => new SimulatedInterface(this, port));
    if (this.granted) for (const each of this.interfaces) hid.announce('connect', each);
  }

  /** As in a browser, its interfaces stay open until the page closes them. */
  unplug() {
    const gone = this.interfaces;
    this.interfaces = [];
    if (this.granted) for (const each of gone) this.#hid?.announce('disconnect', each);
  }

  replug() {
    this.unplug();
    this.plug();
  }

  /** Bytes of the reports received so far, oldest first, all or those of one command. */
  received(command?: number) {
    return this.log
      .filter((each) => command === undefined || each.command === command)
      .map((each) => each.bytes);
  }

  /** The report is carried out, its answer never arrives. */
  loseAnswers(scope: FaultScope = {}) {
    this.#addFault('lost answer', scope);
  }

  /** The answer arrives after `ms` milliseconds. */
  delayAnswers(ms: number, scope: FaultScope = {}) {
    this.#addFault('late answer', scope, ms);
  }

  /** `sendReport` rejects, the device sees nothing. */
  failSends(scope: FaultScope = {}) {
    this.#addFault('failed send', scope);
  }

  /** Ends all faults that were asked for. */
  heal() {
    this.#faults = [];
    this.silent = false;
    this.failingOpens = 0;
  }

  /** Sends a report that nobody asked for. */
  push(...bytes: number[]) {
    this.vendor.deliver(Uint8Array.from(bytes));
  }

  /** A report from the page; throws when the sending itself is to fail. */
  receive(port: Port, bytes: Uint8Array, sender: SimulatedInterface) {
    const command = bytes[1] ?? 0;
    const fault = this.#takeFault(command);
    if (fault?.kind === 'failed send')
      throw new DOMException('Failed to write the report.', 'NotAllowedError');
    this.log.push({ port: port.name, command, bytes, time: performance.now() });
    if (this.log.length > LOG_LIMIT) this.log.splice(0, LOG_LIMIT / 2);
    if (this.silent || port.name === 'typing') return;

    const { answer, notices = [], restart } = this.firmware.receive(bytes, port.name);
    this.onReceived?.();
    const respond = () => {
      if (answer && fault?.kind !== 'lost answer') sender.deliver(answer);
      if (this.interfaces.length) for (const notice of notices) this.push(...notice);
      if (restart) this.restart();
    };
    const delay = fault?.ms || this.latency;
    if (delay) this.wait(respond, delay);
    else queueMicrotask(respond);
  }

  /** Leaves the bus for `restartTime` and comes back with new interface objects. */
  restart() {
    setTimeout(() => {
      this.unplug();
      if (this.comesBack) setTimeout(() => this.plug(), this.restartTime);
    }, 10);
  }

  #interface(name: Port['name']) {
    const found = this.interfaces[this.model.ports.findIndex((port) => port.name === name)];
    if (!found) throw new Error(`${this.model.productName} is not plugged in`);
    return found;
  }

  #addFault(kind: Fault['kind'], { command, count = 1, skip = 0 }: FaultScope, ms = 0) {
    this.#faults.push({ kind, command, count, skip, ms });
  }

  #takeFault(command: number) {
    const fault = this.#faults.find((each) => each.command === undefined || each.command === command);
    if (!fault) return undefined;
    if (fault.skip > 0) {
      fault.skip--;
      return undefined;
    }
    fault.count--;
    if (fault.count <= 0) this.#faults.splice(this.#faults.indexOf(fault), 1);
    return fault;
  }
}
