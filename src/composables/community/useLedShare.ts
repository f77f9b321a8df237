/*
 * Binds the dot-matrix page and its pattern pane to the common sharing flow, which asks for the
 * content only when the user sends.
 */
import { ledNameOf, type LedAnimation } from '@/composables/screens/dotMatrix/ledAnimation';
import type { DotMatrixPage } from '@/composables/screens/dotMatrix/useDotMatrix';
import type { PatternPane } from '@/composables/screens/dotMatrix/usePatternPane';
import { led } from './led';
import { useShare } from './useShare';

/** Shares an animation of the dot-matrix screen, as much of it as the screen holds. */
export const useLedShare = (
  { keyboardConfig, deviceStorage }: DotMatrixPage,
  { colorsToShare }: PatternPane,
) =>
  useShare<LedAnimation>({
    kind: led,
    keyboard: { config: keyboardConfig, info: deviceStorage.value.deviceInfo },
    nameOf: ledNameOf,
    contentOf: async (item) => {
      const data = await colorsToShare(item);
      // Without data that empty value itself is returned, on which the sharing flow stops quietly
      // and its dialog stays open.
      return data && { ledId: item.ledId, name: ledNameOf(item), data, speed: item.speed };
    },
  });
