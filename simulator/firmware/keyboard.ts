/*
 * Plays a keyboard's side of its report protocol from memory areas held as byte arrays, and works
 * out the colour a key shows. A report enters through receive, which tries the tables read and
 * written at an address before the commands with an effect of their own. A restart is asked for in
 * the reaction; powerUp then chooses between app and boot. Live frames and settings meet in
 * shownColour, where a fresh frame wins over the effect. Profiles are filled with factory values
 * on first use, from the info of that moment, so info has to be right before they are touched.
 */
import type { Firmware, Port, Reaction } from '../device';
import { lightAt } from './effects';
import { answerTo } from './answer';
import { factoryFnKeys, factoryKeys, matrix, withFactoryFn } from './keys';
import {
  allocate,
  readArea,
  restoreMemory,
  saveMemory,
  u16,
  u16BigEndian,
  versionBytes,
  writeArea,
  type Memory,
} from './memory';
import { clockIn, type ScreenClock } from './pictures';
import { MagneticSwitches } from './switches';
import { UpdateReceiver } from './update';

/**
 * Keys, Fn keys, colours and triggers take four bytes a slot and travel takes eight, so 512 and
 * 1024 bytes both make the 128 slots that the factory settings loop over. The names here also form
 * the type of an area and the list that a full reset puts back.
 */
const areaSizes = {
  gameMode: 56,
  keys: 512,
  fnKeys: 512,
  ledEffect: 16,
  colours: 512,
  /** The table of addresses and the macros behind it. */
  macros: 400 + 2048,
  travel: 1024,
  dks: 1024,
  triggers: 512,
  lightBox: 24,
  sideLight: 24,
  dotMatrix: 10,
};

type KeyboardArea = keyof typeof areaSizes;
const areaNames = Object.keys(areaSizes) as KeyboardArea[];

/**
 * A command missing here can still be a read: 0x10, 0x1c and 0x1f get tables that are made on
 * request.
 */
const areasRead: Record<number, KeyboardArea> = {
  0x11: 'gameMode',
  0x12: 'keys',
  0x13: 'ledEffect',
  0x14: 'colours',
  0x15: 'macros',
  0x16: 'fnKeys',
  0x17: 'travel',
  0x18: 'dks',
  0x1b: 'lightBox',
  0x1d: 'sideLight',
  0x1e: 'triggers',
  0x3d: 'dotMatrix',
};

/**
 * The write command is the read command plus 0x10, except for dotMatrix, read with 0x3d and
 * written with 0x2a. Neither table can therefore be computed from the other.
 */
const areasWritten: Record<number, KeyboardArea> = {
  0x21: 'gameMode',
  0x22: 'keys',
  0x23: 'ledEffect',
  0x24: 'colours',
  0x25: 'macros',
  0x26: 'fnKeys',
  0x27: 'travel',
  0x28: 'dks',
  0x2a: 'dotMatrix',
  0x2b: 'lightBox',
  0x2d: 'sideLight',
  0x2e: 'triggers',
};

/** What a factory reset of each kind puts back; kind 5 is the calibration. */
const areasReset: Record<number, readonly KeyboardArea[]> = {
  1: ['keys', 'fnKeys'],
  2: ['ledEffect', 'colours', 'lightBox', 'sideLight', 'dotMatrix'],
  4: ['macros'],
  5: [],
  255: areaNames,
};

const SLEEP_MINUTES = 10;
const KEY_DELAY_LEVEL = 3;
const MIDDLE_SPEED = 3;
const FULL_BRIGHTNESS = 5;
const OFF = 0;
const CUSTOM_COLOURS = 128;
const RESET_NOTICE = Uint8Array.of(0x55, 0xfc, 5);
const NOT_CALIBRATED = 0;
const CALIBRATED = 2;

/** Milliseconds without a live frame after which the keys show their effect again. */
const LIVE_TIME = 2000;

const defaultKeyboardInfo = {
  vendorId: 0,
  productId: 0,
  version: '1.05',
  sensor: 0,
  manufacturer: 17,
  product: 8,
  workMode: 0,
  battery: 100,
  charging: 0,
  axisInfo: 0,
  tftMaxFrames: 0,
  gifMaxFrames: 100,
  ledMaxFrames: 0,
  /** 255: it has no screen. */
  tftDirection: 255,
  /** 0 hundredths, 1 thousandths for the sensitivities, 2 thousandths for all. */
  rtPrecision: 0,
  frameVersion: 0,
  lightingVersion: 0,
  corrupted: false,
  maxProfile: 1,
  tftColorByteOrder: 0,
  /** Factory setting: 3 is 1000 Hz, 6 is 8000 Hz. */
  reportRate: 6,
  hasKnob: false,
  serialNumber: 'SIM00001',
};

