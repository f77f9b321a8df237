import { currentDeviceId, devices } from '@/store/deviceTable';
import { isAbortError } from './engine';

type ProtocolModule = Record<string, unknown>;

/** Loaded when a device of that protocol is first talked to. */
const modules: Record<string, () => Promise<ProtocolModule>> = {
  default: () => import('./default'),
  mouse: () => import('./mouse'),
};
/** Importing a loaded module again would let the browser draw first, and the device wait for it. */
const loaded: Record<string, ProtocolModule | undefined> = {};

async function call(protocol: string, name: string, args: unknown[]) {
  try {
    loaded[protocol] ??= await modules[protocol]?.();
    const operation = loaded[protocol]?.[name];
    if (typeof operation !== 'function') throw new Error(`the protocol "${protocol}" has no such operation`);
    return await (operation as (...args: unknown[]) => unknown)(...args);
  } catch (error) {
    if (!isAbortError(error)) console.error(`The operation "${name}" failed`, error);
    return null;
  }
}

/** Calls an operation of a device's protocol; an empty id means the current device. Failures give null. */
export async function sendReport<R = unknown>(
  name: string,
  deviceId = '',
  ...args: unknown[]
): Promise<R | null> {
  const entry = devices.get(deviceId || currentDeviceId.value);
  const isMouse = entry?.deviceType === 'mouse';
  const config = isMouse ? entry?.mouseConfig : entry?.keyboardConfig;
  if (!entry) {
    console.error(`The operation "${name}" needs an open device`);
    return null;
  }
  return (await call(config?.protocol ?? (isMouse ? 'mouse' : 'default'), name, [
    entry.device,
    config,
    ...args,
  ])) as R | null;
}

/** Calls an operation on a bare HID device, which has no configuration record yet. Failures give null. */
export async function sendReportFromDevice<R = unknown>(
  name: string,
  device: HIDDevice,
  protocol = 'default',
  ...args: unknown[]
): Promise<R | null> {
  return (await call(protocol, name, [device, ...args])) as R | null;
}
