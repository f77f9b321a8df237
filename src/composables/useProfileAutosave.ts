import { onMounted, onUnmounted, watch } from 'vue';
import { scheduleAutosave } from '@/devices/profiles';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { useProtocolStore } from '@/store/protocolStore';

/** Keeps the active profile equal to the device's record while a device view is open. */
export function useProfileAutosave(deviceId: string, reloadList: () => Promise<void>) {
  watch(useProtocolStore().recordOf(deviceId), () => scheduleAutosave(deviceId), { deep: true });
  const unsubscribe = profileSwitchBus.on((event) => {
    if (event.type === 'finish') void reloadList();
  });
  onMounted(reloadList);
  onUnmounted(unsubscribe);
}
