/** A plain key's side and the gap between keys, in layout units. */
const KEY = 14;
const GAP = 1;
/** Between the keys and the edge of their case. */
export const CASE_EDGE = 4;

export interface KeyBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface KeyLayout {
  width: number;
  height: number;
  boxes: KeyBox[][];
}

/** How much room a layout takes with its case: everything that shows keys is sized by it, nothing is measured. */
export const caseSize = ({ width, height }: KeyLayout) => ({
  width: width + 2 * CASE_EDGE,
  height: height + 2 * CASE_EDGE,
});

const units = (count: number) => `calc(${count} * var(--u))`;

/** Places an element on its box; `--u` is the page's length of one layout unit. */
export const boxStyle = ({ x, y, width, height }: KeyBox) => ({
  left: units(x),
  top: units(y),
  width: units(width),
  height: units(height),
});

const readTokens = (className: string) => {
  const tokens = className.split(/\s+/);
  const numberOf = (prefix: string) => {
    const token = tokens.find((name) => name.startsWith(prefix) && /^\d+$/.test(name.slice(prefix.length)));
    return token ? Number(token.slice(prefix.length)) : undefined;
  };
  return {
    width: numberOf('w-') ?? KEY,
    height: numberOf('h-') ?? KEY,
    before: numberOf('ml-') ?? 0,
    after: numberOf('mr-') ?? 0,
    autoBefore: tokens.includes('ml-auto'),
    autoAfter: tokens.includes('mr-auto'),
    grows: tokens.includes('flex-1'),
  };
};

/**
 * Places a layout's keys from their tokens, in layout units. The free width of a row goes to its growing keys,
 * else to its automatic margins, else between its keys. Rows lie one key apart: a raised row (`mt--`) is one that
 * stands beside the lower half of a tall key, which is where it lies here anyway.
 */
export function placeKeys(rows: { className: string }[][]): KeyLayout {
  const parsed = rows.map((row) => row.map(({ className }) => readTokens(className)));
  const least = parsed.map((row) =>
    row.reduce((sum, key) => sum + key.before + key.width + key.after, GAP * (row.length - 1)),
  );
  const width = Math.max(KEY, ...least);
  const boxes = parsed.map((row, at) => {
    const free = width - least[at]!;
    const growing = row.filter(({ grows }) => grows).length;
    const margins = row.reduce((sum, key) => sum + Number(key.autoBefore) + Number(key.autoAfter), 0);
    const perKey = growing && free / growing;
    const perMargin = !growing && margins ? free / margins : 0;
    const perGap = !growing && !margins && row.length > 1 ? free / (row.length - 1) : 0;
    let x = 0;
    return row.map((key): KeyBox => {
      x += key.before + (key.autoBefore ? perMargin : 0);
      const box = { x, y: at * (KEY + GAP), width: key.width + (key.grows ? perKey : 0), height: key.height };
      x += box.width + key.after + (key.autoAfter ? perMargin : 0) + GAP + perGap;
      return box;
    });
  });
  const height = Math.max(0, ...boxes.flat().map((box) => box.y + box.height));
  return { width, height, boxes };
}
