import type { GridPosition } from '@/config/deviceConfig';
import type { Rgb } from '@/records/deviceRecord';
import { convertHsvToRgb } from '@/utils/colors';
import type { KeyColorGrid } from '../streams/keyColorGrid';
import type { MusicBoard } from './board';

/** What moves from frame to frame. The modes share it, so that one goes on where the other was. */
export interface MusicState {
  smoothedLevel: number;
  wavePhase: number;
  huePhase: number;
  ringCount: number;
  /** In degrees. */
  spinAngle: number;
  volcanoHeight: number;
  /** Layers that the volcano still has to rise, or to sink below 0. */
  volcanoSteps: number;
  forkPhase: number;
}

export const initialMusicState: Readonly<MusicState> = {
  smoothedLevel: 0,
  wavePhase: 0,
  huePhase: 0,
  ringCount: 0,
  spinAngle: 0,
  volcanoHeight: 0,
  volcanoSteps: 0,
  forkPhase: 0,
};

export interface MusicScene {
  board: MusicBoard;
  /** The background. */
  grid: KeyColorGrid;
  /** How strongly the picture follows the sound, from 1 to 100. */
  amplitude: number;
  /** Of the background, from 1 to 100. */
  brightness: number;
  /** Turns by ten degrees a frame. */
  hueAngle: number;
  /** From 0 to below 1. */
  random: () => number;
}

export interface PaintedCell extends GridPosition {
  color: Rgb;
}

/**
 * Draws one frame for a level from above 0 to 1: the state that the next frame starts from, and the cells to paint
 * over the background, later ones over earlier ones. Cells beside the keyboard are left out by the caller.
 */
export type MusicMode = (
  scene: MusicScene,
  state: MusicState,
  level: number,
) => { state: MusicState; cells: PaintedCell[] };

/** The pure colour of a hue in degrees, which may be beyond the circle. */
export const ofHue = (degrees: number) => convertHsvToRgb(((degrees % 360) + 360) % 360, 1, 1);

export const dimmed = ({ r, g, b }: Rgb, factor: number): Rgb => ({
  r: Math.round(r * factor),
  g: Math.round(g * factor),
  b: Math.round(b * factor),
});

/** Moves a phase on; at its end it starts from 0. */
export const advance = (phase: number, step: number, end: number) => (phase + step >= end ? 0 : phase + step);

/** The smoothed level, drawn towards the new one by a part of the way. */
export const follow = ({ smoothedLevel }: MusicState, level: number, part: number) =>
  smoothedLevel + (level - smoothedLevel) * part;

export const painted = (places: GridPosition[], color: Rgb): PaintedCell[] =>
  places.map(({ row, col }) => ({ row, col, color }));

export const range = (from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, index) => from + index);

/** The one or two rows in the middle. */
export const middleRowsOf = ({ rows }: MusicBoard) =>
  rows % 2 ? [Math.floor(rows / 2)] : [rows / 2 - 1, rows / 2];
