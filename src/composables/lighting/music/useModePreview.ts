import { useIntervalFn } from '@vueuse/core';
import { shallowRef } from 'vue';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { toKeyColors } from '../streams/keyColorGrid';
import { musicBoardOf } from './board';
import { drawMusicFrame } from './drawMusicFrame';
import { initialMusicState } from './musicMode';
import { musicModes } from './musicModes';

const PERIOD = 50;
/** Frames into a loud passage, when every mode has opened up. */
const STILL_FRAMES = 14;
const LOUD = 0.75;
/** A beat every half second, fading. */
const beatAt = (frame: number) => Math.max(0.1, 1 - ((frame * PERIOD) % 500) / 400);

/**
 * How a mode looks on a keyboard: the colours of its keys in their order, in the middle of a song, and moving between
 * `play` and `rest`. What isn't drawn here has the look of the background with its number.
 */
export function useModePreview(config: KeyboardConfig, mode: number) {
  const board = musicBoardOf(config);
  const draw = musicModes.find(({ value }) => value === mode)?.draw;
  const layoutKeys = config.keyList.flat();
  let state = initialMusicState;
  let frameCount = 0;

  function drawNext(level: number) {
    const frame = drawMusicFrame(config, board, {
      draw,
      state,
      level,
      amplitude: 60,
      backmode: draw ? 0 : mode,
      brightness: 100,
      hueAngle: (frameCount++ * 10) % 360,
    });
    state = frame.state;
    const colors = toKeyColors(config, frame.grid);
    return layoutKeys.map(({ value }) => colors.get(value) ?? '#000');
  }

  let still: string[] = [];
  while (frameCount < STILL_FRAMES) still = drawNext(LOUD);

  const colors = shallowRef(still);
  const { pause, resume: play } = useIntervalFn(() => (colors.value = drawNext(beatAt(frameCount))), PERIOD, {
    immediate: false,
  });
  function rest() {
    pause();
    colors.value = still;
  }
  return { colors, play, rest };
}
