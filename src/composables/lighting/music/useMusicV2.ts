/*
 * Draws music lighting frame by frame and streams it to the keyboard, with two possible sources.
 * In the companion mode a frame is whatever colours the service has delivered since the last one;
 * in the other modes the audio level drives a picture that builds on the state left by the
 * previous frame. The chosen mode decides which source is asked and whose availability the page
 * shows. Changing the mode, retrying and starting a capture all rest the companion and start the
 * stream again.
 */
import { computed, ref, watch } from 'vue';
import { downloadCompanionInstaller, type CompanionColor } from '@/services/companion';
import { hexToRgb } from '@/utils/colors';
import { createKeyColorGrid, type KeyColorGrid } from '../streams/keyColorGrid';
import { useAudioLevel } from '../streams/useAudioLevel';
import { useKeyColorStream } from '../streams/useKeyColorStream';
import type { LightingPage } from '../useLighting';
import { musicBackgrounds } from './backgrounds';
import { musicBoardOf } from './board';
import { drawMusicFrame } from './drawMusicFrame';
import { initialMusicState } from './musicMode';
import { COMPANION_MODE, musicModes } from './musicModes';
import type { MusicLighting } from './musicLighting';
import { offeredBy, useMusicSettings } from './musicSettings';
import { musicServiceLayoutOf, useCompanionEffect } from './useCompanionEffect';
import { useScreenMusicMode } from './useScreenMusicMode';

const MIN_BRIGHTNESS = 10;
/** What the companion service is to draw: the colours of the screen. */
const SCREEN_EFFECT = `${COMPANION_MODE}&100&0&100&0`;

/** Lights the keys to the music, drawn here and streamed to the keyboard. */
export function useMusicV2(page: LightingPage): MusicLighting {
  const { keyboardConfig } = page;
  const { ledConfig, routesName } = keyboardConfig;
  const board = musicBoardOf(keyboardConfig);
  // Retired modes stay valid here, so a stored one is still accepted and drawn; only the list
  // shown for choosing leaves them out.
  const drawings = offeredBy(keyboardConfig, musicModes);
  const modeList = drawings.filter(({ isRetired }) => !isRetired);
  const { mode, amplitude, backmode, backmodebrightness } = useMusicSettings('musicV2Config', {
    initial: { mode: 13, amplitude: 50, backmode: 0, backmodebrightness: 100 },
    modes: drawings,
    backgrounds: musicBackgrounds,
    minBrightness: MIN_BRIGHTNESS,
  });
  const isCompanionMode = () => mode.value === COMPANION_MODE;

  // --- Where sound and colours come from -----------------------------------------------------------------------
  const isRetrying = ref(false);
  // The stream is assigned further down, so this callback must not run while the setup is still
  // under way.
  const audio = useAudioLevel(() => {
    isRetrying.value = false;
    stream.stop();
  });

  let companionGrid: KeyColorGrid | undefined;
  function takeColors(keys: CompanionColor[]) {
    companionGrid = createKeyColorGrid(keyboardConfig);
    // Skips entries with neither a key code nor an index, and places that the keyboard's grid
    // doesn't have.
    for (const { keyCode, keyIndex, row, col, color } of keys)
      if ((keyCode || keyIndex) && companionGrid[row]?.[col]) companionGrid[row][col] = hexToRgb(color);
  }
  const companion = useCompanionEffect(musicServiceLayoutOf(keyboardConfig), () => SCREEN_EFFECT, {
    onColors: takeColors,
    onLost() {
      isRetrying.value = false;
      page.keyColors.value = undefined;
    },
  });
  watch(mode, () => {
    companion.rest();
    // The other source may answer where this one was lost.
    stream.start();
  });

  /** False once neither the companion service nor a capture answers. */
  const hasDownloadPlugin = computed(
    () => (isCompanionMode() ? companion.isAnswering : audio.hasSource).value !== false,
  );

  // Once a source has answered, the controls stay even if it is lost later.
  const hasControls = computed(
    () => hasDownloadPlugin.value || audio.hadSource.value || companion.hasAnswered.value,
  );

  // --- Drawing -------------------------------------------------------------------------------------------------
  let state = initialMusicState;
  let hueAngle = 0;

  function draw() {
    if (isCompanionMode()) {
      // Not awaited: the answer arrives between frames and is handed out by a later one. Clearing
      // the grid means that each answer is drawn once, and a frame without a new answer returns
      // undefined.
      void companion.ask();
      const grid = companionGrid;
      companionGrid = undefined;
      return grid;
    }
    audio.sample();
    if (!audio.hasSource.value) return undefined;
    // Runs from 10 to 360 in steps of 10: 350 becomes 360, and 360 becomes 10 again.
    hueAngle = (hueAngle % 360) + 10;
    const frame = drawMusicFrame(keyboardConfig, board, {
      draw: drawings.find(({ value }) => value === mode.value)?.draw,
      state,
      level: audio.level,
      hueAngle,
      amplitude: amplitude.value,
      backmode: backmode.value,
      brightness: backmodebrightness.value,
    });
    // The next frame continues from this state; without it, every frame would start from the
    // initial one.
    state = frame.state;
    return frame.grid;
  }

  const stream = useKeyColorStream(page, {
    draw,
    // On a keyboard with a screen: how many of its rows or columns the sound fills.
    level: () => Math.ceil(audio.level * Math.max(ledConfig?.rows ?? 0, ledConfig?.cols ?? 0)),
    onRest() {
      audio.rest();
      companion.rest();
    },
  });
  stream.start();

  function startWorker() {
    isRetrying.value = true;
    companion.rest();
    stream.start();
  }

  // A capture that doesn't come about changes nothing. Otherwise the companion mode, which makes
  // no use of the captured sound, gives way to the first listed mode that is drawn here; if the
  // model offers none, the mode stays.
  async function handleStartSystemAudio() {
    if (!(await audio.capture())) return;
    const ownMode = modeList.find(({ draw: isOwn }) => isOwn);
    if (isCompanionMode() && ownMode) mode.value = ownMode.value;
    startWorker();
  }

  const hasScreen = routesName.includes('led') && ledConfig?.isShowVoiceMode === true;
  return {
    hasDownloadPlugin,
    hasControls,
    isRetrying,
    startWorker,
    handleDownload: downloadCompanionInstaller,
    handleStartSystemAudio,
    mode,
    modeList,
    amplitude,
    backmode,
    bgList: musicBackgrounds,
    backmodebrightness,
    minBrightness: MIN_BRIGHTNESS,
    isBackgroundShown: true,
    screen: hasScreen ? useScreenMusicMode(page, stream) : undefined,
  };
}
