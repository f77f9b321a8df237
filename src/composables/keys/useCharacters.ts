/*
 * Prepares the character picker: the tabs that have anything in them, the legend of each
 * character, and the data of a drag. What a legend looks like depends on the open tab, so
 * `labelOf`, `linesOf` and `hintOf` are meant for characters of that tab. `linesOf` relies on
 * `twins`, which compares the labels of the whole open list.
 */
import { computed } from 'vue';
import type { KeyChar } from '@/records/deviceRecord';
import { t } from '@/i18n';
import { unclearKeys } from './keyLegend';
import { splitLegend } from './useKeyLabel';

export interface CharactersProps {
  basicList?: KeyChar[];
  extendList?: KeyChar[];
  specialList?: KeyChar[];
  funcList?: KeyChar[];
  /** The legend language of the model, such as `frText`. */
  keyboardLang?: string;
  activeTab: CharacterTab;
}

export type CharacterTab = 'basic' | 'extend' | 'special' | 'func';

/** The tabs of the character picker, its legends, and what a dragged character carries. */
export function useCharacters(props: CharactersProps) {
  const tabs = computed(() =>
    (
      [
        { name: 'basic', title: 'string_1', list: props.basicList ?? [], hasLegends: true },
        { name: 'extend', title: 'string_2', list: props.extendList ?? [], hasLegends: true },
        { name: 'special', title: 'string_3', list: props.specialList ?? [], hasLegends: false },
        { name: 'func', title: 'string_4', list: props.funcList ?? [], hasLegends: false },
      ] as const
    ).filter(({ list }) => list.length > 0),
  );
  // Undefined while the active tab has an empty list, since `tabs` leaves that tab out.
  const openTab = computed(() => tabs.value.find(({ name }) => name === props.activeTab));

  function labelOf(character: KeyChar): string {
    if (!openTab.value?.hasLegends) return character.text ? t(character.text) : character.name;
    const legend = props.keyboardLang && character[props.keyboardLang as keyof KeyChar];
    // An empty legend falls back to the name as well, not only a missing one.
    return String(legend || character.name);
  }

  const twins = computed(() => {
    const legends = openTab.value?.list.map(labelOf) ?? [];
    // Keeps each repeat after the first: ['a', 'b', 'a'] gives ['a']. As `linesOf` looks up the
    // label, both keys get two lines.
    return legends.filter((legend, at) => legends.indexOf(legend) !== at);
  });

  /** Two-line legends stand on the keys of some languages only, and where one line doesn't tell two keys apart. */
  function linesOf(character: KeyChar) {
    if (!openTab.value?.hasLegends) return undefined;
    const label = labelOf(character);
    if (twins.value.includes(label)) return [unclearKeys[character.value]?.mark ?? character.name, label];
    return props.keyboardLang?.endsWith('Br') ? splitLegend(label) : undefined;
  }

  /** What a legend doesn't say. */
  function hintOf(character: KeyChar) {
    const { about } = (openTab.value?.hasLegends && unclearKeys[character.value]) || {};
    if (about) return t(about);
    // A label of 25 characters is repeated in full as the hint; one of 24 gets none.
    return labelOf(character).length > 24 ? labelOf(character) : undefined;
  }

  function startDrag(event: DragEvent, character: KeyChar) {
    if (!event.dataTransfer) return;
    event.dataTransfer.effectAllowed = 'copy';
    event.dataTransfer.setData('application/json', JSON.stringify(character));
  }

  return { tabs, openTab, labelOf, linesOf, hintOf, startDrag };
}
