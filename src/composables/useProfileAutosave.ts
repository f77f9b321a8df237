import { watch } from 'vue';
import { scheduleAutosave } from '@/devices/profiles';
import { recordOf } from '@/store/protocolStore';

/** Keeps the active profile equal to the device's record while a device view is open. */
export const useProfileAutosave = (deviceId: string) =>
  watch(recordOf(deviceId), () => scheduleAutosave(deviceId), { deep: true });
