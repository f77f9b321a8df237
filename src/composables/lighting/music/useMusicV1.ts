/*
 * Leaves the drawing to the companion service and shows its result on the page. The persisted
 * settings are joined into one effect string, a frame loop asks the service with it, and the
 * colours that come back replace the page's key colours. Losing the service clears those colours;
 * retrying makes the next ask set everything up again.
 */
import { computed, ref, watch } from 'vue';
import type { TextKey } from '@/locales/textKey';
import { downloadCompanionInstaller, type CompanionColor } from '@/services/companion';
import { debounceFn } from '@/utils/timing';
import { useFrameLoop } from '../streams/useFrameLoop';
import type { LightingPage } from '../useLighting';
import { musicBackgrounds } from './backgrounds';
import type { MusicLighting } from './musicLighting';
import { COMPANION_MODE } from './musicModes';
import { offeredBy, useMusicSettings } from './musicSettings';
import { musicServiceLayoutOf, useCompanionEffect } from './useCompanionEffect';

/** What the companion service draws, in the order in which it is offered. */
const companionModes: { value: number; label: TextKey }[] = [
  { value: 1, label: 'music_mode_text1' },
  { value: 2, label: 'music_mode_text2' },
  { value: 13, label: 'music_mode_text3' },
  { value: 4, label: 'music_mode_text4' },
  { value: 5, label: 'music_mode_text5' },
  { value: 6, label: 'music_mode_text6' },
  { value: 7, label: 'music_mode_text7' },
  { value: 8, label: 'music_mode_text8' },
  { value: 9, label: 'music_mode_text9' },
  { value: 11, label: 'music_mode_text10' },
  { value: 10, label: 'music_mode_text11' },
  { value: COMPANION_MODE, label: 'music_mode_text21' },
];
const MIN_BRIGHTNESS = 1;
const PERIOD = 100;

/** Lights the keys to the music on keyboards that the companion service drives itself; the page shows what it draws. */
export function useMusicV1(page: LightingPage): MusicLighting {
  const { keyboardConfig, keyColors } = page;
  const modeList = offeredBy(keyboardConfig, companionModes);
  const { mode, amplitude, backmode, backmodebrightness } = useMusicSettings('musicV1Config', {
    initial: { mode: 1, amplitude: 30, backmode: 0, backmodebrightness: 100 },
    modes: modeList,
    backgrounds: musicBackgrounds,
    minBrightness: MIN_BRIGHTNESS,
  });

  // The order of the numbers matters, and the last is always 1. The initial settings give
  // 1&30&0&100&1.
  const chosen = () =>
    [mode, amplitude, backmode, backmodebrightness].map(({ value }) => value).join('&') + '&1';
  let effect = chosen();
  // The loop keeps sending the old string until the settings have rested, so a quick series of
  // changes reaches the service as one new effect.
  watch(
    chosen,
    debounceFn((value: string) => (effect = value), 300),
  );

  const isRetrying = ref(false);
  // Each answer makes a new map, so a key that it leaves out loses its earlier colour.
  const showColors = (keys: CompanionColor[]) =>
    (keyColors.value = new Map(keys.map(({ keyIndex, color }) => [keyIndex, color])));
  const companion = useCompanionEffect(musicServiceLayoutOf(keyboardConfig), () => effect, {
    onColors: showColors,
    onLost() {
      isRetrying.value = false;
      keyColors.value = undefined;
    },
  });
  const loop = useFrameLoop(page, { draw: companion.ask, period: PERIOD, onRest: companion.rest });
  loop.start();

  // Resting forgets what the service was told, so the next ask uploads the layout and sets the
  // effect again.
  function startWorker() {
    isRetrying.value = true;
    companion.rest();
  }

  // Only an outright false counts as lost; as long as nothing is known yet, the service is taken
  // to be there.
  const hasDownloadPlugin = computed(() => companion.isAnswering.value !== false);
  return {
    hasDownloadPlugin,
    hasControls: computed(() => hasDownloadPlugin.value || companion.hasAnswered.value),
    isRetrying,
    startWorker,
    handleDownload: downloadCompanionInstaller,
    mode,
    modeList,
    amplitude,
    backmode,
    bgList: musicBackgrounds,
    backmodebrightness,
    minBrightness: MIN_BRIGHTNESS,
    /** A model with a choice of its own leaves the background to the service. */
    isBackgroundShown: !keyboardConfig.musicConfig?.filterMusicMode?.length,
  };
}
