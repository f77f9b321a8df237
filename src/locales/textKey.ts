/** A key of the English catalogue, which every other one follows. */
export type TextKey = keyof typeof import('./en.json');
