/** The arrangements that the program can be built with. */
export const layoutNames = ['classic', 'tech'] as const;
export type LayoutName = (typeof layoutNames)[number];
