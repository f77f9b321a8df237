/** No blank parts a word of these scripts from its neighbours; in Korean, only a number keeps its unit close. */
const UNPARTED = /[\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}]|\p{N}\p{Script=Hangul}/u;
const WORD_END = /[\p{L}\p{M}\p{N}:↑↓]$/u;
const WORD_START = /^[\p{L}\p{N}]/u;

/**
 * Joins texts and values that make one sentence: some languages bring the blank between them, others none. Two words
 * never run into each other where the script parts them.
 */
export const joinTexts = (...parts: (string | number)[]) =>
  parts.map(String).reduce((whole, part) => {
    const isParted = WORD_END.test(whole) && WORD_START.test(part);
    const touching = whole.slice(-1) + part.slice(0, 1);
    return isParted && !UNPARTED.test(touching) ? `${whole} ${part}` : whole + part;
  });
