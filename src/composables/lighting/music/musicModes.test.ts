/*
 * Draws frames through drawMusicFrame on made-up keyboards and on the shipped one, and checks what
 * is lit. litAfter feeds the state of one frame into the next and turns the last grid into rows of
 * marks, so that modes can be compared as pictures. Full level, full amplitude and a fixed random
 * value are the defaults in input, which a test overrides where it needs to. Other tests check the
 * board's rings, the ring tables and the background patterns directly.
 */
import { describe, expect, test } from 'vitest';
import type { MusicConfig } from '@/config/deviceConfig';
import type { LayoutKey } from '@/records/deviceRecord';
import { keyboardConfig } from '@/config/keyboards/kavri/14502-10059-KAVRI 8K';
import { musicBackgrounds } from './backgrounds';
import { musicBoardOf } from './board';
import { drawMusicFrame, type MusicFrameInput } from './drawMusicFrame';
import { initialMusicState, type MusicState } from './musicMode';
import { musicModes } from './musicModes';
import { ringTableOf } from './ringTables';

const drawingOf = (mode: number) => musicModes.find(({ value }) => value === mode)!.draw!;
const input: MusicFrameInput = {
  draw: undefined,
  state: initialMusicState,
  level: 1,
  hueAngle: 10,
  amplitude: 100,
  backmode: 0,
  brightness: 100,
  // A fixed middle value makes the pictures repeatable, and terms such as random() - 0.5 vanish.
  random: () => 0.5,
};

/** A keyboard of this many keys a row. */
function keyboardOf(counts: number[], musicConfig: Partial<MusicConfig> = {}) {
  const keyList = counts.map((count) =>
    Array.from({ length: count }, (): LayoutKey => ({
      className: '',
      value: 0,
      name: 'x',
      keyCode: 0,
      key: '',
    })),
  );
  return { keyList, musicConfig: { version: 2 as const, ...musicConfig } };
}
/** 84 keys in 6 rows of at most 16. */
const compact = keyboardOf([16, 15, 15, 14, 14, 10]);

/** What is lit after some frames: a # for each lit place. */
function litAfter(frames: number, config: typeof compact, changes: Partial<MusicFrameInput>) {
  const board = musicBoardOf(config);
  let { state } = { ...input, ...changes };
  let picture: string[] = [];
  for (let frame = 0; frame < frames; frame++) {
    const drawn = drawMusicFrame(config, board, { ...input, ...changes, state });
    state = drawn.state;
    // Pictures of compact are 17 marks wide while its board has 16 columns, so their last mark
    // stays a dot.
    picture = drawn.grid.map((row) => row.map(({ r, g, b }) => (r || g || b ? '#' : '.')).join(''));
  }
  return picture;
}

describe('every mode', () => {
  test.each(musicModes.filter(({ draw }) => draw))(
    '$value lights keys of the shipped keyboard in whole colours, and goes on from its last state',
    ({ draw }) => {
      const board = musicBoardOf(keyboardConfig);
      let state: MusicState = initialMusicState;
      const pictures = new Set<string>();
      for (let frame = 0; frame < 40; frame++) {
        // The copy shows that drawing leaves the passed state untouched: a mode has to return a
        // new one instead of changing its argument.
        const before = structuredClone(state);
        const drawn = drawMusicFrame(keyboardConfig, board, {
          ...input,
          draw,
          state,
          level: 0.7,
          amplitude: 50,
        });
        expect(state).toEqual(before);
        state = drawn.state;
        const channels = drawn.grid.flat().flatMap(({ r, g, b }) => [r, g, b]);
        expect(
          channels.filter((channel) => !Number.isInteger(channel) || channel < 0 || channel > 255),
        ).toEqual([]);
        pictures.add(JSON.stringify(drawn.grid));
      }
      // More than 20 of the 40 frames must differ, so a mode that stands still fails.
      expect(pictures.size).toBeGreaterThan(20);
    },
  );

  test('silence shows the background alone and moves nothing', () => {
    const board = musicBoardOf(compact);
    const drawn = drawMusicFrame(compact, board, {
      ...input,
      draw: drawingOf(13),
      level: 0,
      backmode: 7,
      brightness: 50,
    });
    // toBe asks for the very same object, not an equal one. The red below is 255 at half
    // brightness, 127.5, rounded up to 128.
    expect(drawn.state).toBe(initialMusicState);
    expect(new Set(drawn.grid.flat().map(({ r, g, b }) => `${r} ${g} ${b}`))).toEqual(new Set(['128 0 0']));
  });
});

test('rings by distance are the rounder for two corners moved outwards', () => {
  const { centre, rings } = musicBoardOf(compact);
  expect(centre).toEqual({ row: 2, col: 7 });
  // The sizes add up to 96, the 6 by 16 places of the board. Of the centre's eight neighbours, 1,6
  // and 3,8 are the corners that ring 2 leaves out.
  expect(rings.map((ring) => ring.length)).toEqual([1, 0, 6, 18, 15, 12, 12, 12, 12, 8]);
  expect(rings[2]!.map(({ row, col }) => `${row},${col}`)).toEqual([
    '1,7',
    '1,8',
    '2,6',
    '2,8',
    '3,6',
    '3,7',
  ]);
});

