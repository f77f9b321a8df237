import { createLibrary } from '@/composables/animations/createLibrary';
import { DEFAULT_SPEED } from '@/composables/animations/speed';
import { readLedAnimation, type LedAnimation, type LedScreen } from './ledAnimation';
import { drawScenes } from './scenes';
import { isLiveWidget, widgetsOf } from './widgets';

const OWN_ID_LENGTH = 36;

/** The user's own animations; all others come with the program and can only be copied. */
export const isOwnLed = ({ ledId }: LedAnimation) => ledId.length === OWN_ID_LENGTH && !isLiveWidget(ledId);

/** The animations of a screen. Screens of one key share them. */
export async function openLedLibrary(screen: LedScreen) {
  const widgets = widgetsOf(screen).map(({ ledId, text }): LedAnimation => ({
    ledId,
    name: ledId,
    text,
    speed: DEFAULT_SPEED,
    data: [],
  }));
  const builtIn = [...widgets, ...(await drawScenes(screen))];
  return createLibrary({
    listKey: `led_list_${screen.screenKey}`,
    itemKey: (ledId) => `led_item_${screen.screenKey}_${ledId}`,
    read: readLedAnimation,
    builtIn: new Map(builtIn.map((item) => [item.ledId, item])),
  });
}

export type LedLibrary = Awaited<ReturnType<typeof openLedLibrary>>;
