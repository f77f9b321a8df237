/*
 * Checks that text contrasts enough with its ground in both themes, by the WCAG formula: each
 * colour becomes a luminance, and two luminances a ratio from 1 to 21.
 */
import { expect, test } from 'vitest';
import { hexToRgb } from '@/utils/colors';
import { surfaces } from './theme';

function luminance(color: string) {
  const { r, g, b } = hexToRgb(color);
  const [red, green, blue] = [r, g, b].map((channel) => {
    const part = channel / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(one: string, other: string) {
  // Sorted, so the ratio is the same whichever colour comes first.
  const [dark, bright] = [luminance(one), luminance(other)].toSorted((a, b) => a - b) as [number, number];
  return (bright + 0.05) / (dark + 0.05);
}

test.each(['light', 'dark'] as const)('every text of the %s theme can be read', (theme) => {
  const colors = surfaces[theme];
  // List only plain hex colours: hexToRgb reads an rgba() or gradient text as black.
  for (const text of ['text', 'text-soft', 'text-faint', 'accent-text'] as const)
    for (const ground of ['page', 'panel', 'raised'] as const)
      expect(contrast(colors[text], colors[ground]), `${text} on ${ground}`).toBeGreaterThan(4.5);
  // White on #cc4b00 gives 1.05 / 0.229, about 4.59, just above the limit.
  for (const ground of ['accent', 'accent-hover'] as const)
    expect(contrast('#ffffff', colors[ground]), `white on ${ground}`).toBeGreaterThan(4.5);
});
