/*
 * Feeds joinTexts parts and the sentence expected of them: blanks already there, scripts written
 * without blanks, Korean units behind a number, and an empty first part.
 */
import { expect, it } from 'vitest';
import { joinTexts } from './joinTexts';

it.each([
  [['bis zu', 260, 'Frames'], 'bis zu 260 Frames'],
  [['up to ', 260, ' frames'], 'up to 260 frames'],
  [['frames:', 200], 'frames: 200'],
  [['フレーム数：', 200], 'フレーム数：200'],
  [[60, '秒後に再送信'], '60秒後に再送信'],
  [['최대 지원', 60, '프레임'], '최대 지원 60프레임'],
  [[3, 'ครั้ง'], '3 ครั้ง'],
  [['キー', 1], 'キー1'],
  [['↓', 'Stisk'], '↓ Stisk'],
  [['', 3], '3'],
])('%j reads "%s"', (parts, sentence) => expect(joinTexts(...parts)).toBe(sentence));
