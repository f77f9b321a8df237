/*
 * Runs the GIF reading off the page's thread, posting percent numbers before the final result
 * object.
 */
import { readLedFrames } from './ledFrames';

addEventListener('message', ({ data: { bytes, cols, rows } }) =>
  postMessage(readLedFrames(bytes, cols, rows, (percent) => postMessage(percent))),
);
