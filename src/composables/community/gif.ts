import * as v from 'valibot';
import type { GifLightingItem } from '@/composables/lighting/animations/animation';
import { loadAnimations, saveAnimation } from '@/composables/lighting/animations/library';
import type { CommunityKind } from './kind';
import { ownIdOf, sharedColors } from './sharedFile';

/** Animations that a keyboard plays on its keys. */
export const gif: CommunityKind<GifLightingItem> = {
  name: 'gif',
  label: 'gif_text2',
  type: 4,
  fileName: 'gif_lighting.json',

  read(content, itemId, { keyList }) {
    const schema = v.object({ ...sharedColors(keyList.flat().length).entries, gifId: v.unknown() });
    const { success, output } = v.safeParse(schema, content);
    return success ? { ...output, gifId: ownIdOf(output.gifId, itemId) } : undefined;
  },

  async keep(animation, { keyList }) {
    const own = await loadAnimations(keyList);
    if (own.some(({ gifId }) => gifId === animation.gifId)) return false;
    await saveAnimation(keyList, animation);
    return true;
  },
};
