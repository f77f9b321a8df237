/*
 * Answers the reports that a program sends to a mouse, out of four separate profile memories and
 * one set of identity fields. `receive` takes the command, length, address and profile from fixed
 * places in the report, reads or changes the matching area and hands back an answer, or an empty
 * reaction when there is none. The profile named in a report is independent of `currentProfile`,
 * which tells the one in use. `save` and `restore` carry all this state as JSON.
 */
import type { Firmware, Reaction } from '../device';
import { answerTo } from './answer';
import {
  allocate,
  readArea,
  restoreMemory,
  saveMemory,
  u16,
  versionBytes,
  writeArea,
  type Memory,
} from './memory';

const PROFILES = 4;
const MACRO_SPACE = 2048;

/**
 * Sizes in bytes. The macro space is shared out evenly, so each profile gets 128 + 2048 / 4 = 640
 * bytes.
 */
const areaSizes = {
  parameters: 128,
  /** One action a button, in the order of the button numbers. */
  buttons: 32,
  light: 56,
  /** The table of addresses and the macros behind it. */
  macros: 128 + MACRO_SPACE / PROFILES,
};

type MouseArea = keyof typeof areaSizes;

const areasRead: Record<number, MouseArea> = { 0xa1: 'parameters', 0xa3: 'light', 0xa5: 'macros' };
const areasWritten: Record<number, MouseArea> = {
  0xb1: 'parameters',
  0xb2: 'buttons',
  0xb3: 'light',
  0xb5: 'macros',
};
/**
 * The selector is looked up whole and not as a set of bits: 3 matches nothing, and only 255 brings
 * the parameters back.
 */
const areasReset: Record<number, readonly MouseArea[]> = {
  1: ['buttons'],
  2: ['light'],
  4: ['macros'],
  255: ['parameters', 'buttons', 'light', 'macros'],
};

/** A keyboard's answer marks a mouse by this sensor. */
const MOUSE_SENSOR = 0xfffe;
const SENSOR_STEP = 50;

const defaultMouseInfo = {
  vendorId: 0,
  productId: 0,
  version: '1.02',
  manufacturer: 17,
  product: 100,
  serial: 1,
  /** 0 cable, 1 Bluetooth, 2 receiver. */
  workMode: 0,
  battery: 85,
  charging: 0,
  sensor: 3395,
};

export type MouseInfo = typeof defaultMouseInfo;

const levelColours = [
  [0xff, 0x40, 0x40],
  [0xff, 0xa0, 0x20],
  [0x40, 0xd0, 0x60],
  [0x20, 0xc0, 0xe0],
  [0x40, 0x70, 0xff],
  [0xa0, 0x60, 0xff],
  [0xff, 0x60, 0xc0],
  [0xff, 0xff, 0xff],
];

/**
 * Low byte first: 26000 / 50 = 520 becomes [8, 2]. A value above 65535 does not fit.
 */
const word = (value: number) => [value & 0xff, value >> 8];

function factory(): Memory<MouseArea> {
  const memory = allocate(areaSizes);
  // Left, right, middle, forward, back.
  [1, 2, 4, 16, 8].forEach((button, index) => memory.buttons.set([1, 1, button, 0], index * 4));
  memory.light.set([1, 1, 1, 3, 0, 0, 0, 0, 1, 0, 3, 3, 0xff, 0xff, 0xff]);
  // 1 minute until it sleeps, 8 ms debounce, 1000 Hz; the first five levels in use, the second one active.
  memory.parameters.set([0, 0, 6, 8, 3, 0]);
  memory.parameters.set([0x1f, 1], 13);
  [400, 800, 1600, 2400, 3200, 6400, 12800, 26000].forEach((dpi, level) => {
    // Each level takes four bytes from 15 on and three colour bytes from 47 on, so the eight
    // levels end exactly where the colours begin (15 + 8 * 4 = 47). 800 DPI is level 1 and puts
    // [16, 0, 16, 0] at 19.
    memory.parameters.set([...word(dpi / SENSOR_STEP), ...word(dpi / SENSOR_STEP)], 15 + level * 4);
    memory.parameters.set(levelColours[level]!, 47 + level * 3);
  });
  memory.parameters[75] = 100;
  return memory;
}

