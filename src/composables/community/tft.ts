import {
  openTftLibrary,
  readTftAnimation,
  withId,
  type TftAnimation,
} from '@/composables/screens/tft/library';
import { tftScreenOf } from '@/composables/screens/tft/tftScreen';
import { tftFrameLimitOf, uploadTftAnimation } from '@/composables/screens/tft/upload';
import { pngSizeOf } from '@/utils/pngSize';
import type { CommunityKind, SharingKeyboard } from './kind';

function screenOf({ config: { tftConfig }, info }: SharingKeyboard) {
  if (!tftConfig) throw new Error('This keyboard has no colour screen');
  return tftScreenOf(tftConfig, info);
}

/** Four bytes a pixel, and four characters for three bytes: no picture of that size needs more, but for its frame. */
const pictureBytes = ({ width, height }: { width: number; height: number }) => width * height * 6 + 2000;

const sidesOf = ({ width, height }: { width: number; height: number }) =>
  `${Math.min(width, height)} × ${Math.max(width, height)}`;

/** Animations of the colour screen. The same one may be taken twice. */
export const tft: CommunityKind<TftAnimation> = {
  name: 'tft',
  label: 'icon_9',
  type: 3,
  fileName: 'screen_animation.json',

  maxBytes: (keyboard) => pictureBytes(screenOf(keyboard)) * tftFrameLimitOf(keyboard.info),

  read(content, keyboard) {
    const animation = readTftAnimation(content);
    if (!animation || animation.frames > tftFrameLimitOf(keyboard.info)) return undefined;
    const { width, height, frames, frameData } = animation;
    // The screen may be mounted the other way round here.
    const isOfScreen = sidesOf(animation) === sidesOf(screenOf(keyboard));
    const areAsLarge = frameData.every(({ dataUrl }) => {
      const size = pngSizeOf(dataUrl);
      return size?.width === width && size.height === height;
    });
    return isOfScreen && areAsLarge ? { width, height, frames, frameData } : undefined;
  },

  async keep(animation, _item, keyboard) {
    const library = await openTftLibrary(screenOf(keyboard));
    const kept = withId(animation);
    return library.add(kept.id, kept);
  },

  apply: ({ frameData }, deviceId, keyboard, onProgress) =>
    uploadTftAnimation(deviceId, frameData, screenOf(keyboard), keyboard.info, onProgress),
};
