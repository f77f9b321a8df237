import { sendReportFromDevice } from '@/protocol/sendReport';
import type { DeviceIdentity } from '@/store/deviceTable';
import { recordOf } from '@/store/protocolStore';

export const isSameModel = (a: Partial<HIDDevice>, b: Partial<HIDDevice>) =>
  a.vendorId === b.vendorId && a.productId === b.productId;

const pagesOf = ({ collections }: HIDDevice) => collections.map(({ usagePage }) => usagePage).join();

/** Whether two interfaces are the same one of two devices; one device has each of its interfaces once. */
export const isTwin = (a: HIDDevice, b: HIDDevice) =>
  a !== b && isSameModel(a, b) && a.productName === b.productName && pagesOf(a) === pagesOf(b);

/** The id that all devices of a model share: the first of them has it, the others a number behind it. */
export const modelIdOf = (deviceId: string) => deviceId.replace(/#\d+$/, '');

const ownIds = new WeakMap<HIDDevice, string>();

export function passOnId(from: HIDDevice, to: HIDDevice) {
  const id = ownIds.get(from);
  if (id) ownIds.set(to, id);
}

/** Only devices with the newer frames have a serial number; the others are known by the order in which they come. */
async function serialNumberOf(device: HIDDevice) {
  const isOpen = device.opened;
  try {
    if (!isOpen) await device.open();
    const info = await sendReportFromDevice('getDeviceInfo', device, 'default', false);
    const hasNumber = info?.frameVersion === 1;
    return (hasNumber && (await sendReportFromDevice('getDeviceSn', device))) || '';
  } catch (error) {
    console.error(`"${device.productName}" can't be asked for its number`, error);
    return '';
  } finally {
    if (!isOpen) await device.close();
  }
}

const isStored = (deviceId: string) => localStorage.getItem(deviceId) !== null;
const storedNumberOf = (deviceId: string) => (isStored(deviceId) && recordOf(deviceId).value.sn) || '';

/**
 * Gives each device of one model an id, and with it a record and profiles, of its own. Which of them it is, is asked
 * only of who has several.
 */
export async function tellApart(device: HIDDevice, identity: DeviceIdentity): Promise<DeviceIdentity> {
  const own = ownIds.get(device);
  if (own && modelIdOf(own) === identity.deviceId) return { ...identity, deviceId: own };

  const twins = (await navigator.hid.getDevices()).filter((other) => isTwin(other, device));
  const taken = twins.map((twin) => ownIds.get(twin));
  const idAt = (place: number) => (place ? `${identity.deviceId}#${place + 1}` : identity.deviceId);
  const free: string[] = [];
  for (let place = 0; !free.length || isStored(free.at(-1)!); place++) {
    if (!taken.includes(idAt(place))) free.push(idAt(place));
  }

  const hasSeveral = twins.length > 0 || isStored(idAt(1));
  const number = hasSeveral ? await serialNumberOf(device) : '';
  const deviceId =
    (number &&
      (free.find((id) => storedNumberOf(id) === number) ?? free.find((id) => !storedNumberOf(id)))) ||
    free[0]!;
  ownIds.set(device, deviceId);
  return { ...identity, deviceId };
}
