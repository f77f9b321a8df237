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

/** Draws the animations that come with the program for a screen. */
export const drawScenes = ({ cols, rows }: LedScreen): LedAnimation[] =>
  scenes
    .filter(({ minCols = 0 }) => cols >= minCols)
    .map(({ ledId, text, speed, frames, draw }) => ({
      ledId,
      name: ledId,
      text,
      speed,
      data: Array.from({ length: frames }, (_, frame) => {
        const canvas = new Canvas(cols, rows);
        draw(canvas, frame / frames);
        return canvas.toColors();
      }).flat(),
    }));
