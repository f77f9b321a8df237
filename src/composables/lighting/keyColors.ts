import type { KeyColor, KeyRows } from '@/records/deviceRecord';

export const BLACK: Readonly<KeyColor> = { red: 0, green: 0, blue: 0 };

/** CSS colours of keys by slot. */
export type KeyColors = ReadonlyMap<number, string>;

export const toCssColor = ({ red, green, blue }: KeyColor) => `rgb(${red}, ${green}, ${blue})`;

export const colorsBySlot = (colors: KeyColor[]): KeyColors =>
  new Map(colors.map((color) => [color.ledId ?? -1, toCssColor(color)]));

/** The keys with nothing on them, dark, for live colours to shine on; those without a light have no colour. */
export const darkRows = (rows: KeyRows, unlitKeys: ReadonlySet<number>): KeyRows =>
  rows.map((row) =>
    row.map(({ userKey: _action, text: _text, bgColor: _color, ...key }) => ({
      ...key,
      name: '',
      ...(unlitKeys.has(key.value) ? { disabledLight: true } : { bgColor: '#000' }),
    })),
  );