export type KeyboardInfo = typeof defaultKeyboardInfo;

type Colour = readonly [number, number, number];

/**
 * Five, six and five bits survive, the low ones are cut off. The colour 0x40, 0x90, 0xff becomes
 * 0x449f and comes back as 0x40, 0x90, 0xf8.
 */
const toRgb565 = ([red, green, blue]: Colour) => ((red >> 3) << 11) | ((green >> 2) << 5) | (blue >> 3);
const fromRgb565 = (pair: number): Colour => [
  (pair >> 11) << 3,
  ((pair >> 5) & 0x3f) << 2,
  (pair & 0x1f) << 3,
];

/**
 * Three cosines a third of a turn apart, so position wraps by itself and may be any number,
 * negative ones included. Position 0 gives 255, 64, 64, a red that is not fully saturated.
 */
function rainbow(position: number): Colour {
  const channel = (shift: number) => Math.round(127.5 + 127.5 * Math.cos((position + shift) * 2 * Math.PI));
  return [channel(0), channel(1 / 3), channel(2 / 3)];
}

/** A keyboard's program and memory, without the cable: one report in, what it does about it out. */
export class KeyboardFirmware implements Firmware {
  readonly info: KeyboardInfo;
  /** 1 for the first, as in its own report of it. */
  currentProfile = 1;
  running: 'app' | 'boot' = 'app';
  /** Version that the next firmware image brings. */
  nextVersion: string;
  readonly update = new UpdateReceiver();
  /** Complete bulk uploads by command; like all pictures they are gone after a restart of the page. */
  readonly uploads = new Map<number, Uint8Array>();
  /** Still pictures of the colour screen by their number. */
  readonly wallpapers = new Map<number, Uint8Array>();
  readonly clocks: { dotMatrix?: ScreenClock; tft?: ScreenClock } = {};
  /** Content of the last clock or figures message. */
  temporary = new Uint8Array(24);
  /** Content of the last live frame of the dot-matrix screen. */
  screen = new Uint8Array();
  builtInAnimation = 0;
  /**
   * A function, not a value: the info is not set yet when this field is initialised, and restore
   * can change the precision later.
   */
  readonly switches = new MagneticSwitches(() => this.info.rtPrecision === 2);
  /** Frames of live key colours since power came, and the loudness that came with the last one. */
  liveFrames = 0;
  liveLevel = 0;

  /**
   * Profile 1 is at index 0. An entry stays empty until profile() is first asked for it.
   */
  readonly #profiles: Memory<KeyboardArea>[] = [];
  /**
   * Live colours by slot. They share one time stamp, so a new frame for some keys also keeps the
   * colours of the others fresh.
   */
  #live = new Map<number, Colour>();
  #lastFrame = 0;
  #packets: Uint8Array[] = [];
  /**
   * Set by command 0x82 and used up by the next powerUp, so that the restart after that leads back
   * to the app.
   */
  #entersBoot = false;

  constructor(info: Partial<KeyboardInfo> = {}) {
    this.info = { ...defaultKeyboardInfo, ...info };
    // 1.05 is followed by 1.06; toFixed keeps two digits and drops the tail that adding
    // floating-point numbers can leave.
    this.nextVersion = (Number(this.info.version) + 0.01).toFixed(2);
  }

  /** The areas of the profile in use; reading and writing them is what the firmware itself does. */
  get memory() {
    return this.profile(this.currentProfile);
  }

