import { tryOnScopeDispose } from '@vueuse/core';
import { watch } from 'vue';
import type { KeyColorFrame } from '@/config/protocols/default/liveColors';
import { sendReport } from '@/config/protocols/sendReport';
import { devices } from '@/store/deviceTable';
import { workerClearInterval, workerSetInterval } from '@/utils/workerTimers';
import type { LightingPage } from '../useLighting';
import { buildKeyColorFrame, toKeyColors, type KeyColorGrid } from './keyColorGrid';

/** Twenty frames a second. */
const PERIOD = 50;

export interface KeyColorStreamOptions {
  /** Draws the next frame; without one, everything stays as it is. */
  draw: () => KeyColorGrid | undefined;
  /** Travels with every frame; what the keyboard does with it is its own business. */
  level?: () => number;
}

interface Frame {
  colors: KeyColorFrame;
  level: number;
}

export type StreamPage = Pick<LightingPage, 'deviceId' | 'keyboardConfig' | 'keyColors' | 'isSwitching'>;

/**
 * Shows on the page's keyboard, on its keys and on the screen, what is drawn for them, live. A slow keyboard gets the
 * newest frame, never a backlog. The stream rests while a profile is being switched, and ends with its view or when
 * the keyboard goes.
 */
export function useKeyColorStream(page: StreamPage, { draw, level = () => 0 }: KeyColorStreamOptions) {
  const { deviceId, keyboardConfig, keyColors, isSwitching } = page;
  let timer: number | undefined;
  /** A profile switch is no reason to stay dark afterwards. */
  let isWanted = false;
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

  function drawFrame() {
    if (!devices.get(deviceId)?.isConnected) return stop();
    const grid = draw();
    // Drawing may find out that there is nothing left to draw.
    if (!grid || timer === undefined) return;
    if (!document.hidden) keyColors.value = toKeyColors(keyboardConfig, grid);
    void send({ colors: buildKeyColorFrame(keyboardConfig, grid), level: level() });
  }

  function halt() {
    if (timer !== undefined) workerClearInterval(timer);
    timer = waiting = undefined;
  }

  /** Does nothing while the stream runs. */
  function start() {
    isWanted = true;
    if (timer === undefined && !isSwitching.value) timer = workerSetInterval(drawFrame, PERIOD);
  }

  function stop() {
    isWanted = false;
    halt();
    keyColors.value = undefined;
  }

  watch(isSwitching, (switching) => (switching ? halt() : isWanted && start()), { flush: 'sync' });
  tryOnScopeDispose(halt);

  return { start, stop };
}
