/*
 * Reads, keeps, cuts and shows shared animations for the dot-matrix screen, whose colours lie in
 * one flat list. Columns times rows of the keyboard's screen give the length of a frame, from
 * which `read` checks and `fit` cuts.
 */
import * as v from 'valibot';
import { mayCutFrames } from '@/composables/animations/mayCutFrames';
import {
  ledFrameLimitOf,
  ledLimitQuestion,
  ledScreenOf,
  type LedAnimation,
} from '@/composables/screens/dotMatrix/ledAnimation';
import { openLedLibrary } from '@/composables/screens/dotMatrix/ledLibrary';
import { uploadLedAnimation } from '@/composables/screens/dotMatrix/upload';
import { sendStep } from '@/protocol/sendReport';
import { recordOf } from '@/store/protocolStore';
import type { CommunityKind } from './kind';
import { MAX_COLOR_BYTES, ownIdOf, sharedColors } from './sharedFile';

/**
 * The mode that the screen is given before an animation is sent.
 */
const PATTERN_MODE = 2;

/** Animations of the dot-matrix screen. */
export const led: CommunityKind<LedAnimation> = {
  name: 'led',
  label: 'icon_8',
  type: 5,
  fileName: 'led_animation.json',

  maxBytes: () => MAX_COLOR_BYTES,

  read(content, { config }) {
    const { cols, rows } = ledScreenOf(config);
    const { entries } = sharedColors(cols * rows);
    const schema = v.object({ ...entries, ledId: v.fallback(v.string(), '') });
    const { success, output } = v.safeParse(schema, content);
    return success ? output : undefined;
  },

  // The library belongs to the screen of this keyboard. The id is written into the animation too,
  // so that it matches the one it is stored under.
  async keep(animation, item, { config }) {
    const library = await openLedLibrary(ledScreenOf(config));
    const ledId = ownIdOf(animation.ledId, item);
    return library.add(ledId, { ...animation, name: animation.name || item.file_name, ledId });
  },

  async fit(animation, { config, info }) {
    const { cols, rows } = ledScreenOf(config);
    const limit = ledFrameLimitOf(info);
    // This is a whole number, since `read` takes only whole frames: 200 colours on 10 by 5 lights
    // are 4 frames, and a limit of 3 leaves 150 colours.
    const count = animation.data.length / (cols * rows);
    if (!(await mayCutFrames(count, limit, ledLimitQuestion(info)))) return undefined;
    return { ...animation, data: animation.data.slice(0, limit * cols * rows) };
  },

  async apply(animation, deviceId, { config, info }, onProgress) {
    // The mode is changed before the upload, and only when another one is known; a missing mode or
    // 0 sends no extra step.
    const { ledData } = recordOf(deviceId).value;
    // A screen that shows letters or sound plays no animation.
    if (ledData?.dotMatrixMode && ledData.dotMatrixMode !== PATTERN_MODE)
      await sendStep('setDotMatrixMode', deviceId, { dotMatrixMode: PATTERN_MODE });
    return uploadLedAnimation(deviceId, animation, ledScreenOf(config), info, onProgress);
  },
};
