import { drawSign, stamp, type LiveWidget } from './liveWidget';

const full = ['.#.#.', '#####', '#####', '.###.', '..#..'];
const empty = ['.#.#.', '#.#.#', '#...#', '.#.#.', '..#..'];
const COUNT = 9;

/** Hearts that blink in turn: time to get up for a moment. */
export const hearts: LiveWidget = {
  ledId: 'r5c63Tips',
  text: 'led_text54',
  cols: 63,
  draw: ({ now }) =>
    drawSign((frame, cols) => {
      for (let heart = 0; heart < COUNT; heart++)
        stamp(frame, cols, (heart + now.getSeconds()) % 2 ? full : empty, 3 + heart * 6);
    }),
};
