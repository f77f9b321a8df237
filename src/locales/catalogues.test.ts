/*
 * Checks each catalogue file against the English one of its own folder. The imports are eager
 * because describe.each needs the contents while the tests are still being collected. File paths
 * are the keys that tie the checks together.
 */
import { describe, expect, it } from 'vitest';
import commonEnglish from './en.json';
import furtherEnglish from './further/en.json';

type Catalogue = Record<string, string>;
const catalogues = {
  ...import.meta.glob<Catalogue>('./*.json', { eager: true, import: 'default' }),
  ...import.meta.glob<Catalogue>('./further/*.json', { eager: true, import: 'default' }),
};
const englishOf = (file: string): Catalogue => (file.includes('/further/') ? furtherEnglish : commonEnglish);

/** Texts that say it without the value. */
const withoutValue = ['./de.json led_text59'];

/**
 * Sorting lets a translation move its placeholders, while repeats still count: "{0} of {1}" equals
 * "{1}: {0}", but not "{0}".
 */
const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).toSorted();

it('has a further catalogue for every language of the common ones', () => {
  // A path that the pattern doesn't fit gives an empty list, which flatMap drops, so each pattern
  // picks out its own folder.
  const languagesOf = (folder: RegExp) =>
    Object.keys(catalogues)
      .flatMap((file) => folder.exec(file)?.[1] ?? [])
      .toSorted();
  expect(languagesOf(/^\.\/further\/([\w-]+)\.json$/)).toEqual(languagesOf(/^\.\/([\w-]+)\.json$/));
});

describe.each(Object.entries(catalogues))('catalogue %s', (file, catalogue) => {
  const english = englishOf(file);

  it('holds the keys of the English catalogue in their order', () => {
    expect(Object.keys(catalogue)).toEqual(Object.keys(english));
  });

  it('leaves no text empty and keeps the placeholders of the English one', () => {
    const faults = Object.entries(english).filter(([key, text]) => {
      const translated = catalogue[key] ?? '';
      // An exempt text must still exist; only the comparison of placeholders is skipped.
      if (withoutValue.includes(`${file} ${key}`)) return !translated;
      return !translated.trim() || String(placeholders(translated)) !== String(placeholders(text));
    });
    expect(faults.map(([key]) => key)).toEqual([]);
  });

  it('has braces around placeholders only', () => {
    // Proper placeholders are removed first, so a brace that remains, as in "{ 0 }", is a fault.
    const faults = Object.entries(catalogue).filter(([, text]) => /[{}]/.test(text.replace(/\{\w+\}/g, '')));
    expect(faults).toEqual([]);
  });
});
