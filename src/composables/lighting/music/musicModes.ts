import type { TextKey } from '@/locales/textKey';
import { bandedBars, bars } from './modes/bars';
import { cocoon } from './modes/cocoon';
import { heartAndArrow } from './modes/heart';
import { ripple, twinRipple } from './modes/rings';
import { rowBars } from './modes/rows';
import { spiral } from './modes/spiral';
import { tuningFork } from './modes/tuningFork';
import { volcano } from './modes/volcano';
import { fireflies, growingWave } from './modes/waves';
import type { MusicMode } from './musicMode';

interface MusicModeEntry {
  value: number;
  /** Key of its name. */
  label: TextKey;
  /** Missing where the companion service draws. */
  draw?: MusicMode;
  /** Still drawn for who chose it once. */
  isRetired?: boolean;
}

export const COMPANION_MODE = 100;

/** How the lights can follow the music, in the order in which it is offered. */
export const musicModes: MusicModeEntry[] = [
  { value: 13, label: 'music_mode_text3', draw: ripple },
  { value: 22, label: 'music_mode_text20', draw: twinRipple },
  { value: 14, label: 'music_mode_text12', draw: spiral },
  { value: 15, label: 'music_mode_text13', draw: volcano },
  { value: 16, label: 'music_mode_text14', draw: heartAndArrow },
  { value: 18, label: 'music_mode_text16', draw: cocoon },
  { value: 19, label: 'music_mode_text17', draw: tuningFork },
  { value: 17, label: 'music_mode_text15', draw: fireflies },
  { value: 20, label: 'music_mode_text18', draw: growingWave },
  { value: 21, label: 'music_mode_text19', draw: rowBars },
  { value: 4, label: 'music_mode_text4', draw: bars },
  { value: 1, label: 'music_mode_text1', draw: bandedBars, isRetired: true },
  { value: COMPANION_MODE, label: 'music_mode_text21' },
];
