import type { KeyboardConfig } from '@/config/deviceConfig';
import { toKeyColors } from '../streams/keyColorGrid';
import { musicBoardOf } from './board';
import { drawMusicFrame } from './drawMusicFrame';
import { initialMusicState } from './musicMode';
import { musicModes } from './musicModes';

/** Frames into a loud passage, when every mode has opened up. */
const FRAMES = 14;

/**
 * The colours of a keyboard's keys in the middle of a song, in their order, for a list of modes. What isn't drawn here
 * has the look of the background with its number.
 */
export function stillOf(config: KeyboardConfig, mode: number): string[] {
  const board = musicBoardOf(config);
  const draw = musicModes.find(({ value }) => value === mode)?.draw;
  const input = { draw, level: 0.75, amplitude: 60, hueAngle: 40, brightness: 100, random: () => 0.5 };
  let frame = { grid: [] as ReturnType<typeof drawMusicFrame>['grid'], state: initialMusicState };
  for (let count = 0; count < FRAMES; count++)
    frame = drawMusicFrame(config, board, { ...input, state: frame.state, backmode: draw ? 0 : mode });
  const colors = toKeyColors(config, frame.grid);
  return config.keyList.flat().map(({ value }) => colors.get(value) ?? '#000');
}
