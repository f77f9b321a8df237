import type { CSSProperties } from 'vue';
import type { KeyRows, LayoutKey } from '@/config/deviceConfig';

/** A plain key's side and the gap between keys, in layout units. */
const KEY = 14;
const GAP = 1;

const numberOf = (tokens: string[], prefix: string) => {
  const token = tokens.find((name) => name.startsWith(prefix) && /^\d+$/.test(name.slice(prefix.length)));
  return token ? Number(token.slice(prefix.length)) : undefined;
};

const units = (count: number) => `calc(${count} * var(--u))`;

/** The key's place and size from its layout tokens, in units of `--u`. */
export function keyStyle({ className }: Pick<LayoutKey, 'className'>): CSSProperties {
  const tokens = className.split(/\s+/);
  const before = numberOf(tokens, 'ml-');
  const after = numberOf(tokens, 'mr-');
  const up = numberOf(tokens, 'mt--');
  return {
    width: units(numberOf(tokens, 'w-') ?? KEY),
    height: units(numberOf(tokens, 'h-') ?? KEY),
    flexGrow: tokens.includes('flex-1') ? 1 : undefined,
    marginLeft: tokens.includes('ml-auto') ? 'auto' : before && units(before),
    marginRight: tokens.includes('mr-auto') ? 'auto' : after && units(after),
    marginTop: up && units(-up),
  };
}

/** Whether a row holds keys drawn one row higher, beside a key of two rows. */
export const isRaisedRow = (row: LayoutKey[]) => row.some(({ className }) => className.includes('mt--'));

/** Units that the widest row needs. */
export function layoutWidth(rows: KeyRows): number {
  const widths = rows.map((row) =>
    row.reduce((sum, { className }) => {
      const tokens = className.split(/\s+/);
      const margins = (numberOf(tokens, 'ml-') ?? 0) + (numberOf(tokens, 'mr-') ?? 0);
      return sum + (numberOf(tokens, 'w-') ?? KEY) + margins + GAP;
    }, -GAP),
  );
  return Math.max(KEY, ...widths);
}
