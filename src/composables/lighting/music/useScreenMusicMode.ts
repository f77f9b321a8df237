import { computed, ref } from 'vue';
import { useLatestWrite } from '@/composables/useLatestWrite';
import { sendReport } from '@/config/protocols/sendReport';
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
  const chosen = ref<number>();

  const writer = useLatestWrite(async (value: number) => {
    stream.pause();
    await waitMs(PAUSE);
    await sendReport('setDotMatrixMode', deviceId, { mode: value, dotMatrixMode: MUSIC_ON_SCREEN });
    await waitMs(PAUSE);
    // From here on the record tells, also where the keyboard refused.
    if (chosen.value === value) chosen.value = undefined;
    stream.start();
  });

  const mode = computed({
    get: () => chosen.value ?? (deviceStorage.value.ledData?.mode || 1),
    set(value) {
      chosen.value = value;
      writer.soon(value);
    },
  });
  return { mode, modes };
}
