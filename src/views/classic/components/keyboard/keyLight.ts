import { hexToRgb } from '@/utils/colors';

/** Whether a key's background is a light that is on, and whether that wants a dark legend. Other colours are neither. */
export function lightOf(color: string | undefined) {
  const channels = color?.startsWith('#')
    ? Object.values(hexToRgb(color))
    : color
        ?.match(/^rgb\((\d+), (\d+), (\d+)\)$/)
        ?.slice(1)
        .map(Number);
  if (!channels) return {};
  const [red, green, blue] = channels as [number, number, number];
  return {
    isLit: red + green + blue > 0,
    isBright: 0.299 * red + 0.587 * green + 0.114 * blue > 150,
  };
}