test('the tables of places are whole', () => {
  const sizes = (name: Parameters<typeof ringTableOf>[0]) => ringTableOf(name)!.map((ring) => ring.length);
  expect(sizes('ring_87')).toHaveLength(10);
  expect(sizes('ring_87').reduce((sum, size) => sum + size)).toBe(6 * 17);
  expect(sizes('ring_68').reduce((sum, size) => sum + size)).toBe(5 * 15);
  // Three places are in no ring and one in two.
  expect(sizes('ring_108').reduce((sum, size) => sum + size)).toBe(6 * 21 - 2);
});

test('"Dance to the Beat" opens with the level, at the pace of the amplitude', () => {
  const config = keyboardOf([17, 17, 17, 17, 17, 17], { ringKeyPositions: 'ring_87' });
  const lit = (changes: Partial<MusicFrameInput>, frames = 1) =>
    litAfter(frames, config, { draw: drawingOf(13), ...changes })
      .join('')
      .replaceAll('.', '').length;
  expect(lit({})).toBe(6 * 17);
  // Level 0.05 lies under its own threshold of 0.0575, so no ring goes out and the centre stands
  // alone.
  expect(lit({ level: 0.05 })).toBe(1);
  // Amplitude 10 closes a tenth of the gap each frame: of nine rings, 0.9 are out after one frame,
  // rounded to 1, and 8.98 after sixty, rounded to 9.
  expect(lit({ amplitude: 10 })).toBeLessThan(10);
  expect(lit({ amplitude: 10 }, 60)).toBe(6 * 17);
});

test('"Dual Heart Dance" has as many rings on both sides', () => {
  // Seven places light on each side, the right group being the left one moved eight columns.
  expect(litAfter(1, compact, { draw: drawingOf(22), level: 0.4 })).toEqual([
    '.................',
    '....##......##...',
    '...###.....###...',
    '...##......##....',
    '.................',
    '.................',
  ]);
});

test('"Dormant Volcano" rises a layer a frame and narrows to a tip', () => {
  const draw = drawingOf(15);
  // The first frame only sets the six steps, so the top layer lights in the seventh. Four frames
  // likewise give a height of 3, with a tip one key wide.
  expect(litAfter(7, compact, { draw })).toEqual([
    '#......##......#.',
    '##.....##.....##.',
    '##...#####...###.',
    '##..#######..###.',
    '###.########.###.',
    '################.',
  ]);
  expect(litAfter(4, compact, { draw }).slice(3)).toEqual([
    '##.....#.....###.',
    '###..######..###.',
    '################.',
  ]);
  const table = keyboardOf([14, 14, 14, 14, 14, 14], { volcanoKeyPositions: 'volcano_64' });
  // The table's heaps don't reach the sixth row of this board, so it stays dark.
  expect(litAfter(9, table, { draw })[5]).toBe('...............');
});

test('"Light Cocoon Resonance" opens a triangle from the right', () => {
  const lit = litAfter(1, compact, { draw: drawingOf(18), level: 0.5 });
  expect(lit[0]).toBe('........########.');
  expect(lit.slice(0, 3).map((row) => row[15])).toEqual(['#', '#', '#']);
  expect(lit[5]![8]).toBe('#');
  expect(lit[5]!.slice(9)).toBe('........');
});

test('bars stand on the bottom row, in the colours of their place', () => {
  const draw = drawingOf(4);
  const full = litAfter(1, compact, { draw });
  expect([...full[0]!].filter((mark) => mark === '#').length).toBeGreaterThan(6);
  // Read from the top, a column is dots and then marks: a bar without gaps down to the bottom row.
  // An unlit column passes too, which is why the top row is counted first.
  for (let col = 0; col < 16; col++) expect(full.map((row) => row[col]).join('')).toMatch(/^\.*#*$/);
});

test('backgrounds share the rows among their colours', () => {
  const rowsOf = (value: number, rows: number) => {
    const config = keyboardOf(Array.from({ length: rows }, () => 4));
    const pattern = musicBackgrounds.find((each) => each.value === value)!.pattern!(
      musicBoardOf(config),
      10,
      100,
    );
    // The signs of r, g and b name the colour: 010 is green, 110 yellow. Six rows share three
    // colours, two rows each; five rows get five colours, one each.
    return Array.from({ length: rows }, (_, row) => Object.values(pattern(row, 0)).map(Math.sign).join(''));
  };
  expect(rowsOf(1, 6)).toEqual(['010', '010', '110', '110', '100', '100']);
  expect(rowsOf(2, 5)).toEqual(['101', '001', '011', '010', '110']);
});
