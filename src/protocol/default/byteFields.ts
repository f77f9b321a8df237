/** Reads and writes fields that take one byte each, given the place of each. */
export function byteFields<Field extends string>(places: Record<Field, number>) {
  const entries = Object.entries(places) as [Field, number][];
  return {
    read: (bytes: Uint8Array, start = 0) =>
      Object.fromEntries(entries.map(([field, place]) => [field, bytes[start + place] ?? 0])) as Record<
        Field,
        number
      >,
    /** Values are cut to their low eight bits; a missing field is written as 0. */
    write(record: Partial<Record<Field, number>>, bytes: Uint8Array, start = 0) {
      for (const [field, place] of entries) bytes[start + place] = record[field] ?? 0;
    },
  };
}
