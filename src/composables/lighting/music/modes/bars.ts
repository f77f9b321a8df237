import type { Rgb } from '@/records/deviceRecord';
import { bandsOf, colorWheel } from '../backgrounds';
import { follow, type MusicMode, type MusicScene, range } from '../musicMode';

/** How high a column stands by itself, from 0 to 1.2: a few waves over each other. */
function swellOf(col: number, cols: number, phase: number) {
  const sum =
    0.2 +
    0.3 * Math.cos((Math.PI * col) / cols) +
    0.2 * Math.sin(1.8 * Math.PI * phase + 0.7 * col) +
    0.15 * Math.sin(0.9 * Math.PI * phase + 1.3 * col) +
    0.1 * Math.sin(2.3 * Math.PI * phase + 0.4 * col) +
    0.3 * Math.sin(2.1 * col + 3.2 * phase);
  return sum < 0.1 ? 0 : Math.min(1.2, sum ** 1.5);
}

const barsIn =
  (patternOf: (scene: MusicScene) => (row: number, col: number) => Rgb): MusicMode =>
  (scene, before, level) => {
    const { board, amplitude } = scene;
    const { rows, cols } = board;
    const state = {
      ...before,
      smoothedLevel: follow(before, level, amplitude / 100),
      wavePhase: before.wavePhase + amplitude / 1000,
    };
    const colorOf = patternOf(scene);
    const strength = Math.min(1, state.smoothedLevel) * (amplitude / 8) * rows;
    const cells = range(0, cols - 1).flatMap((col) => {
      const height = Math.min(rows, Math.floor(strength * swellOf(col, cols, state.wavePhase)));
      return range(rows - height, rows - 1).map((row) => ({ row, col, color: colorOf(row, col) }));
    });
    return { state, cells };
  };

/** "Curvature Frequency Steps": bars in the colours of a turning wheel. */
export const bars = barsIn(({ board, hueAngle }) => colorWheel(board, hueAngle, 255));

/** Bars that grow from green through yellow into red. */
export const bandedBars = barsIn(({ board, brightness }) =>
  bandsOf(board, ['#00ff00', '#ffff00', '#ff0000'], brightness),
);
