import { blankFrame, WIDGET_ROWS, type LiveWidget } from './liveWidget';

/** What the companion service draws to the music. */
const music = (
  ledId: string,
  cols: number,
  isLight = (_place: number, _keyCode: number) => true,
): LiveWidget => ({
  ledId,
  text: 'icon_6',
  cols,
  source: 'music',
  draw({ music = [] }) {
    const frame = blankFrame(cols);
    for (const { row, col, keyCode, color } of music) {
      const place = row * cols + col;
      const isOnScreen = row >= 0 && row < WIDGET_ROWS && col >= 0 && col < cols;
      if (isOnScreen && isLight(place, keyCode)) frame[place] = color;
    }
    return frame;
  },
});

export const wideMusic = music('r5c63Music', 63);
/** Every place has its number as code; here others than the first without one are placeholders. */
export const narrowMusic = music('r5c51Music', 51, (place, keyCode) => place === 0 || keyCode !== 0);
