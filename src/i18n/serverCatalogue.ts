import * as v from 'valibot';

const catalogue = v.pipe(
  v.record(v.string(), v.unknown()),
  v.transform((entries) =>
    Object.fromEntries(
      Object.entries(entries).filter((entry): entry is [string, string] => v.is(v.string(), entry[1])),
    ),
  ),
);

/** Reads the server's copy of a catalogue; whatever in it is no text is left out. */
export const readServerCatalogue = (answer: unknown) => v.parse(catalogue, answer);
