/*
 * Reads, keeps, cuts and shows shared key animations, whose colours lie in one flat list, one
 * frame after another. The number of keys in the layout is the length of a frame, so reading,
 * cutting and encoding all count from `config.keyList`. `read` has to come first, since `fit` and
 * `apply` rely on the whole frames that it checks for.
 */
import * as v from 'valibot';
import { splitFrames } from '@/composables/animations/frames';
import { mayCutFrames } from '@/composables/animations/mayCutFrames';
import {
  encodeAnimation,
  frameLimitOf,
  type GifLightingItem,
} from '@/composables/lighting/animations/animation';
import { addAnimation } from '@/composables/lighting/animations/library';
import { ANIMATION_MODE } from '@/composables/lighting/lightingTabs';
import { sendReport } from '@/protocol/sendReport';
import { recordOf } from '@/store/protocolStore';
import type { CommunityKind } from './kind';
import { MAX_COLOR_BYTES, ownIdOf, sharedColors } from './sharedFile';

/** Animations that a keyboard plays on its keys. */
export const gif: CommunityKind<GifLightingItem> = {
  name: 'gif',
  label: 'gif_text2',
  type: 4,
  fileName: 'gif_lighting.json',

  maxBytes: () => MAX_COLOR_BYTES,

  // Wrong colours spoil the whole, while a missing or wrong name, speed or id is replaced by a
  // fallback.
  read(content, { config }) {
    const { entries } = sharedColors(config.keyList.flat().length);
    const schema = v.object({ ...entries, gifId: v.fallback(v.string(), '') });
    const { success, output } = v.safeParse(schema, content);
    return success ? output : undefined;
  },

  keep: (animation, item, { config }) =>
    addAnimation(config.keyList, {
      ...animation,
      name: animation.name || item.file_name,
      gifId: ownIdOf(animation.gifId, item),
    }),

  // Cuts whole frames from the end: with 2 keys and a limit of 2, 6 colours are 3 frames, of which
  // the first 4 colours stay.
  async fit(animation, { config, info }) {
    const [keys, limit] = [config.keyList.flat().length, frameLimitOf(info)];
    if (!(await mayCutFrames(animation.data.length / keys, limit))) return undefined;
    return { ...animation, data: animation.data.slice(0, limit * keys) };
  },

  // Sends the colours first and switches the effect only once they have been taken; either refusal
  // gives false.
  async apply({ speed, data }, deviceId, { config: { keyList } }, onProgress) {
    const { head, colors } = encodeAnimation(speed, splitFrames(data, keyList.flat().length), keyList);
    if (!(await sendReport('setGifLighting', deviceId, head, colors, onProgress))) return false;
    // The keyboard may be showing another effect.
    const record = recordOf(deviceId).value;
    const { ledEffect } = record;
    if (!ledEffect || ledEffect.mode === ANIMATION_MODE) return true;
    // The mode that is left is remembered before the switch, but a mode of 0 is not.
    if (ledEffect.mode) record.lastEffectMode = ledEffect.mode;
    return sendReport('setLEDEffect', deviceId, { ...ledEffect, mode: ANIMATION_MODE });
  },
};
