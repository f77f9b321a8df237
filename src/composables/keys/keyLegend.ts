import type { TextKey } from '@/locales/textKey';
import type { UserKey } from '@/records/deviceRecord';

/** Names that are longer than a plain key is wide. */
const shortNames: Record<string, string> = {
  Backspace: 'Back',
  'L-Shift': 'LShft',
  'R-Shift': 'RShft',
  Scroll: 'ScrLk',
};
export const shorten = (name: string) => shortNames[name] ?? name;

/** Pictures of mouse and media actions, by the catalogue key of their name. */
const pictures: Record<string, string> = {
  key_unknown: 'i-carbon:unknown',
  mouse_text1: 'i-carbon:cursor-1',
  mouse_text2: 'i-carbon:cursor-1',
  mouse_text3: 'i-carbon:cursor-1',
  mouse_text4: 'i-carbon:up-to-top',
  mouse_text5: 'i-carbon:down-to-bottom',
  mouse_text6: 'i-carbon:cursor-1',
  mouse_text7: 'i-carbon:cursor-1',
  medium_text1: 'i-carbon:laptop',
  medium_text2: 'i-carbon:calculator',
  medium_text3: 'i-carbon:email',
  medium_text4: 'i-carbon:music',
  medium_text5: 'i-carbon:play',
  medium_text6: 'i-carbon:stop',
  medium_text7: 'i-carbon:skip-back',
  medium_text8: 'i-carbon:skip-forward',
  medium_text9: 'i-carbon:volume-up',
  medium_text10: 'i-carbon:volume-down',
  medium_text11: 'i-carbon:volume-mute',
  medium_text12: 'i-carbon:home',
  medium_text13: 'i-carbon:renew',
  medium_text14: 'i-carbon:arrow-right',
  medium_text15: 'i-carbon:arrow-left',
  medium_text16: 'i-carbon:favorite',
  medium_text17: 'i-carbon:search',
};
const mouseMarks: Record<string, string> = {
  mouse_text1: 'L',
  mouse_text2: 'M',
  mouse_text3: 'R',
  mouse_text6: '+',
  mouse_text7: '\u2212',
};

/** Pictures of the device's functions, by a word of their English name; the first that fits counts. */
const subjects: [RegExp, string][] = [
  [/bluetooth/i, 'i-carbon:bluetooth'],
  [/battery|power|charging/i, 'i-carbon:battery-half'],
  [/restore|reset/i, 'i-carbon:reset'],
  [/wireless|pairing|channel/i, 'i-carbon:wifi'],
  [/lock/i, 'i-carbon:locked'],
  [/speed|rate/i, 'i-carbon:meter'],
  [/colou?r/i, 'i-carbon:color-palette'],
  [/light|led|brightness|lamp/i, 'i-carbon:light'],
  [/screen|matrix|display|gif|interface/i, 'i-carbon:screen'],
  [/volume/i, 'i-carbon:volume-up'],
  [/arrow|direction/i, 'i-carbon:move'],
  [/system|win|mac|android|ios/i, 'i-carbon:laptop'],
];

function markOf(name: string) {
  if (/increase|plus|\+$/i.test(name)) return '+';
  if (/decrease|reduc|-$/i.test(name)) return '\u2212';
  return name.match(/\d+$/)?.[0] ?? name.match(/ (\d) /)?.[1] ?? '';
}

/** What stands for an action whose name has no room on its key: a picture, and what tells it from its kin. */
export function pictureOf({ page, name, text }: UserKey): { icon: string; text: string } {
  const picture = text && pictures[text];
  if (text && picture) return { icon: picture, text: mouseMarks[text] ?? '' };
  const icon =
    page === 'MACRO'
      ? 'i-carbon:flow'
      : (subjects.find(([word]) => word.test(name))?.[1] ?? 'i-carbon:settings-adjust');
  return { icon, text: markOf(name) };
}

/** Lets a long name break after a slash, rather than within a word. */
export const breakable = (name: string) => name.replaceAll('/', '/\u200B');

/** Characters that their legend alone doesn't tell: the key they stand beside, and a word on them. */
export const unclearKeys: Record<number, { mark?: string; about: TextKey }> = {
  100: { mark: '\u21E7', about: 'key_beside_shift' },
  50: { mark: '\u23CE', about: 'key_beside_enter' },
  111: { about: 'key_ignored' },
};
