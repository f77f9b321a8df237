import type { TftAnimation } from '@/composables/screens/tft/library';
import type { TftPage } from '@/composables/screens/tft/useTftScreen';
import { tft } from './tft';
import { useShare } from './useShare';

/** Shares an animation of the colour screen, as much of it as the screen holds. */
export function useTftShare({ keyboardConfig, deviceInfo }: TftPage) {
  const keyboard = { config: keyboardConfig, info: deviceInfo };
  return useShare<TftAnimation>({
    kind: tft,
    keyboard,
    nameOf: () => 'gif',
    contentOf: ({ width, height, tftId, frames, frameData }) =>
      tft.fit({ width, height, tftId, frames, frameData }, keyboard),
  });
}
