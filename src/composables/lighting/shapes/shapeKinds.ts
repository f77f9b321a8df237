/*
 * Describes the kinds of shapes for a selection: the key of their text, their icon and the
 * directions to choose from. The record is typed over all shape types, so a new kind doesn't
 * compile until it has an entry here.
 */
import type { TextKey } from '@/locales/textKey';
import type { MusicDiyShape, ShapeType } from './musicDiyShape';

interface Direction {
  /**
   * This type admits the directions of all kinds, so the compiler won't notice one listed under a
   * kind whose schema doesn't know it.
   */
  value: MusicDiyShape['direction'];
  label: TextKey;
  icon: string;
}

/**
 * Bars and blocks share this very array, so a change here applies to both.
 */
const sides: Direction[] = [
  { value: 'up', label: 'music_diy_up', icon: 'i-carbon:arrow-up' },
  { value: 'down', label: 'music_diy_down', icon: 'i-carbon:arrow-down' },
  { value: 'left', label: 'music_diy_left', icon: 'i-carbon:arrow-left' },
  { value: 'right', label: 'music_diy_right', icon: 'i-carbon:arrow-right' },
];

/** The kinds of shapes in the order in which they are offered, each with the ways in which it can grow. */
export const shapeKinds: Record<ShapeType, { label: TextKey; icon: string; directions: Direction[] }> = {
  bar: { label: 'music_diy_bar', icon: 'i-carbon:chart-column', directions: sides },
  circle: { label: 'music_diy_circle', icon: 'i-carbon:circle-filled', directions: [] },
  line: {
    label: 'music_diy_line',
    icon: 'i-carbon:chart-line-smooth',
    directions: [
      { value: 'horizontal', label: 'music_diy_horizontal', icon: 'i-carbon:arrows-horizontal' },
      { value: 'vertical', label: 'music_diy_vertical', icon: 'i-carbon:arrows-vertical' },
    ],
  },
  rect: { label: 'music_diy_rect', icon: 'i-carbon:stop-filled-alt', directions: sides },
};
