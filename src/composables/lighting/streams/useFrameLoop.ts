import { tryOnScopeDispose } from '@vueuse/core';
import { watch } from 'vue';
import { devices } from '@/store/deviceTable';
import { workerClearTimeout, workerSetTimeout } from '@/utils/workerTimers';
import type { LightingPage } from '../useLighting';

export type StreamPage = Pick<LightingPage, 'deviceId' | 'keyboardConfig' | 'keyColors' | 'isSwitching'>;

interface FrameLoopOptions {
  draw: () => void;
  /** Milliseconds between two frames. */
  period?: number;
  /** The loop came to rest: what waits is to be given up. */
  onRest?: () => void;
}

/**
 * Draws frame after frame for the lighting page's keyboard, also while the window is hidden. It rests while a profile is
 * being switched, and ends with its view or when the keyboard goes.
 */
export function useFrameLoop(
  { deviceId, keyColors, isSwitching }: StreamPage,
  { draw, period = 50, onRest }: FrameLoopOptions,
) {
  let timer: number | undefined;
  let due = 0;
  /** A profile switch is no reason to stay dark afterwards. */
  let isWanted = false;
  let isClosed = false;

  /** Counts from when the last frame was due: what drawing took must not add up. Missed frames stay missed. */
  function schedule() {
    const now = performance.now();
    due = Math.max(due + period, now);
    timer = workerSetTimeout(frame, due - now);
  }

  function frame() {
    schedule();
    if (devices.get(deviceId)?.isConnected) draw();
    else stop();
  }

  function rest() {
    if (timer === undefined) return;
    workerClearTimeout(timer);
    timer = undefined;
    onRest?.();
  }

  /** Does nothing while the loop runs. */
  function start() {
    isWanted = true;
    if (timer !== undefined || isSwitching.value || isClosed) return;
    due = performance.now();
    schedule();
  }

  /** Comes to rest, and leaves on the screen what it shows. */
  function pause() {
    isWanted = false;
    rest();
  }

  /** Comes to rest, and gives the keys on the screen their usual look back. */
  function stop() {
    pause();
    keyColors.value = undefined;
  }

  watch(isSwitching, (switching) => (switching ? rest() : isWanted && start()), { flush: 'sync' });
  tryOnScopeDispose(() => {
    isClosed = true;
    rest();
  });

  return { start, pause, stop, isRunning: () => timer !== undefined };
}
