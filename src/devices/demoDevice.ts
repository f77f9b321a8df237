import { markRaw } from 'vue';
import { demoKeyboardConfig } from '@/config/keyboards/demo';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { recordOf } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import { showCompleteRead } from './completeRead';
import { closeAllDevice } from './connect';
import { isDemoMode } from './state';

const DEMO_ID = '0:0:qev';

/** Takes the place of a HID device: open, silent, and without interfaces. */
const inertDevice = (productName: string) => {
  const ignore = async () => {};
  // A real `EventTarget`, so listeners can be added and removed as on a HID device.
  return Object.assign(new EventTarget(), {
    opened: true,
    vendorId: 0,
    productId: 0,
    productName,
    collections: [],
    oninputreport: null,
    open: ignore,
    close: ignore,
    forget: ignore,
    sendReport: ignore,
    sendFeatureReport: ignore,
    receiveFeatureReport: async () => new DataView(new ArrayBuffer(0)),
  }) as HIDDevice;
};

/** Makes a keyboard current that exists only in the program; returns its record. */
export async function openDemoDevice() {
  // Has to come first, since closing clears the current id that is set below.
  await closeAllDevice();
  // Copied, so that changes to this entry don't reach the imported configuration.
  const keyboardConfig = plainCopy(demoKeyboardConfig);
  devices.set(DEMO_ID, {
    device: markRaw(inertDevice(keyboardConfig.name)),
    isConnected: true,
    deviceType: 'keyboard',
    keyboardConfig,
    mouseConfig: null,
  });
  isDemoMode.value = true;
  currentDeviceId.value = DEMO_ID;
  const record = recordOf(DEMO_ID).value;
  // A record that already has keys is kept as it is.
  if (!record.keyList.length) {
    record.keyList = plainCopy(keyboardConfig.keyList);
    record.fnKeyList = plainCopy(keyboardConfig.keyList);
    record.wheelKeys = plainCopy(keyboardConfig.wheelKeys ?? []);
  }
  // Comes last, because it returns early for a device that isn't current.
  showCompleteRead(DEMO_ID);
  return keyboardConfig;
}
