/** A key of the English catalogues, which every language follows. */
export type TextKey = keyof typeof import('./en.json') | keyof typeof import('./further/en.json');
