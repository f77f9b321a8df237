import type { Ref } from 'vue';
import type { TextKey } from '@/locales/textKey';
import type { MusicBackground } from './backgrounds';

/** Whether the music is heard, and what the player can do when it isn't. */
export interface SoundSource {
  /** False once nothing tells how the music sounds. */
  hasDownloadPlugin: Readonly<Ref<boolean>>;
  /** Looks for the companion service again. */
  startWorker: () => void;
  isRetrying: Readonly<Ref<boolean>>;
  handleDownload: () => Promise<void>;
  /** Takes the computer's sound without the companion, where that serves. */
  handleStartSystemAudio?: () => Promise<void>;
}

/** What a view of the music lighting shows and changes, whoever draws. */
export interface MusicLighting extends SoundSource {
  /** False where nothing was heard at all; a loss takes nothing out of the player's hands. */
  hasControls: Readonly<Ref<boolean>>;
  mode: Ref<number>;
  modeList: { value: number; label: TextKey }[];
  amplitude: Ref<number>;
  backmode: Ref<number>;
  bgList: MusicBackground[];
  backmodebrightness: Ref<number>;
  minBrightness: number;
  isBackgroundShown: boolean;
  /** On keyboards with a screen that moves with the music. */
  screen?: { mode: Ref<number>; modes: { value: number; label: TextKey }[] } | undefined;
}
