import { reactive } from 'vue';
import { build } from '@/config/build';
import { devices } from '@/store/deviceTable';
import { getSupplierAssetUrl } from '@/utils/assets';

interface ColorVariant {
  name: string;
  keyboardImg: string;
  pointBg: string;
}

interface CardState {
  hoveredColorIndex: number | null;
  lockedColor: string | null;
}

const colorKey = (deviceId: string) => `color-${deviceId}`;

/** The pictures of the device cards and, for models that come in several colours, the colour shown. */
export function useDeviceCard() {
  const cards = reactive(new Map<string, CardState>());

  function cardOf(deviceId: string): CardState {
    if (!cards.has(deviceId)) {
      cards.set(deviceId, {
        hoveredColorIndex: null,
        lockedColor: localStorage.getItem(colorKey(deviceId)),
      });
    }
    return cards.get(deviceId)!;
  }

  const getColorConfigs = (deviceId: string): ColorVariant[] =>
    devices.get(deviceId)?.keyboardConfig?.otherConfig?.keyboardColorList ?? [];

  /** Models in several colours have photographs; the others are drawn. */
  const hasOwnPicture = (deviceId: string) => getColorConfigs(deviceId).length > 0;

  const isColorLocked = (deviceId: string, index: number) => {
    const { lockedColor } = cardOf(deviceId);
    return lockedColor !== null && getColorConfigs(deviceId)[index]?.name === lockedColor;
  };

  function getDeviceImage(deviceId: string) {
    const entry = devices.get(deviceId);
    if (entry?.deviceType === 'mouse') {
      return getSupplierAssetUrl(`mouses/${entry.mouseConfig?.mouseImg ?? 'qev.png'}`);
    }
    const variants = getColorConfigs(deviceId);
    const { hoveredColorIndex, lockedColor } = cardOf(deviceId);
    const shown =
      variants[hoveredColorIndex ?? variants.findIndex(({ name }) => name === lockedColor)] ?? variants[0];
    return shown
      ? `${build.pictureUrl}/static/keyboards/${shown.keyboardImg}`
      : getSupplierAssetUrl(`keyboards/${entry?.keyboardConfig?.keyboardImg ?? 'usb-img.png'}`);
  }

  function handleColorHover(deviceId: string, index: number) {
    const card = cardOf(deviceId);
    if (card.lockedColor === null) card.hoveredColorIndex = index;
  }

  const handleColorLeave = (deviceId: string) => void (cardOf(deviceId).hoveredColorIndex = null);

  /** Keeps a colour on the card; another click on it lets go. */
  function handleColorClick(deviceId: string, index: number) {
    const name = getColorConfigs(deviceId)[index]?.name;
    if (!name) return;
    const card = cardOf(deviceId);
    card.lockedColor = card.lockedColor === name ? null : name;
    if (card.lockedColor === null) localStorage.removeItem(colorKey(deviceId));
    else localStorage.setItem(colorKey(deviceId), name);
  }

  const getColorStyle = ({ pointBg }: ColorVariant) => ({ background: pointBg });

  return {
    hasOwnPicture,
    getColorConfigs,
    getDeviceImage,
    handleColorHover,
    handleColorLeave,
    handleColorClick,
    isColorLocked,
    getColorStyle,
  };
}
