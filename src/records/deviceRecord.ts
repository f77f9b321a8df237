import * as v from 'valibot';
import type { TextKey } from '@/locales/textKey';

const pageNames = [
  'DEFAULT',
  'MOUSE',
  'KEYBOARD',
  'CONSUMER_KEY',
  'SYSTEM_KEY',
  'EXTRA_FUNCTION',
  'MACRO',
  'CB',
  'DKS',
  'MT',
  'TGL',
  'SOCD',
  'RS',
  'FUNC',
  'END',
  'MPT',
  'FUNC_V2',
  'UNKNOWN',
] as const;

export type PageName = (typeof pageNames)[number];

/** What one key does; a chosen vocabulary row is itself such an action. */
export interface UserKey {
  name: string;
  page: PageName;
  value?: number;
  param1?: number;
  param2?: number;
  param3?: number;
  /** Catalogue key of a longer label. */
  text?: TextKey;
  keyType?: number;
  /** Its slot as the device holds it, where that says more than the program understands: it is written back so. */
  bytes?: number[];
  jaText?: string;
  jaTextBr?: string;
  frText?: string;
  deText?: string;
  esText?: string;
  ptText?: string;
  trText?: string;
  huText?: string;
  GbText?: string;
}

/** A whole number that fits its place. */
export const whole = (max: number, min = 0) =>
  v.pipe(v.number(), v.integer(), v.minValue(min), v.maxValue(max));
export const byte = whole(0xff);

const LONGEST_NAME = 100;
/** A name from outside. One without an end is cut: it would leave no room to store what it names. */
export const givenName = v.pipe(
  v.string(),
  v.transform((name) => name.slice(0, LONGEST_NAME)),
);

/** What fits the main value of an action; a byte on the other pages. */
const largestValues: Partial<Record<PageName, number>> = {
  CONSUMER_KEY: 0xffff,
  FUNC: 0xffffff,
  FUNC_V2: 0xffff,
  DKS: 63,
};
const part = v.optional(whole(0xffffff));

/** An action that comes from outside; what only names it in other languages passes as it is. */
export const userKeySchema = v.pipe(
  v.looseObject({
    name: givenName,
    page: v.picklist(pageNames),
    value: part,
    param1: part,
    param2: part,
    param3: part,
    text: v.optional(v.string()),
    bytes: v.optional(v.pipe(v.array(byte), v.length(4))),
  }),
  v.check(({ page, value = 0, param1 = 0, param2 = 0, param3 = 0 }) => {
    const largestParameter = page === 'FUNC_V2' ? 0xffff : 0xff;
    return value <= (largestValues[page] ?? 0xff) && Math.max(param1, param2, param3) <= largestParameter;
  }, 'No device has room for this action'),
);

/** Slots in each of a keyboard's key tables. */
export const KEY_SLOTS = 128;
/** Places for dynamic keystrokes. */
export const DKS_SLOTS = 64;

/** One key of a layout row; `userKey` and the marks below it exist on run-time copies only. */
export interface LayoutKey {
  /** Layout tokens such as `w-22 ml-5`, in quarter-rem units. */
  className: string;
  /** Slot in the device's key tables: the key's identity everywhere. */
  value: number;
  name: string;
  /** HID usage; 175 for Fn, 0 for keys without one. */
  keyCode: number;
  key: string;
  text?: TextKey;
  disabledLight?: boolean;
  disabledAdvanced?: boolean;
  userKey?: UserKey;
  icon?: string;
  disabled?: boolean;
  bgColor?: string;
  calibrationHeight?: number;
}

export type KeyRows = LayoutKey[][];

export interface WheelKey {
  className: string;
  value: number;
  name: string;
  text: TextKey;
  action: 'right' | 'center' | 'left';
  wheelId?: number;
  userKey?: UserKey;
}

export interface MouseButton {
  value: number;
  name: string;
  text: TextKey;
  className: string;
  userKey?: UserKey;
}

/** One row of the character tables. */
export type KeyChar = UserKey & { value: number };

/** One row of the table of physical keys. */
export interface PhysicalKey {
  name: string;
  value: number;
  keyCode: number | '';
  keyName: string;
}

/** The undecoded 4-byte slot of a key table. */
export interface RawKeyAction {
  pageType: number;
  param1: number;
  param2: number;
  param3: number;
}

/** Keyboard device information; mice fill their own subset and add the optional fields below. */
export interface DeviceInfo {
  romSize: number;
  macroSpaceSize: number;
  vid: number;
  pid: number;
  version: string;
  sensor: number;
  manufacturer: number;
  product: number;
  workMode: number;
  batteryLevel: number;
  chargeStatus: number;
  currentProfile: number;
  axisInfo: number;
  tftMaxFrames: number;
  gifMaxFrames: number;
  ledMaxFrames: number;
  tftDirection: number;
  rtPrecision: number;
  frameVersion: number;
  lightingVersion: number;
  firmwareStatus: number;
  maxProfile: number;
  tftColorByteOrder: number;
  serial?: number;
  dpiStep?: number;
  sensorStep?: number;
  maxDpiLevel?: number;
}

export interface GameModeInfo {
  isDisableWinKey: boolean;
  isDisableAltTab: boolean;
  isDisableAltF4: boolean;
  fnSwitch: number;
  sleepTime: number;
  keyDelay: number;
  reportRate: number;
  systemMode: number;
  tftDisplayTime: number;
  topDeadZone: number;
  bottomDeadZone: number;
  stabilityMode: number;
  autoCalibration: number;
  singleKeyWakeup: number;
  pushButtonMode: number;
  nkroSwitch: number;
  wirelessReportRate: number;
  powerMode: number;
  officeMode: number;
}

