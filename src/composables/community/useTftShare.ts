import type { TftAnimation } from '@/composables/screens/tft/library';
import type { TftPage } from '@/composables/screens/tft/useTftScreen';
import { tft } from './tft';
import { useShare } from './useShare';

/** Shares an animation of the colour screen, as much of it as the screen holds. */
export const useTftShare = ({ keyboardConfig, framesToSend }: TftPage) =>
  useShare<TftAnimation>({
    kind: tft,
    config: keyboardConfig,
    nameOf: () => 'gif',
    contentOf: async (animation) => {
      const frameData = await framesToSend(animation.frameData);
      return frameData.length > 0 ? { ...animation, frames: frameData.length, frameData } : undefined;
    },
  });
