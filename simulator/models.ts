import { SimulatedDevice, type Model, type Port } from './device';
import { KeyboardFirmware, type KeyboardInfo } from './firmware/keyboard';
import { MouseFirmware, type MouseInfo } from './firmware/mouse';
import { colourAnimation, screenAnimation } from './firmware/pictures';
import { FULL_TRAVEL } from './firmware/switches';

const ports = (reportSize: number): Port[] => [
  { name: 'typing', usagePage: 1, usage: 6, reportSize: 1 },
  { name: 'vendor', usagePage: 0xff60, usage: 0x61, reportSize },
  { name: 'bulk', usagePage: 0xff67, usage: 1, reportSize: 4104 },
];

export class SimulatedKeyboard extends SimulatedDevice<KeyboardFirmware> {
  /** The last move of each key. */
  readonly #moves = new Map<number, Promise<void>>();

  constructor(model: Model, info: Partial<KeyboardInfo>) {
    const { vendorId, productId } = model;
    super(model, new KeyboardFirmware({ vendorId, productId, ...info }));
  }

  /** The four bytes of a key's slot. */
  slot(slot: number, area?: Parameters<KeyboardFirmware['slot']>[1]) {
    return this.firmware.slot(slot, area);
  }

  get memory() {
    return this.firmware.memory;
  }

  /** Holds a key at a depth, in hundredths of a millimetre; 0 lets it go. */
  move(slot: number, depth: number) {
    const sample = this.firmware.switches.move(slot, depth);
    if (sample) this.push(...sample);
  }

  /** Moves a key like a finger does, after the moves before, and resolves when it is at that depth. */
  glide(slot: number, depth = FULL_TRAVEL, ms = 120) {
    const move = (this.#moves.get(slot) ?? Promise.resolve()).then(() => this.#glide(slot, depth, ms));
    this.#moves.set(slot, move);
    return move;
  }

  async #glide(slot: number, depth: number, ms: number) {
    const start = this.firmware.switches.depth(slot);
    const steps = Math.max(1, Math.round(ms / 12));
    for (let step = 1; step <= steps; step++) {
      await new Promise((resolve) => setTimeout(resolve, ms / steps));
      this.move(slot, Math.round(start + ((depth - start) * step) / steps));
    }
  }

  /** Presses a key down to a depth and lets it go. */
  async press(slot: number, depth = FULL_TRAVEL, ms = 120) {
    await this.glide(slot, depth, ms);
    await this.glide(slot, 0, ms);
  }

  /** The animation that was uploaded to the key lights or to the dot-matrix screen. */
  animation(target: 'keys' | 'dotMatrix', lights: number) {
    const upload = this.firmware.uploads.get(target === 'keys' ? 0x42 : 0x41);
    return upload && colourAnimation(upload, lights);
  }

  /** The frames that were uploaded to the colour screen. */
  screenAnimation(width: number, height: number) {
    const upload = this.firmware.uploads.get(0x50);
    return upload && screenAnimation(upload, width * height);
  }

  /** It was reset on the keyboard itself. */
  noticeReset() {
    this.push(0x55, 0xfc, 5);
  }

  noticeState(type: number, value: number) {
    this.push(0x55, 0xfa, type, value);
  }
}

/** A receiver together with the keyboard behind it. */
class SimulatedReceiver extends SimulatedKeyboard {
  sleep() {
    this.push(0x55, 0xfc, 6);
    this.silent = true;
  }

  wake() {
    this.silent = false;
    this.push(0xa6, 0xff, 1);
  }

  loseLink() {
    this.push(0x55, 0xfc, 4);
    this.silent = true;
  }
}

/** Wired, 32-byte reports, first frame version. */
export const kavri8k = (info: Partial<KeyboardInfo> = {}) =>
  new SimulatedKeyboard(
    { vendorId: 14502, productId: 10059, productName: 'KAVRI 8K', ports: ports(32) },
    info,
  );

/** Wired, 64-byte reports, a knob, animations of its own, updates over the air. */
export const kavri1k = (info: Partial<KeyboardInfo> = {}) =>
  new SimulatedKeyboard(
    { vendorId: 3141, productId: 32982, productName: 'KAVRI 1K', ports: ports(64) },
    { hasKnob: true, reportRate: 3, frameVersion: 1, product: 63, ...info },
  );

/** The receiver of the 8K keyboard; the report size decides which form of live colours it takes. */
export const receiver = (info: Partial<KeyboardInfo> = {}, reportSize: 32 | 64 = 32) =>
  new SimulatedReceiver(
    { vendorId: 3141, productId: 65278, productName: '2.4G Dongle', ports: ports(reportSize) },
    { workMode: 2, battery: 80, ...info },
  );

/** Magnetic switches with travel, trigger stages and calibration; `frameVersion: 0` streams the calibration. */
export const magnetic = (info: Partial<KeyboardInfo> = {}) =>
  new SimulatedKeyboard(
    { vendorId: 14502, productId: 20001, productName: 'Magnetic 84', ports: ports(64) },
    { frameVersion: 1, rtPrecision: 1, axisInfo: 2, maxProfile: 4, product: 201, ...info },
  );

/** Magnetic switches without trigger stages, measured in thousandths; its calibration is streamed. */
export const analog = (info: Partial<KeyboardInfo> = {}) =>
  new SimulatedKeyboard(
    { vendorId: 14502, productId: 20003, productName: 'Analog 84', ports: ports(64) },
    { rtPrecision: 2, axisInfo: 2, maxProfile: 4, product: 203, ...info },
  );

/** A dot-matrix screen, a colour screen, a light box, a side light and a knob. */
export const screens = (info: Partial<KeyboardInfo> = {}) =>
  new SimulatedKeyboard(
    { vendorId: 14502, productId: 20002, productName: 'Screens 84', ports: ports(64) },
    {
      hasKnob: true,
      frameVersion: 1,
      product: 202,
      tftDirection: 0,
      tftMaxFrames: 120,
      ledMaxFrames: 200,
      ...info,
    },
  );

export class SimulatedMouse extends SimulatedDevice<MouseFirmware> {
  get memory() {
    return this.firmware.memory;
  }

  /** Something changed on the mouse itself; the fields follow the type as the mouse sends them. */
  notice(type: 'connection' | 'battery' | 'lighting' | 'profile' | 'appKey' | 'state', ...fields: number[]) {
    const number = { connection: 1, battery: 2, lighting: 3, profile: 4, appKey: 5, state: 7 }[type];
    this.push(0x55, 0xfb, number, ...fields);
  }

  /** The profile button on the mouse; profiles count from 0. */
  switchProfile(profile: number) {
    this.firmware.currentProfile = profile;
    this.notice('profile', profile);
  }
}

export function mouse(info: Partial<MouseInfo> = {}) {
  const model = { vendorId: 3141, productId: 64256, productName: 'ZEMTO USB Mouse', ports: ports(64) };
  return new SimulatedMouse(
    model,
    new MouseFirmware({ vendorId: model.vendorId, productId: model.productId, ...info }),
  );
}