export interface LedEffect {
  mode: number;
  red: number;
  green: number;
  blue: number;
  driverSetting: number;
  secondaryRed: number;
  secondaryGreen: number;
  secondaryBlue: number;
  colorMode: number;
  brightness: number;
  speed: number;
  direction: number;
  effectModeType: number;
  checkCodeL: number;
  checkCodeH: number;
}

export interface KeyColor {
  ledId?: number;
  red: number;
  green: number;
  blue: number;
}

/** Light box and side light share this record. */
export interface AreaLight {
  mode: number;
  red: number;
  green: number;
  blue: number;
  colorMode: number;
  brightness: number;
  speed: number;
}

export interface Rgb {
  r: number;
  g: number;
  b: number;
}

export interface LedData {
  bgRGB: Rgb;
  textRGB: Rgb;
  type: number;
  mode: number;
  dotMatrixMode: number;
  brightness: number;
}

export interface MacroAction {
  isPress: boolean;
  actionType: number;
  keyCode: number;
  delay: number;
}

export interface MacroData {
  macroId: number;
  name?: string;
  actions: MacroAction[];
}

/** One macro that comes from outside, for a device with so many. */
export const macroSchema = (slots: number) =>
  v.looseObject({
    macroId: whole(slots - 1),
    name: v.optional(givenName),
    actions: v.array(
      v.looseObject({ isPress: v.boolean(), actionType: whole(7), keyCode: byte, delay: whole(0xffff) }),
    ),
  });

/** Travel and rapid-trigger values of one key, in millimetres. */
export interface TravelRecord {
  axisType: number;
  isWholeFast: boolean;
  isRivuzadMode: boolean;
  triggerKeyStroke: number;
  pressRT: number;
  releaseRT: number;
}

export interface DksRecord {
  index: number;
  makeValue1: number;
  makeValue2: number;
  breakValue1: number;
  breakValue2: number;
  action1: number;
  action2: number;
  action3: number;
  action4: number;
  action1States: number[];
  action2States: number[];
  action3States: number[];
  action4States: number[];
}

export interface TriggerRecord {
  isFastTrigger: boolean;
  triggerPoint: number;
  releasePoint: number;
  axisType: number;
}

/** Everything kept of one device, under its device id; a profile is a copy of it with a name. */
export interface DeviceStorage {
  protocol: string;
  deviceInfo: Partial<DeviceInfo>;
  gameModeInfo?: GameModeInfo;
  keyList: KeyRows;
  fnKeyList?: KeyRows;
  wheelKeys?: WheelKey[];
  ledEffect?: LedEffect;
  /** The effect that comes back after an animation, and when the light goes on again. */
  lastEffectMode?: number;
  customLedData?: KeyColor[];
  lightBoxData?: AreaLight;
  sideLightData?: AreaLight;
  ledData?: LedData;
  macroDataList?: MacroData[];
  magneticAxisRT?: TravelRecord[];
  magneticAxisRTConfig?: { currentModeName: string; customModeRT?: TravelRecord[] };
  magneticAxisDKS?: DksRecord[];
  triggerData?: TriggerRecord[];
  sn?: string;
  buttonList?: MouseButton[];
  mouseLedEffect?: MouseLedEffect;
  musicDiyConfig?: { shapes: unknown[] };
  aiLightingKeyboardLayout?: { x: number; y: number; width: number; height: number; rotation: number };
}

/** The DPI indicator (`dpi…`) and the mouse's own light. */
export interface MouseLedEffect {
  dpiMode: number;
  dpiBrightness: number;
  dpiSpeed: number;
  dpiBlinkCount: number;
  mode: number;
  brightness: number;
  speed: number;
  colorMode: number;
  red: number;
  green: number;
  blue: number;
}

/** One sensitivity level: steps of the sensor in both directions, and the colour that shows it. */
export interface DpiLevel extends Rgb {
  x: number;
  y: number;
}

export interface MouseGameModeInfo {
  isMotionSync: boolean;
  isLineCorrection: boolean;
  isRippleCorrection: boolean;
  isEsportsMode: boolean;
  distanceBoost: number;
  /** In units of 10 seconds. */
  sleepTime: number;
  keyDelay: number;
  reportRate: number;
  wheelDirection: number;
  /** 1 for each level in use. */
  dpiSupport: number[];
  currentDpiIndex: number;
  dpiGroups: DpiLevel[];
  /** Lift-off distance in millimetres. */
  lod: number;
}

/** A mouse's record: of the keyboard's fields only the settings take another form. */
export type MouseStorage = Omit<DeviceStorage, 'gameModeInfo'> & { gameModeInfo?: MouseGameModeInfo };

/** What a complete read of a mouse returns. */
export interface MouseInitData {
  deviceInfo: Partial<DeviceInfo>;
  gameModeInfo: MouseGameModeInfo;
  keyData: RawKeyAction[];
  mouseLedEffect?: MouseLedEffect;
  macroDataList?: MacroData[];
}

/** What a complete read returns; fields whose read did not run are absent. */
export interface DeviceInitData {
  deviceInfo: DeviceInfo;
  gameModeInfo?: GameModeInfo;
  keyData?: RawKeyAction[];
  fnKeyData?: RawKeyAction[];
  defaultFnKeyMatrix?: RawKeyAction[];
  ledEffect?: LedEffect;
  customLedData?: KeyColor[];
  lightBoxData?: AreaLight;
  sideLightData?: AreaLight;
  ledData?: LedData;
  macroDataList?: MacroData[];
  magneticAxisRT?: TravelRecord[];
  triggerData?: TriggerRecord[];
  magneticAxisDKS?: DksRecord[];
  sn?: string;
}

/** Result of every operation that installs a watcher on the device's own reports. */
export interface ListenerHandle {
  success: boolean;
  removeListener?: () => void;
}
