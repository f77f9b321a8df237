import type { KeyColorFrame } from '@/protocol/default/liveColors';
import { sendReport } from '@/protocol/sendReport';
import { buildKeyColorFrame, toKeyColors, type KeyColorGrid } from './keyColorGrid';
import { useFrameLoop, type StreamPage } from './useFrameLoop';

interface KeyColorStreamOptions {
  /** Draws the next frame; without one, everything stays as it is. */
  draw: () => KeyColorGrid | undefined;
  /** Travels with every frame; what the keyboard does with it is its own business. */
  level?: () => number;
  /** The stream came to rest: what waits is to be given up. */
  onRest?: () => void;
}

interface Frame {
  colors: KeyColorFrame;
  level: number;
}

/**
 * Shows on the page's keyboard, on its keys and on the screen, what is drawn for them, twenty times a second. A slow
 * keyboard gets the newest frame, never a backlog.
 */
export function useKeyColorStream(
  page: StreamPage,
  { draw, level = () => 0, onRest }: KeyColorStreamOptions,
) {
  const { deviceId, keyboardConfig, keyColors } = page;
  let isSending = false;
  let waiting: Frame | undefined;

  /** One frame is on its way, the newest one waits. */
  async function send(frame: Frame) {
    waiting = frame;
    if (isSending) return;
    isSending = true;
    while (waiting) {
      const next: Frame = waiting;
      waiting = undefined;
      await sendReport('setMusicData', deviceId, next.colors, next.level);
    }
    isSending = false;
  }

  const loop = useFrameLoop(page, {
    draw() {
      const grid = draw();
      // Drawing may find out that there is nothing left to draw.
      if (!grid || !loop.isRunning()) return;
      void send({ colors: buildKeyColorFrame(keyboardConfig, grid), level: level() });
      keyColors.value = toKeyColors(keyboardConfig, grid);
    },
    onRest() {
      waiting = undefined;
      onRest?.();
    },
  });
  return loop;
}
