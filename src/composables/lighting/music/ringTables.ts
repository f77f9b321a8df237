import type { GridPosition, MusicConfig, RingTableName } from '@/config/deviceConfig';

/** The places of each mark that a picture has: a line a row, a word a column, `9/a` for two marks. */
function placesOf(picture: string, marks: string): GridPosition[][] {
  const rows = picture
    .trim()
    .split('\n')
    .map((line) => line.trim().split(' '));
  return [...marks]
    .map((mark) =>
      rows.flatMap((cells, row) =>
        cells.flatMap((cell, col) => (cell.split('/').includes(mark) ? { row, col } : [])),
      ),
    )
    .filter((places) => places.length > 0);
}

/** Rings around a centre as they look on real keys, by the keyboards' sizes: C the centre, then 0 outwards. */
const ringPictures: Record<RingTableName, string> = {
  ring_68: `
    6 6 5 4 3 2 1 1 1 2 3 4 5 6 6
    6 5 4 3 2 1 0 0 1 2 3 4 5 6 6
    5 4 3 2 1 0 C 0 1 2 3 4 5 6 6
    5 5 4 3 2 1 0 0 1 2 3 4 5 5 6
    6 5 4 2 1 1 1 1 4 5 5 6 6 6 6`,
  ring_87: `
    8 8 7 6 5 4 2 1 1 1 3 4 5 5 6 7 8
    8 7 6 5 4 3 2 1 0 0 1 2 3 4 6 7 8
    7 6 5 4 3 2 1 0 C 0 1 2 3 4 6 7 8
    7 6 5 4 3 2 1 0 0 1 2 3 4 5 6 7 8
    7 7 6 5 4 3 2 1 1 1 2 3 5 5 6 7 8
    8 7 6 4 3 3 3 3 3 3 3 4 5 5 6 7 8`,
  ring_108: `
    a 8 8 7 6 5 3 2 1 1 1 3 4 4 5 5 6 7 8 9 a
    9 8 7 6 5 4 3 2 1 0 0 1 2 3 4 5 6 7 8 9 a
    8 7 6 5 4 3 2 1 0 C 0 1 2 3 4 5 6 7 8 9 a
    8 7 6 5 4 3 2 1 0 0 1 2 3 4 5 6 7 8 9 a -
    9 9 7 6 5 4 3 2 1 1 1 2 3 4 5 6 7 8 9 a -
    a 9 7 5 4 3 3 3 3 3 3 3 4 4 5 6 7 8 8 9/a -`,
};

/** The centre and the rings around it that a model names or brings along. */
export function ringTableOf(table: MusicConfig['ringKeyPositions']): GridPosition[][] | undefined {
  return typeof table === 'string' ? placesOf(ringPictures[table], 'C0123456789a') : table;
}

/** Two centres side by side: the left one's rings count from 0, the right one's from A. */
const twinPictures = {
  tall: `
    3 3 3 3 3 4 5 E D D D D D E F F -
    5 3 2 2 2 2 3 4 F D C C C C D E F
    3 2 2 1 1 2 3 4 D C C B B C D E F
    3 2 1 0 1 2 3 4 D C B A B C D E F
    3 3 1 1 2 3 3 4 D D B B C D D E F
    3 2 2 2 2 2 3 4 D C C C C C D E F
    4 3 3 3 3 3 4 5 E D D D D D E F F`,
  full: `
    5 5 4 3 2 2 3 4 5 5/6 G F E E D C D E F G G -
    5 4 3 2 1 1 2 3 4 5 G F E D C B C D E F G G
    4 3 2 1 0 1 2 3 4 5 F E D C B A B C D E F -
    4 3 2 1 1 2 3 4 5 F E D C C B B C D E F - -
    4 4 3 2 2 2 3 4 5 6 F E D D C C C D D E F -
    5 4 4 3 3 3 3 3 3 3 F E E D D D D D D E F -`,
  large: `
    5 4 3 3 2 3 3 4 5 6 F E D D C D D E F G G
    6 4 3 2 1 1 2 3 4 6 G E D C B B C D E - -
    4 3 2 1 0 1 2 3 4 5 E D C B A B C D E - -
    4 3 2 1 1 2 2 3 4 6 E D C B B C C D E - -
    5 4 3 3 2 3 3 4 5 6 F E D D C D D E F G -
    5 5 4 3 3 3 4 5 5 6 F F E D D D E F F G -`,
  medium: `
    4 4 4 3 2 2 3 4 4 E D C C C D E E
    4 4 3 2 1 1 2 3 4 E D C B B C D E
    4 3 2 1 0 1 2 3 4 D C B A B C D E
    4 3 2 1 1 2 2 3 4 D C B B C C D E
    4 4 3 2 2 2 2 3 4 E D C C C D D E
    4 4 3 3 3 3 3 3 4 E E D D D D E E`,
  small: `
    4 4 3 2 2 3 4 E D C C D D E E E E
    4 3 2 1 1 2 3 D C B B C D E E E -
    3 2 1 0 1 2 3 C B A B C D E E E -
    3 3 2 1 1 2 3 D C B B C D D E E -
    4 4 3 3 2 2 2 C/D C C D D E E E E -`,
};

function twinPictureFor(rows: number, keyCount: number) {
  if (rows >= 7) return twinPictures.tall;
  if (keyCount > 102) return twinPictures.full;
  if (keyCount > 90) return twinPictures.large;
  return keyCount > 75 ? twinPictures.medium : twinPictures.small;
}

/** The rings of both centres of the picture that fits a keyboard, innermost first. */
export function twinRingsFor(rows: number, keyCount: number) {
  const picture = twinPictureFor(rows, keyCount);
  return { left: placesOf(picture, '0123456'), right: placesOf(picture, 'ABCDEFG') };
}
