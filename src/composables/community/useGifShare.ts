import { splitFrames } from '@/composables/animations/frames';
import type { GifLightingItem } from '@/composables/lighting/animations/animation';
import { displayName, framesThatFit } from '@/composables/lighting/animations/useGifLighting';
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
    contentOf: async (item) => {
      const all = splitFrames(item.data, keyboardConfig.keyList.flat().length);
      const frames = await framesThatFit(all, keyboard.info);
      return frames && { gifId: item.gifId, name: displayName(item), data: frames.flat(), speed: item.speed };
    },
  });
}
