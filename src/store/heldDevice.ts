import { computed, type Ref } from 'vue';
import type { KeyboardConfig, MouseConfig } from '@/config/deviceConfig';
import type { DeviceStorage } from '@/records/deviceRecord';
import { currentDeviceId, devices } from './deviceTable';
import { recordOf } from './protocolStore';

/** A device with its record and its model, for as long as some work on it takes. */
export interface HeldDevice {
  deviceId: string;
  record: Ref<DeviceStorage>;
  /** One of the two, by the kind of the device. */
  keyboardConfig?: KeyboardConfig;
  mouseConfig?: MouseConfig;
}

/**
 * Takes hold of a device, at the start of a view or of some work: what is done with it reaches this device and its
 * record, whichever one is current by then.
 */
export function holdDevice(deviceId = currentDeviceId.value): HeldDevice {
  const { keyboardConfig, mouseConfig } = devices.get(deviceId) ?? {};
  return {
    deviceId,
    record: recordOf(deviceId),
    keyboardConfig: keyboardConfig ?? undefined,
    mouseConfig: mouseConfig ?? undefined,
  };
}

/** The current device; after it went, the last one, whose views still stand for a moment. */
export const shownDevice = computed<HeldDevice>((last) =>
  last && !currentDeviceId.value ? last : holdDevice(),
);
