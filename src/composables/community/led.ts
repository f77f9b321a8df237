import * as v from 'valibot';
import { ledScreenOf, type LedAnimation } from '@/composables/screens/dotMatrix/ledAnimation';
import { openLedLibrary } from '@/composables/screens/dotMatrix/ledLibrary';
import type { CommunityKind } from './kind';
import { ownIdOf, sharedColors } from './sharedFile';

/** Animations of the dot-matrix screen. */
export const led: CommunityKind<LedAnimation> = {
  name: 'led',
  label: 'icon_8',
  type: 5,
  fileName: 'led_animation.json',

  read(content, itemId, config) {
    const { cols, rows } = ledScreenOf(config);
    const schema = v.object({ ...sharedColors(cols * rows).entries, ledId: v.unknown() });
    const { success, output } = v.safeParse(schema, content);
    return success ? { ...output, ledId: ownIdOf(output.ledId, itemId) } : undefined;
  },

  async keep(animation, config) {
    const library = await openLedLibrary(ledScreenOf(config));
    if (await library.loadItem(animation.ledId)) return false;
    await library.save(animation.ledId, animation);
    return true;
  },
};
