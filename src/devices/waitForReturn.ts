/*
 * Finds a restarted device again through the connect event or a scan every 500 ms, whichever sees
 * it first. The match is opened and put into the existing table entry, its identity and use are
 * passed on, and only then does the promise resolve.
 */
import { markRaw, toRaw } from 'vue';
import { devices } from '@/store/deviceTable';
import { passOnUse } from './inUse';
import { modelIdOf } from './twins';
import { isAcceptedInterface, passOnIdentity } from './identify';

const SCAN_PERIOD = 500;

/**
 * Waits for a device that restarts. It comes back as a new HID object, which takes the old one's place in the
 * table. Null when it stays away. Bystanders are objects that were there before, others of the same model among them.
 */
export async function waitForDeviceReconnect(
  deviceId: string,
  timeout = 15_000,
  bystanders: HIDDevice[] = [],
): Promise<HIDDevice | null> {
  const { hid } = navigator;
  if (!hid) return null;
  // HID objects are compared by identity, and a reactive proxy would never equal the raw object
  // that the browser hands out.
  const old = toRaw(devices.get(deviceId)?.device);
  // Without an entry the id has to do: "14502:10059:KAVRI 8K#2" gives 14502, 10059 and "KAVRI 8K".
  const [vendorId, productId, productName] = old
    ? [old.vendorId, old.productId, old.productName]
    : modelIdOf(deviceId)
        .split(':')
        .map((part, index) => (index < 2 ? Number(part) : part));

  const isReturned = (device: HIDDevice) =>
    device !== old &&
    !bystanders.includes(device) &&
    device.vendorId === vendorId &&
    device.productId === productId &&
    device.productName === productName &&
    isAcceptedInterface(device);

  async function adopt(device: HIDDevice) {
    if (!device.opened) await device.open();
    const entry = devices.get(deviceId);
    // markRaw keeps Vue from wrapping the object, as native HID methods fail when called on a
    // proxy.
    if (entry) Object.assign(entry, { device: markRaw(device), isConnected: true });
    passOnIdentity(old, device);
    passOnUse(old, device);
  }

  return new Promise((resolve) => {
    let isAdopting = false;

    async function consider(candidates: HIDDevice[]) {
      const device = candidates.find(isReturned);
      // Event and scan may find the same device; the flag stops a second opening. A failed one
      // clears it, so a later scan tries again.
      if (!device || isAdopting) return;
      isAdopting = true;
      try {
        await adopt(device);
        finish(device);
      } catch (error) {
        console.error(`"${device.productName}" is back but can't be opened yet`, error);
      } finally {
        isAdopting = false;
      }
    }
    const scan = () =>
      hid
        .getDevices()
        .then(consider, (error: unknown) => console.error("The devices can't be listed", error));
    const onConnect = ({ device }: HIDConnectionEvent) => void consider([device]);

    function finish(device: HIDDevice | null) {
      hid.removeEventListener('connect', onConnect);
      clearInterval(scanTimer);
      clearTimeout(endTimer);
      resolve(device);
    }

    hid.addEventListener('connect', onConnect);
    const scanTimer = setInterval(scan, SCAN_PERIOD);
    const endTimer = setTimeout(finish, timeout, null);
    void scan();
  });
}
