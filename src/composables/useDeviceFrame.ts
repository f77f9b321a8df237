import { computed, watch } from 'vue';
import { useRouter } from 'vue-router';
import { scheduleAutosave } from '@/devices/profiles';
import type { TextKey } from '@/locales/textKey';
import { currentDevice } from '@/store/deviceTable';
import { holdDevice } from '@/store/heldDevice';
import { getSupplierAssetUrl } from '@/utils/assets';
import { summaryOf } from './deviceSummary';
import { useProfiles } from './useProfiles';
import { viewIcons } from './viewIcons';

/** A view as a layout names it in its navigation. */
export interface FrameEntry {
  routeName: string;
  text: TextKey;
}

/**
 * What the frame around a device's views does, however a layout draws it. It belongs to the device that was current
 * when it was entered: it offers the views of that device and keeps its active profile equal to its record.
 */
export function useDeviceFrame(navigation: FrameEntry[]) {
  const router = useRouter();
  const entry = currentDevice.value;
  const { deviceId, record, keyboardConfig, mouseConfig } = holdDevice();
  const { docsLink, isShowCustomIcon } = keyboardConfig?.otherConfig ?? {};

  const offered = (keyboardConfig ?? mouseConfig)?.routesName ?? [];
  const entries = navigation
    .filter(({ routeName }) => offered.includes(routeName) && router.hasRoute(routeName))
    .map(({ routeName, text }) => {
      const { icon, supplierIcon } = viewIcons[routeName]!;
      return { routeName, text, icon: [icon, isShowCustomIcon && supplierIcon] };
    });

  const profiles = useProfiles();
  void profiles.initProfileConfig();
  watch(record, () => scheduleAutosave(deviceId), { deep: true });

  return {
    entry,
    entries,
    summary: computed(() => entry && summaryOf(entry, record.value.deviceInfo)),
    /** Address of the model's manual. */
    manual: docsLink && getSupplierAssetUrl(`docs/${docsLink}`),
    profiles,
    /** While it holds, nothing of the frame may be used. */
    isSwitching: profiles.isProfileSwitching,
  };
}
