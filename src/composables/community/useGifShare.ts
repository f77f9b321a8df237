import type { GifLightingItem } from '@/composables/lighting/animations/animation';
import { displayName } from '@/composables/lighting/animations/useGifLighting';
import type { LightingPage } from '@/composables/lighting/useLighting';
import { gif } from './gif';
import { useShare } from './useShare';

/** Shares what the keyboard plays on its keys, as much of it as the keyboard holds. */
export function useGifShare({ keyboardConfig, deviceStorage }: LightingPage) {
  const keyboard = { config: keyboardConfig, info: deviceStorage.value.deviceInfo };
  return useShare<GifLightingItem>({
    kind: gif,
    keyboard,
    nameOf: displayName,
    contentOf: (item) => {
      const { gifId, data, speed } = item;
      return gif.fit({ gifId, name: displayName(item), data, speed }, keyboard);
    },
  });
}
