/*
 * Checks for nine legend settings and both tabs with legends that no two keys look the same,
 * two-line legends included.
 */
import { expect, it } from 'vitest';
import { basicChars, extendChars } from '@/protocol/default/characters';
import { useCharacters } from './useCharacters';

it('tells every key of a tab from the others', () => {
  for (const keyboardLang of [
    '',
    'jaTextBr',
    'deText',
    'frText',
    'esText',
    'ptText',
    'trText',
    'huText',
    'GbText',
  ])
    for (const activeTab of ['basic', 'extend'] as const) {
      const { openTab, labelOf, linesOf } = useCharacters({
        activeTab,
        keyboardLang,
        basicList: basicChars,
        extendList: extendChars,
      });
      const legends = openTab.value!.list.map((key) => linesOf(key)?.join() ?? labelOf(key));
      const twins = legends.filter((legend, at) => legends.indexOf(legend) !== at);
      // The setting stands on both sides so that a failure names the one that has the twins.
      expect({ keyboardLang, twins }).toEqual({ keyboardLang, twins: [] });
    }
});