  /** The areas of a hardware profile, counted from 1. */
  profile(number: number) {
    if (number < 1 || number > this.info.maxProfile)
      throw new Error(`There is no hardware profile ${number}`);
    // The factory values depend on the knob, the frame version, the precision and the report rate
    // in info. Changing those later does not alter a profile that already exists.
    return (this.#profiles[number - 1] ??= this.#factory());
  }

  /** The four bytes that a key's slot holds. */
  slot(slot: number, area: 'keys' | 'fnKeys' | 'colours' | 'triggers' = 'keys') {
    return [...this.memory[area].subarray(slot * 4, slot * 4 + 4)];
  }

  /** Starts as after power was applied. */
  powerUp() {
    // A corrupted program forces boot at each start until a complete image has arrived.
    this.running = this.#entersBoot || this.info.corrupted ? 'boot' : 'app';
    this.#entersBoot = false;
    this.#live.clear();
    this.switches.sampling = 'off';
    this.liveFrames = 0;
  }

  /**
   * Reports without the mark 0xaa get no answer. In boot, the commands below 0x80 are ignored too,
   * apart from 0x10, by which the state can still be asked. The fixed tables come first; undefined
   * from them hands the command on to #special.
   */
  receive(report: Uint8Array, port: Port['name']): Reaction {
    const command = report[1] ?? 0;
    if (report[0] !== 0xaa) return {};
    if (this.running === 'boot' && command !== 0x10 && command < 0x80) return {};
    return this.#table(command, report) ?? this.#special(command, report, port);
  }

  /**
   * Asking for each profile creates those not used so far, so the saved list has no gaps.
   * Pictures, clocks and live colours are left out.
   */
  save() {
    const profiles = Array.from({ length: this.info.maxProfile }, (_, index) =>
      saveMemory(this.profile(index + 1)),
    );
    const calibrated = [...this.switches.calibrated];
    return JSON.stringify({ info: this.info, currentProfile: this.currentProfile, calibrated, profiles });
  }

  /**
   * The info must come first: its maxProfile decides which profiles may be asked for, and
   * profile() throws beyond it. Calibrated slots are added to those already in the set, and a save
   * without them counts as having none.
   */
  restore(saved: string) {
    const { info, currentProfile, calibrated = [], profiles } = JSON.parse(saved);
    Object.assign(this.info, info);
    this.currentProfile = currentProfile;
    for (const slot of calibrated) this.switches.calibrated.add(slot);
    for (const [index, memory] of profiles.entries()) restoreMemory(this.profile(index + 1), memory);
  }

  /** The colour that a key shows at this moment. */
  shownColour(slot: number): Colour {
    // The order matters: a live colour less than two seconds old beats even a light that is
    // switched off, and custom colours are shown as stored, without brightness or speed.
    const live = this.#live.get(slot);
    if (live && Date.now() - this.#lastFrame < LIVE_TIME) return live;
    const effect = this.memory.ledEffect;
    const [mode = 0, brightness = 0, speed = 0] = [effect[0], effect[9], effect[10]];
    if (mode === OFF) return [0, 0, 0];
    if (mode === CUSTOM_COLOURS) {
      const [, r = 0, g = 0, b = 0] = this.slot(slot, 'colours');
      return [r, g, b];
    }
    // Speed stretches the clock: 3 runs in real time, 0 makes the effect stand still.
    const time = (Date.now() / 1000) * (speed / MIDDLE_SPEED);
    const {
      light = 1,
      shade = 1,
      hue,
      isSecond,
    } = lightAt(slot, [mode, effect[11] ?? 0, effect[12] ?? 0], time);
    const isColourful = effect[8] !== 0;
    const colour = isColourful ? rainbow(hue) : effect.subarray(isSecond ? 5 : 1);
    // The shade counts for a single colour alone, since a colourful effect already shows its shape
    // in the hue. At brightness 2 the factory colour 64, 144, 255 is scaled by 0.4 to 26, 58, 102.
    // Values above 5 are held at full strength.
    const strength = light * (isColourful ? 1 : shade) * Math.min(1, brightness / FULL_BRIGHTNESS);
    const channel = (at: number) => Math.round(colour[at]! * strength);
    return [channel(0), channel(1), channel(2)];
  }

  /** The fixed tables: reads and writes at an address. */
  #table(command: number, report: Uint8Array): Reaction | undefined {
    // The length byte may claim more than the report carries behind its eight header bytes; the
    // smaller number counts.
    const length = Math.min(report[2] ?? 0, report.length - 8);
    const address = u16(report, 3);
    const written = areasWritten[command];
    if (written) {
      writeArea(this.memory[written], address, report.subarray(8, 8 + length));
      // Otherwise live colours would hide the new setting until they run out.
      if (written === 'ledEffect' || written === 'colours') this.#live.clear();
      return { answer: answerTo(report) };
    }
    const read = this.#readable(command);
    return read && { answer: answerTo(report, readArea(read, address, length)) };
  }

  #readable(command: number) {
    const area = areasRead[command];
    // Empty slots are filled in for the answer alone; the area itself keeps its zeros, which still
    // mean that the key has no action of its own.
    if (area === 'fnKeys') return withFactoryFn(this.memory.fnKeys, this.info.frameVersion);
    if (area) return this.memory[area];
    if (command === 0x10) return this.#deviceInfo();
    if (command === 0x1c) return factoryFnKeys(this.info.frameVersion);
    if (command === 0x1f) return factoryKeys(this.info.hasKnob);
    return undefined;
  }

