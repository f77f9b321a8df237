import { computed, ref } from 'vue';
import { build } from '@/config/build';
import { devices } from '@/store/deviceTable';
import { storeText } from '@/store/persisted';

/** The card of a device: models that come in several colours have photographs, and one colour is shown. */
export function useDeviceCard(deviceId: string) {
  const colors = devices.get(deviceId)?.keyboardConfig?.otherConfig?.keyboardColorList ?? [];
  const key = `color-${deviceId}`;
  const keptColor = ref(localStorage.getItem(key));
  const hoveredColor = ref<string>();

  const photo = computed(() => {
    const name = hoveredColor.value ?? keptColor.value;
    const shown = colors.find((color) => color.name === name) ?? colors[0];
    return shown && `${build.pictureUrl}/static/keyboards/${shown.keyboardImg}`;
  });

  function handleColorHover(name: string) {
    if (keptColor.value === null) hoveredColor.value = name;
  }

  const handleColorLeave = () => void (hoveredColor.value = undefined);

  /** Keeps a colour on the card; another click on it lets go. */
  function handleColorClick(name: string) {
    keptColor.value = keptColor.value === name ? null : name;
    if (keptColor.value === null) localStorage.removeItem(key);
    else storeText(key, name);
  }

  return { colors, photo, keptColor, handleColorHover, handleColorLeave, handleColorClick };
}