/** A mouse's program and memory, without the cable. */
export class MouseFirmware implements Firmware {
  readonly info: MouseInfo;
  /** Counted from 0. */
  currentProfile = 0;
  readonly #profiles = Array.from({ length: PROFILES }, factory);

  constructor(info: Partial<MouseInfo> = {}) {
    this.info = { ...defaultMouseInfo, ...info };
  }

  /** The areas of the profile in use. */
  get memory() {
    return this.profile(this.currentProfile);
  }

  /** The areas of a hardware profile, counted from 0. */
  profile(number: number) {
    const memory = this.#profiles[number];
    if (!memory) throw new Error(`There is no hardware profile ${number}`);
    return memory;
  }

  powerUp() {}

  receive(report: Uint8Array): Reaction {
    const command = report[1] ?? 0;
    const length = Math.min(report[2] ?? 0, report.length - 8);
    const address = u16(report, 3);
    // Undefined for a profile above 3. That is checked only further down, because the identity
    // commands and the profile switch do not touch a profile's memory.
    const memory = this.#profiles[report[5] ?? 0];
    if (report[0] !== 0xaa) return {};
    if (command === 0x10) return { answer: answerTo(report, readArea(this.#probed(), address, length)) };
    if (command === 0xa0) return { answer: answerTo(report, readArea(this.#deviceInfo(), address, length)) };
    if (command === 0xc1) {
      // Byte 2 is the wanted profile here, not a length. A number above 3 changes nothing, and the
      // answer then tells the profile that stayed.
      if ((report[2] ?? 0) < PROFILES) this.currentProfile = report[2] ?? 0;
      return { answer: Uint8Array.of(0x55, command, this.currentProfile) };
    }
    if (!memory) return {};
    if (command === 0x0f) {
      const fresh = factory();
      for (const area of areasReset[report[2] ?? 255] ?? []) memory[area].set(fresh[area]);
      return { answer: answerTo(report) };
    }
    if (command === 0xa2) {
      const actions = new Uint8Array(length);
      for (let at = 0; at < length; at += 4) {
        // Every fourth data byte names a button, counted from 1, and its action takes the same
        // place in the answer. Button 2 reads the four bytes at 4; a 0 leaves four zeros.
        const button = report[8 + at] ?? 0;
        if (button) actions.set(readArea(memory.buttons, (button - 1) * 4, 4), at);
      }
      return { answer: answerTo(report, actions) };
    }
    const read = areasRead[command];
    if (read) return { answer: answerTo(report, readArea(memory[read], address, length)) };
    const written = areasWritten[command];
    if (!written) return {};
    writeArea(memory[written], address, report.subarray(8, 8 + length));
    return { answer: answerTo(report) };
  }

  save() {
    const profiles = this.#profiles.map(saveMemory);
    return JSON.stringify({ info: this.info, currentProfile: this.currentProfile, profiles });
  }

  restore(saved: string) {
    const { info, currentProfile, profiles } = JSON.parse(saved);
    // Fills the existing object, since `info` is readonly; saved fields win over those given to
    // the constructor.
    Object.assign(this.info, info);
    this.#profiles.forEach((memory, index) => restoreMemory(memory, profiles[index]));
    this.currentProfile = currentProfile;
  }

  /** What it says when it is asked as a keyboard. */
  #probed() {
    const { info } = this;
    const bytes = new Uint8Array(48);
    bytes.set([...word(info.vendorId), ...word(info.productId), ...versionBytes(info.version)], 4);
    bytes.set([...word(MOUSE_SENSOR), ...word(info.manufacturer), ...word(info.product)], 10);
    bytes.set([info.workMode, info.battery, info.charging, this.currentProfile], 16);
    return bytes;
  }

  #deviceInfo() {
    const { info } = this;
    const bytes = new Uint8Array(56);
    bytes.set([...word(MACRO_SPACE), ...word(info.vendorId), ...word(info.productId)], 2);
    bytes.set([...versionBytes(info.version), ...word(info.manufacturer), ...word(info.product)], 8);
    bytes.set([...word(info.serial), info.workMode, info.battery, info.charging, this.currentProfile], 14);
    // The step goes out beside the highest level in the same unit, so 520 * 50 gives 26000 DPI
    // back.
    bytes.set([...word(info.sensor), SENSOR_STEP, SENSOR_STEP, ...word(26000 / SENSOR_STEP), PROFILES], 20);
    return bytes;
  }
}
