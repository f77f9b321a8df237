/** A mouse from above. The callouts of the models' records refer to the same box: left, top, width, height. */
export const VIEW_BOX = '12 0 216 400';

export const body =
  'M120 4C178 4 214 32 219 98C222 138 214 168 217 218C224 320 188 396 120 396C52 396 16 320 23 218C26 168 18 138 21 98C26 32 62 4 120 4Z';

/** The large buttons, cut off at the body's edge, and the small ones upon it, by the number of the button. */
export const plates: Record<number, string> = {
  1: 'M0 0H118V158Q118 177 99 180L0 200Z',
  2: 'M240 0H122V158Q122 177 141 180L240 200Z',
};
export const smallButtons: Record<number, string> = {
  3: 'M110 58a10 10 0 0 1 20 0v46a10 10 0 0 1 -20 0Z',
  4: 'M15 128Q15 121 21 121Q27 121 27 128Q26 152 29 174Q29 181 23 181Q17 181 17 174Q15 152 15 128Z',
  5: 'M18 194Q18 187 24 187Q30 187 30 194Q30 216 27 238Q26 245 20 245Q14 245 15 238Q18 216 18 194Z',
};

/** Behind the wheel, and the light that shows the sensitivity level. */
export const wheelSlot = 'M102 60a18 18 0 0 1 36 0v42a18 18 0 0 1 -36 0Z';
export const levelLight = 'M114 142a6 6 0 0 1 12 0v16a6 6 0 0 1 -12 0Z';
