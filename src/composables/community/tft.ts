import {
  openTftLibrary,
  readTftAnimation,
  withId,
  type TftAnimation,
} from '@/composables/screens/tft/library';
import { tftScreenOf } from '@/composables/screens/tft/tftScreen';
import { recordOf } from '@/store/protocolStore';
import type { CommunityKind } from './kind';

/** Animations of the colour screen. The same one may be taken twice. */
export const tft: CommunityKind<TftAnimation> = {
  name: 'tft',
  label: 'icon_9',
  type: 3,
  fileName: 'screen_animation.json',

  read(content) {
    const animation = readTftAnimation(content);
    if (!animation) return undefined;
    const { width, height, frames, frameData } = animation;
    return { width, height, frames, frameData };
  },

  async keep(animation, { tftConfig }, deviceId) {
    if (!tftConfig) throw new Error('This keyboard has no colour screen');
    const library = await openTftLibrary(tftScreenOf(tftConfig, recordOf(deviceId).value.deviceInfo));
    const kept = withId(animation);
    await library.save(kept.id, kept);
    return true;
  },
};
