/** Hundredths of a millimetre from the top to the bottom. */
export const FULL_TRAVEL = 340;
const RELEASED = 4000;
const PER_STEP = 8;

/** Magnetic switches: how deep each key is pressed, and which were pressed fully during a calibration. */
export class MagneticSwitches {
  sampling: 'off' | 'calibration' | 'simulation' = 'off';
  readonly calibrated = new Set<number>();
  readonly #depths = new Map<number, number>();
  /** Of a keyboard that measures in thousandths. */
  readonly #isFine: () => boolean;

  constructor(isFine: () => boolean) {
    this.#isFine = isFine;
  }

  depth(slot: number) {
    return this.#depths.get(slot) ?? 0;
  }

  /** The depth in the keyboard's own unit. */
  stroke(slot: number) {
    return this.depth(slot) * (this.#isFine() ? 10 : 1);
  }

  /** Field strength at the sensor: it falls as the magnet comes closer. */
  sensor(slot: number) {
    return RELEASED - this.depth(slot) * PER_STEP;
  }

  /** Moves a key, in hundredths of a millimetre; the report that a keyboard sends of it, when it does. */
  move(slot: number, depth: number): Uint8Array | undefined {
    if (depth > 0) this.#depths.set(slot, depth);
    else this.#depths.delete(slot);
    if (this.sampling === 'off') return undefined;
    if (this.sampling === 'calibration' && depth >= FULL_TRAVEL) this.calibrated.add(slot);
    const words = [RELEASED, 1000, 1000 + depth * PER_STEP, this.stroke(slot), FULL_TRAVEL / 10];
    return Uint8Array.of(
      0x55,
      0xfb,
      slot,
      Number(this.calibrated.has(slot)),
      ...words.flatMap((word) => [word & 0xff, word >> 8]),
    );
  }
}
