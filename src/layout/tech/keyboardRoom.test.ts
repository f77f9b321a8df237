/*
 * Sweeps window widths through fitFrame, pixel by pixel, and records where either flag flips.
 */
import { describe, expect, it } from 'vitest';
import { compactKeys } from '@/config/keyboards/compactKeys';
import { demoKeyboardConfig } from '@/config/keyboards/demo';
import { fitFrame } from './keyboardRoom';

// The compact case is 1136 pixels wide: 328 + 1136 + 232 = 1696, and 60 + 0.6 × 1136 + 232 =
// 973.6, so 974 is the first width without the notice.
describe.each([
  ['a compact keyboard', compactKeys.keyList, { collapse: 1696, notice: 974 }],
  ['a full one', demoKeyboardConfig.keyList, { collapse: 1956, notice: 1130 }],
])('the frame around %s', (_, keyList, { collapse, notice }) => {
  it('gives way to the keys at one width, and to the notice at another', () => {
    const changes = [];
    let last = fitFrame(600, keyList);
    for (let width = 601; width <= 2600; width++) {
      const fit = fitFrame(width, keyList);
      if (fit.isCollapsed !== last.isCollapsed) changes.push({ collapse: width });
      if (fit.isTooSmall !== last.isTooSmall) changes.push({ notice: width });
      last = fit;
    }
    // The exact list also proves that neither flag flips back.
    expect(changes).toEqual([{ notice }, { collapse }]);
    expect(last).toEqual({ isCollapsed: false, isTooSmall: false });
  });
});
