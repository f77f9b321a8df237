import { advance, ofHue, type MusicMode, type MusicScene, type MusicState, painted } from '../musicMode';

/** Below it there is no sound worth a ring; loud music hides more of its noise. */
const thresholdFor = (level: number) => Math.max(0.01, 0.06 - 0.05 * level);

/** Lets the rings grow towards the level; tells how many are out and each one's colour. */
function spread({ amplitude }: MusicScene, before: MusicState, level: number, ringTotal: number) {
  const target =
    level < thresholdFor(level) ? 0 : Math.min(ringTotal, Math.max(1, Math.round(level * ringTotal)));
  const state = {
    ...before,
    wavePhase: advance(before.wavePhase, 0.005, 1),
    huePhase: advance(before.huePhase, 0.005, 1),
    ringCount: before.ringCount + ((target - before.ringCount) * amplitude) / 100,
  };
  const colorOf = (ring: number) =>
    ofHue((((state.wavePhase - ring / ringTotal + 1) % 1) + state.huePhase) * 360);
  return { state, colorOf };
}

/** "Dance to the Beat": coloured rings run out from the centre. */
export const ripple: MusicMode = (scene, before, level) => {
  const [[centre = scene.board.centre] = [], ...rings] = scene.board.rings;
  const { state, colorOf } = spread(scene, before, level, rings.length);
  const shown = rings.slice(0, Math.round(state.ringCount));
  return {
    state,
    cells: [
      ...painted([centre], ofHue(state.huePhase * 360)),
      ...shown.flatMap((ring, index) => painted(ring, colorOf(index))),
    ],
  };
};

/** "Dual Heart Dance": rings run out from two centres. */
export const twinRipple: MusicMode = (scene, before, level) => {
  const { left, right } = scene.board.twinRings;
  const { state, colorOf } = spread(scene, before, level, Math.ceil((left.length + right.length) / 2));
  const shown = Math.ceil(state.ringCount);
  const cells = [left, right].flatMap((rings) =>
    rings.slice(0, shown).flatMap((ring, index) => painted(ring, colorOf(index))),
  );
  return { state, cells };
};
