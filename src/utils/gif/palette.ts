/** How many pixels have each colour (24 bits: red, green, blue), in the order in which the colours were first met. */
export type Histogram = Map<number, number>;

type Entry = [color: number, count: number];

const red = (color: number) => color >> 16;
const green = (color: number) => (color >> 8) & 0xff;
const blue = (color: number) => color & 0xff;

/** Sorts the box by the channel that varies most, green before blue before red, and cuts it in the middle. */
function split(box: Entry[]): [Entry[], Entry[]] {
  const rangeOf = (channel: (color: number) => number) => {
    let [least, most] = [255, 0];
    for (const [color] of box) {
      least = Math.min(least, channel(color));
      most = Math.max(most, channel(color));
    }
    return most - least;
  };
  const widest = [green, blue, red].reduce((best, channel) =>
    rangeOf(channel) > rangeOf(best) ? channel : best,
  );
  const sorted = box.toSorted(([a], [b]) => widest(a) - widest(b));
  const half = Math.floor(sorted.length / 2);
  return [sorted.slice(0, half), sorted.slice(half)];
}

function meanOf(box: Entry[]) {
  const weight = box.reduce((sum, [, count]) => sum + (count || 1), 0);
  const mean = (channel: (color: number) => number) =>
    Math.round(box.reduce((sum, [color, count]) => sum + channel(color) * (count || 1), 0) / weight);
  return (mean(red) << 16) | (mean(green) << 8) | mean(blue);
}

/** Reduces colours to a palette, and says which of its colours stands for each. Few colours stay as they are. */
export function medianCutPalette(histogram: Histogram, maxColors = 256) {
  let boxes: Entry[][] = [...histogram].map((entry) => [entry]);
  if (boxes.length > maxColors) {
    boxes = [boxes.flat()];
    while (boxes.length < maxColors) {
      const largest = boxes.reduce((best, box, at) => (box.length > boxes[best]!.length ? at : best), 0);
      if (boxes[largest]!.length <= 1) break;
      boxes.splice(largest, 1, ...split(boxes[largest]!));
    }
  }
  return {
    palette: boxes.map(meanOf),
    colorMap: new Map(boxes.flatMap((box, index) => box.map(([color]) => [color, index] as const))),
  };
}
