import type { BrowserContext } from '@playwright/test';
import { findBrowser } from '../../host/findBrowser.ts';

const SOUND = 'Test sound';

/** The browser plays what it is given, and shares that tab as if the user had chosen it. */
export const playingBrowser = {
  executablePath: findBrowser(),
  args: [`--auto-select-tab-capture-source-by-title=${SOUND}`, '--autoplay-policy=no-user-gesture-required'],
  ignoreDefaultArgs: ['--mute-audio'],
};

/** A tab that plays a tone; `play` sets how loud. */
export async function openPlayer(context: BrowserContext, baseURL: string) {
  const player = await context.newPage();
  await player.goto(baseURL);
  await player.setContent(`<title>${SOUND}</title>`);
  await player.evaluate(() => {
    const audio = new AudioContext();
    const volume = new GainNode(audio, { gain: 0.5 });
    const tone = new OscillatorNode(audio, { frequency: 220 });
    tone.connect(volume).connect(audio.destination);
    tone.start();
    Object.assign(window, { volume });
  });
  const play = (gain: number) =>
    player.evaluate((value) => {
      const { volume } = window as never as { volume: GainNode };
      volume.gain.value = value;
    }, gain);
  return { play, close: () => player.close() };
}
