import { ref } from 'vue';
import { usePersistedRef } from '@/store/persisted';

/** State of the open-device store, for the modules that do its work. */
export const isLoading = ref(false);
/** The device that the user waits for, while it is opened and read. */
export const openingId = ref('');
export const isDemoMode = ref(false);
export const is24GSleeping = ref(false);
/** A receiver has not told its keyboard, which sleeps or is switched off: it may be found later. */
export const hasSilentReceiver = ref(false);
/** While set, devices that come and go are the update's business. */
export const isOtaUpgrading = ref(false);
/** The device that an update is made for, from its first preparation; the update tells what becomes of it. */
export const updatedDeviceId = ref('');
export const firmwareCorruptedDeviceId = ref('');

interface RememberedModel {
  productName: string;
  productId: number;
  vendorId: number;
  usagePage?: number;
  /** Tells it from others of its model. */
  deviceId?: string;
}

/** The model connected last; it becomes current again at the next start. */
export const historyConnect = () => usePersistedRef<Partial<RememberedModel>>('historyConnect', {});

export function rememberConnectedDevice(
  { productName, productId, vendorId, collections }: HIDDevice,
  deviceId: string,
) {
  historyConnect().value = {
    productName: productName ?? '',
    productId,
    vendorId,
    usagePage: collections[0]?.usagePage ?? 0,
    deviceId,
  };
}

export const forgetConnectedDevice = () => void (historyConnect().value = {});
