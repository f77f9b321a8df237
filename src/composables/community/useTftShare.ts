import type { TftAnimation } from '@/composables/screens/tft/library';
import type { TftPage } from '@/composables/screens/tft/useTftScreen';
import { tft } from './tft';
import { useShare } from './useShare';

/** Shares an animation of the colour screen, as much of it as the screen holds. */
export const useTftShare = ({ keyboardConfig, deviceInfo, framesToSend }: TftPage) =>
  useShare<TftAnimation>({
    kind: tft,
    keyboard: { config: keyboardConfig, info: deviceInfo },
    nameOf: () => 'gif',
    contentOf: async ({ width, height, tftId, frameData: all }) => {
      const frameData = await framesToSend(all);
      return frameData.length > 0 ? { width, height, tftId, frames: frameData.length, frameData } : undefined;
    },
  });
