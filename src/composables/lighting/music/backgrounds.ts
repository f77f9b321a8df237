/*
 * Supplies the colours that lie behind the music as functions from a key's row and column to a
 * colour. Each entry of the list builds such a pattern once per picture from the board's size, the
 * current hue angle and the brightness, and the pattern is then asked for each key. The swatches
 * are separate CSS and do not depend on brightness.
 */
import type { Rgb } from '@/records/deviceRecord';
import type { TextKey } from '@/locales/textKey';
import { convertHsvToRgb, hexToRgb } from '@/utils/colors';
import type { Size } from './board';

type Pattern = (row: number, col: number) => Rgb;

/** `brightness` from 1 to 100 as the strength of a light, from 0 to 255. */
const strengthOf = (brightness: number) => Math.round((brightness * 255) / 100);

function shade(color: string, brightness: number): Rgb {
  const { r, g, b } = hexToRgb(color);
  // Dividing by 256 keeps even full light just below 255: #ff4000 at brightness 100 becomes 254,
  // 64, 0.
  const part = (channel: number) => Math.round((strengthOf(brightness) * channel) / 256);
  return { r: part(r), g: part(g), b: part(b) };
}

/** Stripes from top to bottom; the upper ones take the rows that are left over. */
export function bandsOf({ rows }: Pick<Size, 'rows'>, colors: string[], brightness: number): Pattern {
  const shades = colors.map((color) => shade(color, brightness));
  const rowColors = shades.flatMap((color, band) => {
    // Five rows and three colours give heights of 2, 2 and 1, which add up to the number of rows
    // again.
    const height = Math.floor(rows / colors.length) + (band < rows % colors.length ? 1 : 0);
    return Array.from({ length: height }, () => color);
  });
  // Valid only for rows of the board; beyond them there is no colour.
  return (row) => rowColors[row]!;
}

/** All hues around the centre; `strength` from 0 to 255. */
export const colorWheel =
  ({ centre }: Pick<Size, 'centre'>, hueAngle: number, strength: number): Pattern =>
  (row, col) => {
    // The angle runs from -180 to 180, so adding 180 keeps the hue from going below 0 for a
    // hueAngle of 0 or more. At hueAngle 0, a key left of the centre gets hue 0 (red) and one to
    // the right gets 180.
    const angle = (Math.atan2(row - centre.row, col - centre.col) * 180) / Math.PI;
    return convertHsvToRgb((hueAngle + 180 + angle) % 360, 1, strength / 255);
  };

const plain = (color: string) => (_size: Size, _hueAngle: number, brightness: number) => {
  // Computed once, and the same colour object is returned for every key.
  const shaded = shade(color, brightness);
  return () => shaded;
};
const bands =
  (...colors: string[]) =>
  (size: Size, _hueAngle: number, brightness: number) =>
    bandsOf(size, colors, brightness);

export interface MusicBackground {
  value: number;
  /** Key of its name. */
  label: TextKey;
  /** How a list shows it, as a CSS background. */
  swatch?: string;
  /**
   * Left out for the entry that paints nothing; the grid then stays as it was created.
   */
  pattern?: (size: Size, hueAngle: number, brightness: number) => Pattern;
}

/**
 * Each colour gets a start and an end, which makes hard edges instead of a blend: of four colours,
 * the second spans 25% to 50%.
 */
const stripes = (...colors: string[]) =>
  `linear-gradient(${colors.map((color, i) => `${color} ${(i * 100) / colors.length}% ${((i + 1) * 100) / colors.length}%`).join(', ')})`;
const rainbow = ['#ff00ff', '#0000ff', '#00ffff', '#00ff00', '#ffff00', '#ff0000'];
const trafficLight = ['#00ff00', '#ffff00', '#ff0000'];
const solid = (value: number, label: TextKey, color: string): MusicBackground => ({
  value,
  label,
  swatch: color,
  pattern: plain(color),
});

/** What lies behind the music, in the order in which it is offered. */
export const musicBackgrounds: MusicBackground[] = [
  { value: 0, label: 'music_bg_text1' },
  solid(6, 'music_bg_text2', '#ffffff'),
  solid(7, 'music_bg_text3', '#ff0000'),
  solid(8, 'music_bg_text4', '#ff4000'),
  solid(9, 'music_bg_text5', '#ffff00'),
  solid(10, 'music_bg_text6', '#0000ff'),
  solid(11, 'music_bg_text7', '#00ff00'),
  { value: 1, label: 'music_bg_text8', swatch: stripes(...trafficLight), pattern: bands(...trafficLight) },
  { value: 2, label: 'music_bg_text9', swatch: stripes(...rainbow), pattern: bands(...rainbow) },
  {
    value: 4,
    label: 'music_bg_text10',
    swatch: 'conic-gradient(from 270deg, red, yellow, lime, aqua, blue, magenta, red)',
    // The wheel expects a strength up to 255, not a percentage.
    pattern: (size, hueAngle, brightness) => colorWheel(size, hueAngle, strengthOf(brightness)),
  },
  {
    value: 5,
    label: 'music_bg_text11',
    swatch: 'linear-gradient(90deg, red, yellow, lime, aqua, blue, magenta, red)',
    pattern: (_size, hueAngle, brightness) => {
      // Rounding can reach 360, which the remainder brings back to 0.
      const color = convertHsvToRgb(Math.round(hueAngle) % 360, 1, strengthOf(brightness) / 255);
      return () => color;
    },
  },
];
