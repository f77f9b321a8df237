import { expect, test } from 'vitest';
import texts from '@/locales/en.json';
import { mouseCursorChars, mouseFireChar } from '../mouse/characters';
import * as characters from './characters';

const { allKeyChars, basicChars, extendChars, specialChars, funcChars, funcV2Chars, jaExtendChars } =
  characters;

test('every character with a text has it in the catalogue', () => {
  const keys = [...specialChars, ...funcChars, ...funcV2Chars, ...mouseCursorChars, mouseFireChar].flatMap(
    ({ text }) => text ?? [],
  );
  expect(keys.filter((key) => !(key in texts))).toEqual([]);
});

test('a number names one character', () => {
  for (const rows of [
    allKeyChars,
    [...basicChars, ...extendChars, ...jaExtendChars],
    funcChars,
    funcV2Chars,
  ]) {
    expect(new Set(rows.map(({ value }) => value)).size).toBe(rows.length);
  }
  expect(funcChars.map(({ value }) => value)).toEqual(funcChars.map((_, index) => index + 1));
  expect(allKeyChars.map(({ value }) => value)).toEqual(allKeyChars.map((_, index) => index));
});
