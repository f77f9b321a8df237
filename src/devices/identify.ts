import { markRaw, toRaw } from 'vue';
import type { DeviceInfo } from '@/records/deviceRecord';
import { sendReportFromDevice } from '@/protocol/sendReport';
import { findDeviceConfig } from '@/config/registry';
import { t } from '@/i18n';
import type { DeviceEntry, DeviceIdentity, DeviceType } from '@/store/deviceTable';
import { plainCopy } from '@/utils/plainCopy';
import { createQueue } from '@/utils/queue';
import { waitMs } from '@/utils/timing';
import { isTwin, passOnId, tellApart } from './twins';

const ACCEPTED_USAGE_PAGES = [0xff68, 0xff80, 0xff60, 0xff00, 0xff01, 0xff1b];
/** Receivers: which keyboard stands behind one, only the device itself can tell. */
const dongleDeviceIds = ['3141:65278:2.4G Dongle', '3141:65274:2.4G Dongle'];
const MOUSE_SENSOR_ID = 0xfffe;
const WORK_MODE_BLUETOOTH = 1;
const WORK_MODE_24G = 2;
const PROBE_PAUSE = 100;

/** Requests go out as output report 0. A collection that declares no reports at all may still take it. */
function takesRequests({ inputReports = [], outputReports = [], featureReports = [] }: HIDCollectionInfo) {
  const declaresReports = inputReports.length + outputReports.length + featureReports.length > 0;
  return !declaresReports || outputReports.some(({ reportId }) => !reportId);
}

/** Whether an interface speaks the configuration protocol, as opposed to typing, bulk uploads or programming. */
export const isAcceptedInterface = ({ collections }: HIDDevice) =>
  collections.some((each) => ACCEPTED_USAGE_PAGES.includes(each.usagePage ?? 0) && takesRequests(each));

const identityOf = (deviceType: DeviceType, ...parts: (string | number)[]): DeviceIdentity => ({
  deviceType,
  deviceId: parts.join(':'),
  configFileName: parts.join('-'),
});

export const plainIdentity = (device: HIDDevice, deviceType: DeviceType = 'keyboard') =>
  identityOf(deviceType, device.vendorId, device.productId, device.productName);

/** Identities of open interfaces. A closed receiver may have another keyboard when it is opened again. */
const identityCache = new WeakMap<HIDDevice, DeviceIdentity>();

export function passOnIdentity(from: HIDDevice | undefined, to: HIDDevice) {
  if (!from) return;
  const identity = identityCache.get(toRaw(from));
  if (identity) identityCache.set(to, identity);
  passOnId(toRaw(from), to);
}

async function probeDeviceInfo(device: HIDDevice): Promise<Partial<DeviceInfo> | null> {
  try {
    if (!device.opened) await device.open();
    const info = await sendReportFromDevice('getDeviceInfo', device, 'default', false);
    await device.close();
    return info;
  } catch (error) {
    console.error(`"${device.productName}" can't be asked what it is`, error);
    return null;
  }
}

function identityFromInfo(device: HIDDevice, info: Partial<DeviceInfo> | null): DeviceIdentity {
  const plain = plainIdentity(device);
  if (!info) return plain;
  const { vendorId, productId, productName } = device;
  const { sensor, workMode, manufacturer = 0, product = 0 } = info;
  if (sensor === MOUSE_SENSOR_ID) {
    if (workMode === WORK_MODE_BLUETOOTH) {
      $message.error(t('bluetooth-nonsupport-tips'));
      throw new Error(`"${productName}" is connected by Bluetooth`);
    }
    return workMode === WORK_MODE_24G
      ? identityOf('mouse', vendorId, productId, manufacturer, product)
      : plainIdentity(device, 'mouse');
  }
  return dongleDeviceIds.includes(plain.deviceId)
    ? identityOf('keyboard', vendorId, productId, productName, manufacturer, product)
    : plain;
}

/** A receiver that didn't answer: the keyboard behind it sleeps or is switched off. */
export const isSilentReceiver = ({ deviceId }: DeviceIdentity) => dongleDeviceIds.includes(deviceId);

export function configOf({ deviceType, configFileName }: DeviceIdentity) {
  const configs = findDeviceConfig(deviceType, configFileName);
  return configs.keyboardConfig || configs.mouseConfig ? configs : null;
}

/** What was found out of one interface also holds for the others of its device. */
export type Identified = { device: HIDDevice; identity: DeviceIdentity }[];

const isNamed = (plain: DeviceIdentity) =>
  !dongleDeviceIds.includes(plain.deviceId) && configOf(plain) !== null;

/** Whether only the device itself can tell what it is. It may sleep, and takes its time then. */
export const mustBeAsked = (device: HIDDevice) =>
  !(device.opened && identityCache.has(device)) && !isNamed(plainIdentity(device));

async function findModel(device: HIDDevice, known: Identified): Promise<DeviceIdentity> {
  const plain = plainIdentity(device);
  if (isNamed(plain)) return plain;
  const sibling = known.find(
    (other) => plainIdentity(other.device).deviceId === plain.deviceId && !isTwin(other.device, device),
  );
  if (sibling) return sibling.identity;

  if (device.opened) await device.close();
  await waitMs(PROBE_PAUSE);
  const info = await probeDeviceInfo(device);
  await waitMs(PROBE_PAUSE);
  const identity = identityFromInfo(device, info);
  known.push({ device, identity });
  return identity;
}

async function identify(device: HIDDevice, known: Identified): Promise<DeviceIdentity> {
  const remembered = device.opened && identityCache.get(device);
  if (remembered) return remembered;
  const identity = await findModel(device, known);
  return configOf(identity) ? tellApart(device, identity) : identity;
}

const queues = new WeakMap<HIDDevice, ReturnType<typeof createQueue>>();

/**
 * Finds out what an interface belongs to. Only where its names don't tell, the device is asked and left closed: one
 * question at a time, as each opens and closes it.
 */
export function identifyDevice(device: HIDDevice, known: Identified = []) {
  const inTurn = queues.get(device) ?? createQueue();
  queues.set(device, inTurn);
  return inTurn(() => identify(device, known));
}

/**
 * The table entry of a device that has just been opened; null for a model without a record. It has a copy of the
 * model's record: what a device reports of itself changes that, and is true of no other one.
 */
export function createDeviceEntry(device: HIDDevice, identity: DeviceIdentity): DeviceEntry | null {
  const configs = configOf(identity);
  if (!configs) return null;
  identityCache.set(device, identity);
  return {
    device: markRaw(device),
    isConnected: true,
    deviceType: identity.deviceType,
    ...plainCopy(configs),
  };
}
