import { recordOfDevice } from '@/store/protocolStore';
import {
  KEY_SLOTS,
  type AreaLight,
  type KeyColor,
  type LedData,
  type LedEffect,
} from '@/records/deviceRecord';
import { byteFields } from './byteFields';
import { CMD } from './commands';
import { readRecord, writeRecord, type RecordFormat } from './records';
import { succeeds } from './succeeds';

const effectBytes = byteFields({
  mode: 0,
  red: 1,
  green: 2,
  blue: 3,
  driverSetting: 4,
  secondaryRed: 5,
  secondaryGreen: 6,
  secondaryBlue: 7,
  colorMode: 8,
  brightness: 9,
  speed: 10,
  direction: 11,
  effectModeType: 12,
  checkCodeL: 14,
  checkCodeH: 15,
});

const ledEffect: RecordFormat<'ledEffect'> = {
  field: 'ledEffect',
  read: CMD.GET_LED_EFFECT,
  write: CMD.SET_LED_EFFECT,
  size: 16,
  decode: (bytes) => effectBytes.read(bytes),
  encode(effect) {
    const bytes = new Uint8Array(16);
    effectBytes.write({ ...effect, driverSetting: 0xff, checkCodeL: 0xaa, checkCodeH: 0x55 }, bytes);
    return bytes;
  },
};

const colorBytes = byteFields({ ledId: 0, red: 1, green: 2, blue: 3 });

/** Reads the colours of all keys, four bytes each. */
export const decodeKeyColors = (bytes: Uint8Array) =>
  Array.from({ length: KEY_SLOTS }, (_, slot) => colorBytes.read(bytes, slot * 4));

const customLedData: RecordFormat<'customLedData'> = {
  field: 'customLedData',
  read: CMD.GET_CUSTOM_LED_DATA,
  write: CMD.SET_CUSTOM_LED_DATA,
  size: KEY_SLOTS * 4,
  writeTimeout: 2000,
  decode: decodeKeyColors,
  encode(colors) {
    const bytes = new Uint8Array(KEY_SLOTS * 4);
    // A colour belongs to the key of its place in the list, whatever id it carries.
    colors
      .slice(0, KEY_SLOTS)
      .forEach((color, slot) => colorBytes.write({ ...color, ledId: slot }, bytes, slot * 4));
    return bytes;
  },
};

const areaBytes = byteFields({ mode: 0, red: 1, green: 2, blue: 3, colorMode: 8, brightness: 9, speed: 10 });

const areaLight = {
  size: 24,
  decode: (bytes: Uint8Array): AreaLight => areaBytes.read(bytes),
  encode(light: AreaLight) {
    const bytes = new Uint8Array(24);
    areaBytes.write(light, bytes);
    return bytes;
  },
};

const lightBox: RecordFormat<'lightBoxData'> = {
  field: 'lightBoxData',
  read: CMD.GET_LIGHT_BOX,
  write: CMD.SET_LIGHT_BOX,
  ...areaLight,
};

const sideLight: RecordFormat<'sideLightData'> = {
  field: 'sideLightData',
  read: CMD.GET_SIDE_LIGHT,
  write: CMD.SET_SIDE_LIGHT,
  ...areaLight,
};

const rgbBytes = byteFields({ r: 0, g: 1, b: 2 });
const screenBytes = byteFields({ type: 6, mode: 7, dotMatrixMode: 8, brightness: 9 });

const dotMatrix: RecordFormat<'ledData'> = {
  field: 'ledData',
  read: CMD.GET_DOT_MATRIX_CONFIG,
  write: CMD.SET_DOT_MATRIX_MODE,
  size: 10,
  decode(bytes) {
    const screen = screenBytes.read(bytes);
    return {
      ...screen,
      bgRGB: rgbBytes.read(bytes),
      textRGB: rgbBytes.read(bytes, 3),
      dotMatrixMode: screen.dotMatrixMode <= 3 ? screen.dotMatrixMode : 0,
    };
  },
  encode(screen) {
    const bytes = new Uint8Array(10);
    rgbBytes.write(screen.bgRGB, bytes);
    rgbBytes.write(screen.textRGB, bytes, 3);
    screenBytes.write(screen, bytes);
    return bytes;
  },
};

/** Reads the effect of the key lights. */
export const getLEDEffect = (device: HIDDevice) => readRecord(device, ledEffect);
/** Writes the effect of the key lights. */
export const setLEDEffect = (device: HIDDevice, _config: unknown, effect: LedEffect) =>
  writeRecord(device, ledEffect, effect);

/** Reads the colours that the custom effect gives the keys. */
export const getCustomLEDData = (device: HIDDevice) => readRecord(device, customLedData);
/** Writes the colours that the custom effect gives the keys. */
export const setCustomLEDData = (device: HIDDevice, _config: unknown, colors: KeyColor[]) =>
  writeRecord(device, customLedData, colors);

/** Reads the light box. */
export const getLightBox = (device: HIDDevice) => readRecord(device, lightBox);
/** Writes the light box. */
export const setLightBox = (device: HIDDevice, _config: unknown, light: AreaLight) =>
  writeRecord(device, lightBox, light);

/** Reads the side light. */
export const getSideLight = (device: HIDDevice) => readRecord(device, sideLight);
/** Writes the side light. */
export const setSideLight = (device: HIDDevice, _config: unknown, light: AreaLight) =>
  writeRecord(device, sideLight, light);

/** Reads what the dot-matrix screen shows. */
export const getDotMatrixMode = (device: HIDDevice) => readRecord(device, dotMatrix);
/** Changes what the dot-matrix screen shows; what `changes` leaves out stays. */
export const setDotMatrixMode = (device: HIDDevice, _config: unknown, changes: Partial<LedData> = {}) =>
  succeeds('Setting the dot-matrix screen', () =>
    writeRecord(device, dotMatrix, { ...recordOfDevice(device).storage.ledData, ...changes } as LedData),
  );
