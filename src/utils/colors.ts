import type { Rgb } from '@/records/deviceRecord';

/** Reads `#rgb` and `#rrggbb`; other texts are black. */
export function hexToRgb(hex: string): Rgb {
  const digits = hex.length === 4 ? hex.slice(1).replace(/./g, '$&$&') : hex.slice(1);
  const value = digits.length === 6 ? Number.parseInt(digits, 16) || 0 : 0;
  return { r: value >> 16, g: (value >> 8) & 0xff, b: value & 0xff };
}

/** Takes whole channels from 0 to 255. */
export const rgbToHex = ({ r, g, b }: Rgb) =>
  `#${((1 << 24) | (r << 16) | (g << 8) | b).toString(16).slice(1)}`;

/** Hue in degrees, saturation and value from 0 to 1. */
export function convertHsvToRgb(hue: number, saturation: number, value: number): Rgb {
  const chroma = value * saturation;
  const x = chroma * (1 - Math.abs(((hue / 60) % 2) - 1));
  const sectors = [
    [chroma, x, 0],
    [x, chroma, 0],
    [0, chroma, x],
    [0, x, chroma],
    [x, 0, chroma],
    [chroma, 0, x],
  ] as const;
  const [r, g, b] = (sectors[Math.floor(hue / 60)] ?? sectors[5]).map((part) =>
    Math.round((part + value - chroma) * 255),
  ) as [number, number, number];
  return { r, g, b };
}

/** Hue in degrees, saturation and value from 0 to 1; greys have hue 0. */
export function convertRgbToHsv({ r, g, b }: Rgb) {
  const value = Math.max(r, g, b);
  const chroma = value - Math.min(r, g, b);
  let sector = 0;
  if (chroma > 0) {
    if (value === r) sector = ((g - b) / chroma + 6) % 6;
    else if (value === g) sector = (b - r) / chroma + 2;
    else sector = (r - g) / chroma + 4;
  }
  return { hue: sector * 60, saturation: value && chroma / value, value: value / 255 };
}

/** Moves colour i to the place that entry i of the table names; places without a colour are black. */
export function reorderByLedIndex(colors: string[], positions: number[]) {
  const reordered = positions.map(() => '#000000');
  positions.forEach((position, i) => {
    if (i < colors.length && position in reordered) reordered[position] = colors[i]!;
  });
  return reordered;
}
