import { computed } from 'vue';
import { usePendingChange } from '@/composables/usePendingChange';
import { sendReport } from '@/protocol/sendReport';
import type { TextKey } from '@/locales/textKey';
import { waitMs } from '@/utils/timing';
import type { LightingPage } from '../useLighting';

/** Of the keyboard's screen: it belongs to the music. */
const MUSIC_ON_SCREEN = 3;
/** The keyboard rests between a stream and the screen's new mode. */
const PAUSE = 100;

const modes: { value: number; label: TextKey }[] = [
  { value: 1, label: 'gif_tft_text4' },
  { value: 3, label: 'gif_tft_text5' },
  { value: 2, label: 'gif_tft_text6' },
];

/** How a keyboard's own screen moves with the music. */
export function useScreenMusicMode(
  { deviceId, deviceStorage }: LightingPage,
  stream: { pause: () => void; start: () => void },
) {
  const { pending, change } = usePendingChange(async (value: number) => {
    stream.pause();
    await waitMs(PAUSE);
    const isTaken = await sendReport('setDotMatrixMode', deviceId, {
      mode: value,
      dotMatrixMode: MUSIC_ON_SCREEN,
    });
    await waitMs(PAUSE);
    stream.start();
    return isTaken;
  });

  const mode = computed({
    get: () => pending.value ?? (deviceStorage.value.ledData?.mode || 1),
    set: (value) => change(value),
  });
  return { mode, modes };
}
