/*
 * Renders each listed scene that fits the screen into a finished animation. A scene is asked for
 * one frame at a time and gets only a canvas and a moment, the frame's number divided by the count
 * of frames, so it starts at 0 and stays below 1. The results keep the order of the list.
 */
import { waitMs } from '@/utils/timing';
import type { LedAnimation, LedScreen } from '../ledAnimation';
import { aurora } from './aurora';
import { campfire } from './campfire';
import { Canvas, type Scene } from './canvas';
import { christmasTree } from './christmasTree';
import { fireworks } from './fireworks';
import { fishTank } from './fishTank';
import { heartbeat } from './heartbeat';
import { meteorShower } from './meteorShower';
import { neonCity } from './neonCity';
import { oceanWaves } from './oceanWaves';
import { rain } from './rain';
import { rainbow } from './rainbow';
import { runningCat } from './runningCat';
import { startup } from './startup';

const scenes: Scene[] = [
  startup,
  christmasTree,
  aurora,
  rainbow,
  oceanWaves,
  heartbeat,
  runningCat,
  fireworks,
  campfire,
  rain,
  fishTank,
  meteorShower,
  neonCity,
];

/** Draws the animations that come with the program for a screen; the page gets its turn between two of them. */
export async function drawScenes({ cols, rows }: LedScreen) {
  const drawn: LedAnimation[] = [];
  for (const { ledId, text, speed, frames, minCols = 0, draw } of scenes) {
    // The cat and the city ask for 24 columns, so a screen with 21 gets neither.
    if (cols < minCols) continue;
    const data = Array.from({ length: frames }, (_, frame) => {
      // Each frame starts on a fresh canvas, so nothing drawn in one carries over into the next.
      const canvas = new Canvas(cols, rows);
      draw(canvas, frame / frames);
      return canvas.toColors();
    });
    drawn.push({ ledId, name: ledId, text, speed, data: data.flat() });
    await waitMs(0);
  }
  return drawn;
}
