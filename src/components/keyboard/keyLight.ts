import { hexToRgb } from '@/utils/colors';

/**
 * How a key's background looks as a light: whether it is on, whether it wants a dark legend, and what it adds to
 * whatever it falls on. A dim light is a faint one, not a dark one. Colours other than lights are only themselves.
 */
export function lightOf(color: string | undefined): {
  isLit?: boolean;
  isBright?: boolean;
  glow?: string;
  strength?: number;
  pure?: number[];
} {
  const channels = color?.startsWith('#')
    ? Object.values(hexToRgb(color))
    : color
        ?.match(/^rgb\((\d+), (\d+), (\d+)\)$/)
        ?.slice(1)
        .map(Number);
  if (!channels) return { glow: color };
  const [red, green, blue] = channels as [number, number, number];
  const peak = Math.max(red, green, blue);
  const pure = channels.map((channel) => Math.round((channel * 255) / (peak || 1)));
  return {
    isLit: peak > 0,
    isBright: 0.299 * red + 0.587 * green + 0.114 * blue > 150,
    pure,
    strength: peak / 255,
    glow: `rgb(${pure.join(' ')} / ${(peak / 255).toFixed(3)})`,
  };
}