  #special(command: number, report: Uint8Array, port: Port['name']): Reaction {
    const length = Math.min(report[2] ?? 0, report.length - 8);
    const address = u16(report, 3);
    const content = report.subarray(8, 8 + length);
    const { info } = this;
    switch (command) {
      case 0x0f:
        return this.#reset(report[2] ?? 255);
      case 0x32:
        // Records of slot, red, green and blue; an incomplete one at the end is skipped.
        for (let at = 0; at + 3 < content.length; at += 4) {
          const [slot = 0, red = 0, green = 0, blue = 0] = content.subarray(at);
          this.#live.set(slot, [red, green, blue]);
        }
        this.#countLiveFrame(address, report[5] ?? 0);
        return { answer: answerTo(report) };
      case 0x33: {
        // A copy, so that filling in the colours behind each slot number leaves the request as it
        // came.
        const colours = content.slice();
        for (let at = 0; at + 3 < colours.length; at += 4)
          colours.set(this.shownColour(colours[at] ?? 0), at + 1);
        return { answer: answerTo(report, colours) };
      }
      case 0x34:
        this.temporary = content.slice();
        this.#setClock();
        return { answer: answerTo(report) };
      case 0x35:
        // This command has a header of four bytes, and byte 2 numbers the report within the frame
        // rather than giving a length.
        this.#showPairs(report.subarray(4), ((report[2] ?? 0) * (report.length - 4)) / 2);
        this.#countLiveFrame(report[2] ?? 0, report[3] ?? 0);
        return { answer: answerTo(report) };
      case 0x36:
        this.screen = new Uint8Array();
        return { answer: answerTo(report) };
      case 0x37: {
        // A report of 64 bytes has room for (64 - 4) / 2 = 30 keys, so number 2 starts at key 60.
        // The matrix ends after 84 keys, and the rest of that answer stays zero.
        const first = ((report[2] ?? 0) * (report.length - 4)) / 2;
        const answer = new Uint8Array(report.length);
        answer.set([0x55, command, report[2] ?? 0, info.battery]);
        matrix.slice(first, first + (report.length - 4) / 2).forEach(({ slot }, index) => {
          new DataView(answer.buffer).setUint16(4 + index * 2, toRgb565(this.shownColour(slot)));
        });
        return { answer };
      }
      case 0x3b: {
        const pairs = new DataView(new ArrayBuffer(length));
        // Slots are asked for low byte first, while the colours go back high byte first.
        for (let at = 0; at + 1 < length; at += 2)
          pairs.setUint16(at, toRgb565(this.shownColour(u16(content, at))));
        const answer = answerTo(report, new Uint8Array(pairs.buffer));
        answer[5] = info.battery;
        return { answer };
      }
      case 0x3c:
        // The address counts bytes and a colour takes two, so half of it is the first key.
        this.#showPairs(content, address / 2);
        this.#countLiveFrame(address, report[5] ?? 0);
        return { answer: answerTo(report) };
      case 0x41:
      case 0x42:
      case 0x4d:
      case 0x50:
        return this.#upload(command, report, port);
      case 0x51:
        this.builtInAnimation = content[0] ?? 0;
        return { answer: answerTo(report) };
      case 0x64:
      case 0x69:
        this.switches.sampling = 'calibration';
        return { answer: answerTo(report) };
      case 0x66:
        this.switches.sampling = 'simulation';
        return { answer: answerTo(report) };
      case 0x65:
      case 0x67:
      case 0x6a:
        this.switches.sampling = 'off';
        return { answer: answerTo(report) };
      case 0x68: {
        const states = new Uint8Array(length);
        // Each record of eight bytes starts with a slot in the request, and with five bytes of
        // state, sensor and stroke in the answer.
        for (let at = 0; at < length; at += 8) states.set(this.#switchState(content[at] ?? 0), at);
        return { answer: answerTo(report, states) };
      }
      case 0x80:
        return { answer: answerTo(report, this.#systemInfo()) };
      case 0x81: {
        const fits =
          u16BigEndian(report, 2) === info.manufacturer && u16BigEndian(report, 4) === info.product;
        return { answer: Uint8Array.of(0x55, command, Number(fits)) };
      }
      case 0x82:
        this.#entersBoot = true;
        return { answer: answerTo(report), restart: true };
      case 0x83:
        return this.#receiveFirmware(report);
      case 0x84: {
        const text = new TextEncoder().encode(info.serialNumber);
        const answer = answerTo(report, text);
        // The copied header holds the request's byte 2, which here has to be the length of the
        // text.
        answer[2] = text.length;
        return { answer };
      }
      case 0x85:
        return { answer: Uint8Array.of(0x55, command, 0) };
      case 0x90: {
        const wanted = report[2] ?? 0;
        // A number out of range changes nothing, and the answer names the profile in use either
        // way. Asking for 0 therefore just reads it.
        if (wanted >= 1 && wanted <= this.info.maxProfile) this.currentProfile = wanted;
        return { answer: Uint8Array.of(0x55, command, this.currentProfile) };
      }
      default:
        return {};
    }
  }

  #switchState(slot: number) {
    const state = this.switches.calibrated.has(slot) ? CALIBRATED : NOT_CALIBRATED;
    const sensor = this.switches.sensor(slot);
    const travel = this.switches.stroke(slot);
    return [state, sensor & 0xff, sensor >> 8, travel & 0xff, travel >> 8];
  }

  #countLiveFrame(address: number, level: number) {
    // The other reports of a frame continue it.
    if (address === 0) this.liveFrames++;
    this.liveLevel = level;
    this.#lastFrame = Date.now();
  }

