import { defineStore } from 'pinia';
import { computed, ref } from 'vue';
import type { DeviceInfo, DeviceStorage, RawKeyAction } from '@/records/deviceRecord';
import { currentDeviceId, deviceIdOf } from './deviceTable';
import { isDeviceRecord } from './isDeviceRecord';
import { usePersistedRef } from './persisted';

const initialRecord = (): DeviceStorage => ({ protocol: 'default', deviceInfo: {}, keyList: [] });

export const recordOf = (deviceId: string) =>
  usePersistedRef(deviceId || '__temp__', initialRecord(), isDeviceRecord);

interface FactoryFnLayer {
  defaultFnKeyMatrix: RawKeyAction[];
  defaultFnFuncIds: number[];
}

/** The per-device records, kept across runs, and what a run remembers of each device's factory Fn layer. */
export const useProtocolStore = defineStore('defaultProtocol', () => {
  const deviceStorage = computed<DeviceStorage>({
    get: () => recordOf(currentDeviceId.value).value,
    set: (record) => (recordOf(currentDeviceId.value).value = record),
  });

  const factoryFnLayers = ref(new Map<string, FactoryFnLayer>());
  const tempDataOf = (deviceId: string): FactoryFnLayer =>
    factoryFnLayers.value.get(deviceId) ?? { defaultFnKeyMatrix: [], defaultFnFuncIds: [] };
  const setTempData = (deviceId: string, layer: FactoryFnLayer) => factoryFnLayers.value.set(deviceId, layer);
  const tempData = computed(() => tempDataOf(currentDeviceId.value));

  return { deviceStorage, recordOf, tempData, tempDataOf, setTempData };
});

/** Counts the times that a device's record was read or replaced as a whole: what a user was changing is void then. */
export const recordRenewals = ref(0);

export interface DeviceRecord {
  deviceId: string;
  /** The persisted record of the device an operation talks to, whichever device is current. */
  storage: DeviceStorage;
  /** What the device told about itself; empty before its first read. */
  info: Partial<DeviceInfo>;
}

/** The record of an open device. Take it once, at the start of an operation. */
export function recordOfDevice(device: HIDDevice): DeviceRecord {
  const deviceId = deviceIdOf(device);
  if (deviceId === undefined) throw new Error('The device is not open');
  const record = recordOf(deviceId);
  return {
    deviceId,
    get storage() {
      return record.value;
    },
    get info() {
      return record.value.deviceInfo ?? {};
    },
  };
}
