/**
 * WebHID's own surface over simulated devices: what `navigator.hid` is to the program.
 * Nothing here knows what the reports mean; that is the firmware's business.
 */
import type { Port, SimulatedDevice } from './device';

/** Large reports go to a device only; what it sends stays small. */
const LARGEST_INPUT = 64;

const failure = (name: string, message: string) => new DOMException(message, name);

function bytesOf(data: BufferSource) {
  return ArrayBuffer.isView(data)
    ? new Uint8Array(data.buffer, data.byteOffset, data.byteLength).slice()
    : new Uint8Array(data).slice();
}

/** `EventTarget` as WebHID types it: listeners that know their event. */
type Target<T extends EventTarget> = new () => Pick<T, keyof EventTarget>;

/** One HID interface of a plugged device; a replugged device gets new objects. */
export class SimulatedInterface extends (EventTarget as Target<HIDDevice>) implements HIDDevice {
  oninputreport: HIDDevice['oninputreport'] = null;
  opened = false;

  readonly vendorId: number;
  readonly productId: number;
  readonly productName: string;
  readonly collections: HIDCollectionInfo[];

  readonly #unit: SimulatedDevice;
  readonly #port: Port;
  readonly #inputSize: number;

  constructor(unit: SimulatedDevice, port: Port) {
    super();
    this.#unit = unit;
    this.#port = port;
    this.vendorId = unit.model.vendorId;
    this.productId = unit.model.productId;
    this.productName = unit.model.productName;
    this.#inputSize = Math.min(port.reportSize, LARGEST_INPUT);
    const report = (reportCount: number) => [{ reportId: 0, items: [{ reportSize: 8, reportCount }] }];
    this.collections = [
      {
        usagePage: port.usagePage,
        usage: port.usage,
        type: 1,
        children: [],
        inputReports: report(this.#inputSize),
        outputReports: report(port.reportSize),
        featureReports: [],
      },
    ];
    this.addEventListener('inputreport', (event) => this.oninputreport?.call(this, event));
  }

  /** As on the real object; it also keeps reactive containers from wrapping it in a proxy. */
  get [Symbol.toStringTag]() {
    return 'HIDDevice';
  }

  async open() {
    if (this.opened) throw failure('InvalidStateError', 'The device is already open.');
    if (this.#isGone) throw failure('NetworkError', 'The device was disconnected.');
    if (this.#unit.failingOpens > 0) {
      this.#unit.failingOpens--;
      throw failure('NotAllowedError', 'Failed to open the device.');
    }
    this.opened = true;
  }

  async close() {
    this.opened = false;
  }

  async forget() {
    this.#unit.granted = false;
    for (const each of this.#unit.interfaces) each.opened = false;
  }

  async sendReport(reportId: number, data: BufferSource) {
    if (!this.opened) throw failure('InvalidStateError', 'The device must be opened first.');
    // As in a browser: it neither goes out nor fails.
    if (this.#isGone) return new Promise<void>(() => {});
    const bytes = bytesOf(data);
    if (reportId !== 0 || bytes.length > this.#port.reportSize)
      throw failure('NotAllowedError', 'Failed to write the report.');
    const report = new Uint8Array(this.#port.reportSize);
    report.set(bytes);
    this.#unit.receive(this.#port, report, this);
  }

  async sendFeatureReport(): Promise<void> {
    throw failure('NotAllowedError', 'The device has no feature reports.');
  }

  async receiveFeatureReport(): Promise<DataView> {
    throw failure('NotAllowedError', 'The device has no feature reports.');
  }

  /** Hands an input report to whoever listens; a closed or unplugged interface delivers nothing. */
  deliver(bytes: Uint8Array) {
    if (!this.opened || this.#isGone) return;
    const report = new Uint8Array(this.#inputSize);
    report.set(bytes.subarray(0, this.#inputSize));
    const data = new DataView(report.buffer);
    this.dispatchEvent(Object.assign(new Event('inputreport'), { device: this, reportId: 0, data }));
  }

  get #isGone() {
    return !this.#unit.interfaces.includes(this);
  }
}

function matches(device: HIDDevice, filters: HIDDeviceFilter[]) {
  return (
    !filters.length ||
    filters.some(
      (filter) =>
        (filter.vendorId ?? device.vendorId) === device.vendorId &&
        (filter.productId ?? device.productId) === device.productId &&
        device.collections.some(
          (collection) =>
            (filter.usagePage ?? collection.usagePage) === collection.usagePage &&
            (filter.usage ?? collection.usage) === collection.usage,
        ),
    )
  );
}

/** The page's own: a device may still be restarting when the page of a test is gone. */
const PageEvent = globalThis.Event;

export class SimulatedHid extends (EventTarget as Target<HID>) implements HID {
  onconnect: HID['onconnect'] = null;
  ondisconnect: HID['ondisconnect'] = null;

  /** Devices that were ever plugged in, those that are unplugged now included. */
  readonly devices: SimulatedDevice[] = [];

  /** The user at the chooser; returning nothing means that it was closed. */
  choose = (offered: SimulatedDevice[]): SimulatedDevice | undefined =>
    offered.find((device) => !device.granted) ?? offered[0];

  constructor() {
    super();
    this.addEventListener('connect', (event) => this.onconnect?.call(this, event));
    this.addEventListener('disconnect', (event) => this.ondisconnect?.call(this, event));
  }

  get [Symbol.toStringTag]() {
    return 'HID';
  }

  async getDevices(): Promise<HIDDevice[]> {
    return this.devices.filter((device) => device.granted).flatMap((device) => device.interfaces);
  }

  async requestDevice({ filters = [] }: Partial<HIDDeviceRequestOptions> = {}): Promise<HIDDevice[]> {
    const chosen = this.choose(
      this.devices.filter((device) => device.interfaces.some((each) => matches(each, filters))),
    );
    if (!chosen) return [];
    chosen.granted = true;
    return [...chosen.interfaces];
  }

  /** Tells the page that an interface came or went. */
  announce(type: 'connect' | 'disconnect', device: HIDDevice) {
    this.dispatchEvent(Object.assign(new PageEvent(type), { device }));
  }
}
