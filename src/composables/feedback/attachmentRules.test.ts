/*
 * Checks both size limits from either side, and that the last extension alone decides, in capitals
 * too.
 */
import { expect, test } from 'vitest';
import { judgeAttachment } from './attachmentRules';

const MB = 2 ** 20;
/**
 * The rules read just the name and the size, so no bytes are needed.
 */
const file = (name: string, size: number) => ({ name, size }) as File;

test.each([
  ['whole.png', 10 * MB, { kind: 'image' }],
  ['large.JPG', 10 * MB + 1, { refusal: 'feedback_upload_image_size_error', limit: '10MB' }],
  ['clip.MOV', 100 * MB, { kind: 'video' }],
  ['clip.v2.avi', 120 * MB, { refusal: 'feedback_upload_video_size_error', limit: '100MB' }],
  ['notes.png.txt', 1, { refusal: 'feedback_upload_type_error' }],
])('%s of %i bytes', (name, size, judgement) => expect(judgeAttachment(file(name, size))).toEqual(judgement));
