/*
 * Reads, keeps, cuts and shows shared animations for the colour screen, which are lists of PNG
 * pictures instead of colours. The screen is worked out anew from the keyboard at each step that
 * needs it, and limits the file's size as well as its pictures.
 */
import {
  openTftLibrary,
  readTftAnimation,
  withId,
  type TftAnimation,
} from '@/composables/screens/tft/library';
import { tftScreenOf } from '@/composables/screens/tft/tftScreen';
import {
  COUNTABLE_FRAMES,
  mayCutTftFrames,
  tftFrameLimitOf,
  uploadTftAnimation,
} from '@/composables/screens/tft/upload';
import { pngSizeOf } from '@/utils/pngSize';
import type { CommunityKind, SharingKeyboard } from './kind';

/**
 * Throws on a keyboard without `tftConfig`, so this kind is only for keyboards that have one.
 */
function screenOf({ config: { tftConfig }, info }: SharingKeyboard) {
  if (!tftConfig) throw new Error('This keyboard has no colour screen');
  return tftScreenOf(tftConfig, info);
}

/** Four bytes a pixel, and four characters for three bytes: no picture of that size needs more, but for its frame. */
const pictureBytes = ({ width, height }: { width: number; height: number }) => width * height * 6 + 2000;

/**
 * The shorter side comes first, so 4 by 2 and 2 by 4 both give "2 × 4" and count as the same
 * screen.
 */
const sidesOf = ({ width, height }: { width: number; height: number }) =>
  `${Math.min(width, height)} × ${Math.max(width, height)}`;

/** Animations of the colour screen. The same one may be taken twice. */
export const tft: CommunityKind<TftAnimation> = {
  name: 'tft',
  label: 'icon_9',
  type: 3,
  fileName: 'screen_animation.json',

  // A screen of 4 by 2 allows 8 × 6 + 2000 = 2048 bytes for each frame that can be counted.
  maxBytes: (keyboard) => pictureBytes(screenOf(keyboard)) * COUNTABLE_FRAMES,

  read(content, keyboard) {
    const animation = readTftAnimation(content);
    if (!animation) return undefined;
    const { width, height, frames, frameData } = animation;
    // The screen may be mounted the other way round here.
    const isOfScreen = sidesOf(animation) === sidesOf(screenOf(keyboard));
    // The size in each picture's own header must be the claimed one; otherwise a small claim could
    // bring in a huge picture.
    const areAsLarge = frameData.every(({ dataUrl }) => {
      const size = pngSizeOf(dataUrl);
      return size?.width === width && size.height === height;
    });
    return isOfScreen && areAsLarge ? { width, height, frames, frameData } : undefined;
  },

  async keep(animation, _item, keyboard) {
    const library = await openTftLibrary(screenOf(keyboard));
    // The id comes from `withId` and not from the shared item.
    const kept = withId(animation);
    return library.add(kept.id, kept);
  },

  async fit(animation, { info }) {
    const limit = tftFrameLimitOf(info);
    if (!(await mayCutTftFrames(animation.frames, limit))) return undefined;
    const frameData = animation.frameData.slice(0, limit);
    // `frames` is counted again, so that it agrees with the pictures left after the cut.
    return { ...animation, frames: frameData.length, frameData };
  },

  apply: ({ frameData }, deviceId, keyboard, onProgress) =>
    uploadTftAnimation(deviceId, frameData, screenOf(keyboard), keyboard.info, onProgress),
};
