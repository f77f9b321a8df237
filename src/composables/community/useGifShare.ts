import { frameLimitOf, type GifLightingItem } from '@/composables/lighting/animations/animation';
import { displayName } from '@/composables/lighting/animations/useGifLighting';
import type { LightingPage } from '@/composables/lighting/useLighting';
import { gif } from './gif';
import { useShare } from './useShare';

/** Shares what the keyboard plays on its keys, as much of it as the keyboard holds. */
export const useGifShare = ({ keyboardConfig, deviceStorage }: LightingPage) =>
  useShare<GifLightingItem>({
    kind: gif,
    config: keyboardConfig,
    nameOf: displayName,
    contentOf: async (item) => {
      const lights = frameLimitOf(deviceStorage.value.deviceInfo) * keyboardConfig.keyList.flat().length;
      return {
        gifId: item.gifId,
        name: displayName(item),
        data: item.data.slice(0, lights),
        speed: item.speed,
      };
    },
  });
