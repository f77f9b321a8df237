import { computed, reactive, ref, toRaw } from 'vue';
import type { KeyboardConfig, MouseConfig } from '@/config/deviceConfig';

export type DeviceType = 'keyboard' | 'mouse';

export interface DeviceEntry {
  /** Marked raw: compare it by identity. */
  device: HIDDevice;
  isConnected: boolean;
  deviceType: DeviceType;
  keyboardConfig: KeyboardConfig | null;
  mouseConfig: MouseConfig | null;
}

export interface DeviceIdentity {
  deviceId: string;
  deviceType: DeviceType;
  configFileName: string;
}

/** Every device opened in this run, by device id. Only the open-device store writes here. */
export const devices = reactive(new Map<string, DeviceEntry>());
export const currentDeviceId = ref('');
export const currentDevice = computed(() => devices.get(currentDeviceId.value));

/** The id under which an open HID device stands in the table. */
export function deviceIdOf(device: HIDDevice): string | undefined {
  for (const [id, entry] of devices) if (toRaw(entry.device) === toRaw(device)) return id;
  return undefined;
}
