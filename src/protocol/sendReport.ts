import { currentDeviceId, devices, type DeviceEntry } from '@/store/deviceTable';
import { whilePageStands } from '@/store/changeQueue';
import { isAbortError } from './engine';
import type {
  BareArguments,
  CommandName,
  OperationArguments,
  OperationName,
  OperationResult,
} from './operations';

import { keepUnwritten, partsOfCommand } from './unwritten';

type ProtocolModule = Record<string, unknown>;

/** Loaded when a device of that protocol is first talked to. */
const modules: Record<string, () => Promise<ProtocolModule>> = {
  default: () => import('./default'),
  mouse: () => import('./mouse'),
};
/** Importing a loaded module again would let the browser draw first, and the device wait for it. */
const loaded: Record<string, ProtocolModule | undefined> = {};

/**
 * The commands, which answer false where a read answers null, and whether the user hears of a refused one: the next
 * live frame follows at once. The type lets none be forgotten.
 */
const commands: Record<CommandName, boolean> = {
  setGameMode: true,
  setKeyData: true,
  setFnKeyData: true,
  setLEDEffect: true,
  setCustomLEDData: true,
  setLightBox: true,
  setSideLight: true,
  setDotMatrixMode: true,
  setMacroData: true,
  setMagneticAxisRT: true,
  setMagneticAxisDKSData: true,
  setTriggerConfig: true,
  setProfile: true,
  setGifLighting: true,
  setLedUserAnimation: true,
  setTftUserAnimation: true,
  setTftMaterial: true,
  setTftBuiltInIndex: true,
  setLedDateTime: true,
  setTftDateTime: true,
  clearLedData: true,
  clearCalibration: true,
  factoryReset: true,
  resetAll: true,
  startCalibration: true,
  startCalibrationV2: true,
  startSimulationTest: true,
  stopCalibration: true,
  stopCalibrationV2: true,
  stopSimulationTest: true,
  enterDeviceBoot: true,
  switchAppPartition: true,
  setMusicData: false,
  setMusicDataV1: false,
  setLedSyncAnimation: false,
  setTftScreenInfo: false,
  canUpload: false,
  hasUploadTwin: false,
};

async function call<Name extends OperationName>(
  protocol: string,
  name: Name,
  device: HIDDevice | undefined,
  args: unknown[],
) {
  try {
    if (!device) throw new Error('it needs an open device');
    loaded[protocol] ??= await modules[protocol]?.();
    const operation = loaded[protocol]?.[name];
    if (typeof operation !== 'function') throw new Error(`the protocol "${protocol}" has no such operation`);
    return (await operation(device, ...args)) as OperationResult<Name>;
  } catch (error) {
    if (!isAbortError(error)) console.error(`The operation "${name}" failed`, error);
    return (name in commands ? false : null) as OperationResult<Name>;
  }
}

let watchRefusal = (_device: HIDDevice | undefined) => () => {};
/**
 * Sets how the user is told that a device refused a command, or was lost before it. The handler is called when the
 * command starts; what it returns, when it was refused.
 */
export const setRefusalHandler = (handler: typeof watchRefusal) => void (watchRefusal = handler);

export const protocolOf = ({ deviceType, keyboardConfig, mouseConfig }: DeviceEntry) =>
  deviceType === 'mouse' ? (mouseConfig?.protocol ?? 'mouse') : (keyboardConfig?.protocol ?? 'default');

/** As `sendReport`, for a step of longer work that tells its failure as a whole. */
export async function sendStep<Name extends OperationName>(
  name: Name,
  deviceId = '',
  ...args: OperationArguments<Name>
): Promise<OperationResult<Name>> {
  const entry = devices.get(deviceId || currentDeviceId.value);
  const isMouse = entry?.deviceType === 'mouse';
  const config = isMouse ? entry?.mouseConfig : entry?.keyboardConfig;
  const answer = call(entry ? protocolOf(entry) : 'default', name, entry?.device, [config, ...args]);
  if (!entry || !partsOfCommand(name, isMouse)) return answer;
  return whilePageStands(
    answer,
    () => keepUnwritten(deviceId || currentDeviceId.value, name, args) as OperationResult<Name>,
  );
}

/** Calls an operation of a device's protocol; an empty id means the current device. */
export async function sendReport<Name extends OperationName>(
  name: Name,
  deviceId = '',
  ...args: OperationArguments<Name>
): Promise<OperationResult<Name>> {
  const tellRefusal = watchRefusal(devices.get(deviceId || currentDeviceId.value)?.device);
  const answer = await sendStep(name, deviceId, ...args);
  if (answer === false && commands[name as CommandName]) tellRefusal();
  return answer;
}

/** Calls an operation on a bare HID device, which has no configuration record yet. */
export const sendReportFromDevice = <Name extends OperationName>(
  name: Name,
  device: HIDDevice,
  protocol = 'default',
  ...args: BareArguments<Name>
): Promise<OperationResult<Name>> => call(protocol, name, device, args);
