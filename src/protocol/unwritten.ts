import { storeText } from '@/store/persisted';
import { recordOf } from '@/store/protocolStore';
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

export function readUnwritten(deviceId: string): Unwritten | undefined {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(keyOf(deviceId)) ?? 'null');
    return isRecord(stored) && isRecord(stored.commands) ? (stored as unknown as Unwritten) : undefined;
  } catch (error) {
    console.error(`What "${deviceId}" still had to be told can't be read`, error);
    return undefined;
  }
}

/** Parts that the device tells anew when it is opened. Of its macros it doesn't know the names. */
const toldByDevice = new Set(
  [carriedParts, carriedPartsOfMice].flatMap((parts) => Object.values(parts).flat()),
);
toldByDevice.delete('macroDataList');

/** Leaves the stored record without what the device will tell anew: more room than any change of it needs. */
function makeRoom(deviceId: string) {
  const left = Object.entries(recordOf(deviceId).value).filter(
    ([part]) => !toldByDevice.has(part as keyof DeviceStorage),
  );
  return storeText(deviceId, JSON.stringify({ ...Object.fromEntries(left), keyList: [] }));
}

/** Keeps commands for the next time that their device is opened; false where the browser has no room for them. */
export function storeUnwritten(deviceId: string, unwritten: Unwritten) {
  const store = () => storeText(keyOf(deviceId), JSON.stringify(unwritten));
  return store() || (makeRoom(deviceId) && store());
}

/** Keeps one more command, behind those that are kept already. */
export function keepUnwritten(deviceId: string, name: string, args: unknown[]) {
  const profile = recordOf(deviceId).value.deviceInfo.currentProfile;
  const { [name]: _, ...others } = readUnwritten(deviceId)?.commands ?? {};
  return storeUnwritten(deviceId, { profile, commands: { ...others, [name]: args } });
}

export const forgetUnwritten = (deviceId: string) => localStorage.removeItem(keyOf(deviceId));
