/*
 * Derives the 108-key layout from the 84-key one instead of listing it twice. Each compact row is
 * spread and its extra keys follow on the right, 24 in all, so a change in `layout84` shows here
 * too.
 */
import type { KeyRows, LayoutKey } from '@/records/deviceRecord';
import { key, layout84 } from './layout84';

/**
 * Copies the keys, since the compact keyboards use the same objects. The trim matters for a key
 * without classes: an empty string and `mt--15` give `mt--15`, with no leading space.
 */
const withTokens = (keys: LayoutKey[] = [], className: string) =>
  keys.map((one) => ({ ...one, className: `${one.className} ${className}`.trim() }));

/**
 * Relies on the order of the six rows in `layout84`.
 */
const [functions = [], digits = [], upper = [], home, lower = [], bottom] = layout84;
/**
 * These replace a key's classes instead of adding to them. F12's empty string counts, because `??`
 * falls back only on undefined or null.
 */
const functionTokens: Record<string, string> = { F1: 'ml-auto', F12: '' };

/** Full layout: the compact one with print keys, media keys and the number block. */
export const layout108: KeyRows = [
  [
    ...functions.map((one) => ({ ...one, className: functionTokens[one.name] ?? one.className })),
    key('Print', 99, 70, 'PrintScreen', 'ml-5'),
    key('Scroll', 100, 71, 'ScrollLock'),
    key('Pause', 102, 72, 'Pause'),
    key('CALCU', 96, 0, '', 'ml-5'),
    key('MUTE', 15),
    key('VOLDEC', 14),
    key('VOLINC', 13),
  ],
  [
    ...digits,
    key('Num Lock', 29, 83, 'NumLock', 'ml-5'),
    key('Num /', 30, 84, 'NumpadDivide'),
    key('Num *', 31, 85, 'NumpadMultiply'),
    key('Num -', 109, 86, 'Numpadsubtract'),
  ],
  [
    ...upper,
    key('Num 7', 45, 95, 'Numpad7', 'ml-5'),
    key('Num 8', 46, 96, 'Numpad8'),
    key('Num 9', 47, 97, 'Numpad9'),
    key('Num +', 110, 87, 'NumpadAdd', 'h-29'),
  ],
  [
    ...withTokens(home, 'mt--15'),
    key('Num 4', 61, 92, 'Numpad4', 'ml-5 mt--15'),
    key('Num 5', 62, 93, 'Numpad5', 'mt--15'),
    key('Num 6', 63, 94, 'Numpad6', 'mr-15 mt--15'),
  ],
  [
    ...lower,
    key('Num 1', 77, 89, 'Numpad1', 'ml-5'),
    key('Num 2', 78, 90, 'Numpad2'),
    key('Num 3', 79, 91, 'Numpad3'),
    key('Num Enter', 95, 88, 'NumpadEnter', 'h-29'),
  ],
  [
    ...withTokens(bottom, 'mt--15'),
    key('Num 0', 93, 98, 'Numpad0', 'ml-5 w-29 mt--15'),
    key('Num .', 94, 99, 'NumpadDecimal', 'mr-15 mt--15'),
  ],
];