  #setClock() {
    const found = clockIn(this.temporary);
    // A message in which no clock is found leaves the earlier clocks in place.
    if (found) this.clocks[found.screen] = found.clock;
  }

  #deviceInfo() {
    const { info } = this;
    const bytes = new Uint8Array(48);
    const word = (at: number, value: number) => bytes.set([value & 0xff, value >> 8], at);
    // The room for the macros themselves, 2048 bytes, without the 400 of the address table.
    word(2, areaSizes.macros - 400);
    word(4, info.vendorId);
    word(6, info.productId);
    bytes.set(versionBytes(info.version), 8);
    word(10, info.sensor);
    word(12, info.manufacturer);
    word(14, info.product);
    bytes.set([info.workMode, info.battery, info.charging, this.currentProfile], 16);
    word(20, info.axisInfo);
    word(22, info.tftMaxFrames);
    word(24, info.gifMaxFrames);
    word(26, info.ledMaxFrames);
    bytes.set([info.tftDirection, info.rtPrecision, info.frameVersion, info.lightingVersion], 28);
    // Boot is reported as corrupted even when the program is whole.
    bytes.set([Number(info.corrupted || this.running === 'boot'), info.maxProfile], 32);
    bytes[35] = info.tftColorByteOrder;
    return bytes;
  }

  #systemInfo() {
    const bytes = new Uint8Array(24);
    bytes.set([...versionBytes('1.00'), ...versionBytes(this.info.version)]);
    const { manufacturer, product, workMode } = this.info;
    bytes.set([manufacturer & 0xff, manufacturer >> 8, product & 0xff, product >> 8], 4);
    bytes.set([this.running === 'app' ? 0x10 : 0x30, workMode], 8);
    return bytes;
  }

  #receiveFirmware(report: Uint8Array): Reaction {
    const { status, finished } = this.update.receive(report);
    // A program that is being written over can't start any more until all of it has arrived.
    if (this.running === 'boot') this.info.corrupted = !finished;
    // The version changes with the last part of the image, not before. nextVersion stays as it is,
    // so the same image sent again brings the same version.
    if (finished) Object.assign(this.info, { version: this.nextVersion, corrupted: false });
    return {
      answer: status === undefined ? undefined : Uint8Array.of(0x55, 0x83, status),
      restart: finished,
    };
  }

  /**
   * Works on the profile in use and leaves the others alone. An unknown kind puts no area back but
   * still drops the live colours. Kind 255 also sends a notice; the others cause no reaction.
   */
  #reset(kind: number): Reaction {
    const factory = this.#factory();
    for (const area of areasReset[kind] ?? []) this.memory[area].set(factory[area]);
    if (kind === 5 || kind === 255) this.switches.calibrated.clear();
    this.#live.clear();
    return kind === 255 ? { notices: [RESET_NOTICE] } : {};
  }

  #showPairs(pairs: Uint8Array, firstKey: number) {
    // Pairs follow the order of the matrix, not the slot numbers; those beyond its last key are
    // dropped.
    matrix.slice(firstKey, firstKey + pairs.length / 2).forEach(({ slot }, index) => {
      this.#live.set(slot, fromRgb565(u16BigEndian(pairs, index * 2)));
    });
  }

  #upload(command: number, report: Uint8Array, port: Port['name']): Reaction {
    // Commands 0x41 and 0x42 send index and total high byte first, 0x4d and 0x50 low byte first.
    const number = command === 0x41 || command === 0x42 ? u16BigEndian : u16;
    const index = number(report, 2);
    const total = number(report, 4);
    const answer = answerTo(report);
    // A live frame has an ordinary header: read as an upload's, its index is beyond the total.
    if (command === 0x42 && (index >= total || report[6] === 1)) {
      this.#showFrame(report, port);
      if (port === 'bulk') answer[1] = 0x41;
      return { answer };
    }
    // Packet 0 has to come first, because it throws away what was collected; the others may follow
    // in any order. One list serves all upload commands, so one upload must end before the next
    // begins.
    if (index === 0) this.#packets = [];
    this.#packets[index] = report.slice(8);
    // The length alone is not enough: with packets 0 and 2 of 3 it is already 3, but includes
    // finds the gap as undefined.
    const complete = this.#packets.length === total && !this.#packets.includes(undefined as never);
    if (complete) {
      // The last report to arrive sets the size for all packets, so they have to be equally long.
      const size = report.length - 8;
      const whole = new Uint8Array(total * size);
      this.#packets.forEach((packet, at) => whole.set(packet, at * size));
      this.uploads.set(command, whole);
      if (command === 0x4d) this.wallpapers.set(u16(report, 6), whole);
    }
    if (command === 0x50) answer[1] = 0x41;
    return { answer };
  }

  #showFrame(report: Uint8Array, port: Port['name']) {
    const address = u16(report, 3);
    // Only the low byte of the length travels; a bulk report may carry more.
    const length = port === 'bulk' ? report.length - 8 : (report[2] ?? 0);
    // Address 0 starts a new frame, which may be shorter than the last; a later part keeps what is
    // there and grows it if needed. 56 bytes at 0 and then 40 at 56 make a frame of 96.
    const frame = new Uint8Array(Math.max(address + length, address ? this.screen.length : 0));
    frame.set(this.screen.subarray(0, frame.length));
    frame.set(report.subarray(8, 8 + length), address);
    this.screen = frame;
  }

  #factory(): Memory<KeyboardArea> {
    const memory = allocate(areaSizes);
    memory.keys.set(factoryKeys(this.info.hasKnob));
    memory.fnKeys.set(factoryFnKeys(this.info.frameVersion));
    memory.gameMode.set([0, 0, 0, SLEEP_MINUTES, KEY_DELAY_LEVEL, this.info.reportRate]);
    // Steady white-blue light at full brightness, middle speed.
    memory.ledEffect.set([1, 0x40, 0x90, 0xff, 0xff, 0, 0, 0, 0, 5, 3, 0, 0, 0, 0xaa, 0x55]);
    memory.lightBox.set([1, 0xff, 0xff, 0xff, 0, 0, 0, 0, 1, 3, 3]);
    memory.sideLight.set([1, 0xff, 0xff, 0xff, 0, 0, 0, 0, 1, 3, 3]);
    memory.dotMatrix.set([0, 0, 0, 0xff, 0xff, 0xff, 1, 1, 2, 3]);
    // The travel of 1.2 mm is stored as 120 hundredths or 1200 thousandths, low byte first: 1200
    // becomes 0xb0, 0x04.
    const perMillimetre = this.info.rtPrecision === 2 ? 1000 : 100;
    const actuation = 1.2 * perMillimetre;
    for (let slot = 0; slot < 128; slot++) {
      memory.colours.set([slot, 0xff, 0xff, 0xff], slot * 4);
      memory.travel.set([1, 0, actuation & 0xff, actuation >> 8], slot * 8);
      memory.triggers.set([0, 1, 1, 0], slot * 4);
    }
    return memory;
  }
}
