import { isRecord } from '@/utils/isRecord';
import type { DeviceStorage } from '@/records/deviceRecord';
import type { CommandName } from './operations';

/** The parts of a device's record that commands carry, in the order of their arguments. */
const carriedParts: Partial<Record<CommandName, (keyof DeviceStorage)[]>> = {
  setGameMode: ['gameModeInfo'],
  setKeyData: ['keyList', 'wheelKeys'],
  setFnKeyData: ['fnKeyList'],
  setLEDEffect: ['ledEffect'],
  setCustomLEDData: ['customLedData'],
  setLightBox: ['lightBoxData'],
  setSideLight: ['sideLightData'],
  setDotMatrixMode: ['ledData'],
  setMacroData: ['macroDataList'],
  setMagneticAxisRT: ['magneticAxisRT'],
  setMagneticAxisDKSData: ['magneticAxisDKS'],
  setTriggerConfig: ['triggerData'],
};
/** Where a mouse keeps something else under a command of the same name. */
const carriedPartsOfMice: typeof carriedParts = {
  setKeyData: ['buttonList'],
  setLEDEffect: ['mouseLedEffect'],
};

export const partsOfCommand = (name: string, isMouse: boolean) =>
  (isMouse && carriedPartsOfMice[name as CommandName]) || carriedParts[name as CommandName];

/** What the page could not see written before it went. */
export interface Unwritten {
  /** The device's own profile that it belongs to. */
  profile: number | undefined;
  /** The newest arguments of each command. */
  commands: Record<string, unknown[]>;
}

const keyOf = (deviceId: string) => `${deviceId}-unwritten`;

function read(deviceId: string): Unwritten | undefined {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(keyOf(deviceId)) ?? 'null');
    return isRecord(stored) && isRecord(stored.commands) ? (stored as unknown as Unwritten) : undefined;
  } catch (error) {
    console.error(`What "${deviceId}" still had to be told can't be read`, error);
    return undefined;
  }
}

/** Keeps a command for the next time that its device is opened. */
export function keepUnwritten(deviceId: string, profile: number | undefined, name: string, args: unknown[]) {
  const commands = { ...read(deviceId)?.commands, [name]: args };
  localStorage.setItem(keyOf(deviceId), JSON.stringify({ profile, commands } satisfies Unwritten));
}

export function takeUnwritten(deviceId: string) {
  const unwritten = read(deviceId);
  localStorage.removeItem(keyOf(deviceId));
  return unwritten;
}
