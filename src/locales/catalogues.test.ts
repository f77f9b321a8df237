import { describe, expect, it } from 'vitest';
import { createI18n } from 'vue-i18n';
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

const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).toSorted();

/** Fills every placeholder of a text with a value that tells its name, without the message compiler. */
const valueOf = (name: string) => `<${name}>`;
const fillByHand = (text: string) => text.replace(/\{(\w+)\}/g, (_, name: string) => valueOf(name));

it('has a further catalogue for every language of the common ones', () => {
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
      if (withoutValue.includes(`${file} ${key}`)) return !translated;
      return !translated.trim() || String(placeholders(translated)) !== String(placeholders(text));
    });
    expect(faults.map(([key]) => key)).toEqual([]);
  });

  it('reads the same after the message compiler', () => {
    const { t } = createI18n({ legacy: false, warnHtmlMessage: false, locale: 'xx', messages: { xx: catalogue } }).global;
    const faults = Object.entries(catalogue).filter(([key, text]) => {
      const names = placeholders(text).map((placeholder) => placeholder.slice(1, -1));
      const values = names.some((name) => /^\d+$/.test(name))
        ? ['0', '1', '2', '3'].map(valueOf)
        : Object.fromEntries(names.map((name) => [name, valueOf(name)]));
      return t(key, values as Record<string, unknown>) !== fillByHand(text);
    });
    expect(faults.map(([key]) => key)).toEqual([]);
  });
});
