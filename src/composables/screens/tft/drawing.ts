/*
 * Holds the tools and filters that a frame can be changed with, as plain tables. A tool only turns
 * the points of a stroke into a Path2D; stroking or filling it with a pen is left to the caller.
 * Some paths run through all the points, others use just the first and the last, so at least one
 * point has to be there.
 */
import type { TextKey } from '@/locales/textKey';

export interface Point {
  x: number;
  y: number;
}

export interface Pen {
  color: string;
  /** Of lines, in pixels of the screen. */
  width: number;
  isFilled: boolean;
}

/** Draws from the points that the pointer went through: the first and the last, or all of them. */
interface DrawingTool {
  name: string;
  icon: string;
  label: TextKey;
  /** Only its outline can be drawn. */
  isLine?: boolean;
  pathOf: (points: Point[]) => Path2D;
}

/** A shape drawn into the box between two points; it is described in a box of 100 by 100. */
const shape =
  (description: string) =>
  (points: Point[]): Path2D => {
    // The box keeps the direction of the drag: from (80, 60) to (30, 20) the factors are -0.5 and
    // -0.4, so the shape comes out mirrored and upside down.
    const [from, to] = [points[0]!, points.at(-1)!];
    const path = new Path2D();
    // The path is scaled, not the context, so that the line keeps its width however far the box is
    // stretched.
    path.addPath(new Path2D(description), {
      a: (to.x - from.x) / 100,
      d: (to.y - from.y) / 100,
      e: from.x,
      f: from.y,
    });
    return path;
  };

const freehand = (points: Point[]) => {
  const path = new Path2D();
  // A click alone leaves a dot.
  path.moveTo(points[0]!.x, points[0]!.y);
  // The loop begins with the first point again, which gives a line of no length; it is painted
  // only with round line caps.
  for (const { x, y } of points) path.lineTo(x, y);
  return path;
};

const line = (points: Point[]) => freehand([points[0]!, points.at(-1)!]);

const arrow = (points: Point[]) => {
  const [from, to] = [points[0]!, points.at(-1)!];
  const path = line(points);
  const angle = Math.atan2(to.y - from.y, to.x - from.x);
  // The head takes up to half the arrow: 5 pixels on an arrow of 10, and 16 from a length of 32
  // on.
  const length = Math.min(16, Math.hypot(to.x - from.x, to.y - from.y) / 2);
  // Both strokes run back from the tip, half a radian to either side of the shaft.
  for (const turn of [-0.5, 0.5]) {
    path.moveTo(to.x, to.y);
    path.lineTo(to.x - length * Math.cos(angle + turn), to.y - length * Math.sin(angle + turn));
  }
  return path;
};

/**
 * Ten corners lie in turn 50 and 20 away from the middle, beginning at the top: corner 0 gives
 * "50.0 0.0", corner 1 "61.8 33.8".
 */
const star = Array.from({ length: 10 }, (_, corner) => {
  const angle = (corner * Math.PI) / 5 - Math.PI / 2;
  const radius = corner % 2 ? 20 : 50;
  return `${(50 + radius * Math.cos(angle)).toFixed(1)} ${(50 + radius * Math.sin(angle)).toFixed(1)}`;
}).join('L');

export const drawingTools: DrawingTool[] = [
  { name: 'draw', icon: 'i-carbon:paint-brush', label: 'tft_tool_draw', isLine: true, pathOf: freehand },
  { name: 'line', icon: 'i-carbon:line-thin', label: 'tft_tool_line', isLine: true, pathOf: line },
  { name: 'arrow', icon: 'i-carbon:arrow-up-right', label: 'r7c7_text12', isLine: true, pathOf: arrow },
  {
    name: 'rectangle',
    icon: 'i-carbon:square-outline',
    label: 'tft_tool_rectangle',
    pathOf: shape('M0 0H100V100H0Z'),
  },
  {
    name: 'circle',
    icon: 'i-carbon:circle-outline',
    label: 'tft_tool_circle',
    pathOf: shape('M0 50A50 50 0 1 1 100 50A50 50 0 1 1 0 50Z'),
  },
  {
    name: 'triangle',
    icon: 'i-carbon:triangle-outline',
    label: 'tft_tool_triangle',
    pathOf: shape('M50 0L100 100H0Z'),
  },
  { name: 'star', icon: 'i-carbon:star', label: 'tft_tool_star', pathOf: shape(`M${star}Z`) },
  {
    name: 'heart',
    icon: 'i-carbon:favorite',
    label: 'tft_tool_heart',
    pathOf: shape('M50 96C-10 52 -4 4 26 4C40 4 48 14 50 22C52 14 60 4 74 4C104 4 110 52 50 96Z'),
  },
  {
    name: 'bubble',
    icon: 'i-carbon:chat',
    label: 'tft_tool_bubble',
    pathOf: shape('M12 0H88Q100 0 100 12V62Q100 74 88 74H44L22 100V74H12Q0 74 0 62V12Q0 0 12 0Z'),
  },
];

interface PictureFilter {
  label: TextKey;
  /** As a canvas takes it. */
  filter: string;
}

export const pictureFilters: PictureFilter[] = [
  { label: 'tft_filter_grayscale', filter: 'grayscale(1)' },
  { label: 'tft_filter_sepia', filter: 'sepia(1)' },
  { label: 'tft_filter_invert', filter: 'invert(1)' },
  { label: 'tft_filter_blur', filter: 'blur(1.5px)' },
  { label: 'tft_filter_brighter', filter: 'brightness(1.2)' },
  { label: 'tft_filter_darker', filter: 'brightness(0.8)' },
  { label: 'tft_filter_contrast', filter: 'contrast(1.25)' },
  { label: 'tft_filter_colorful', filter: 'saturate(1.4)' },
  { label: 'tft_filter_tint', filter: 'hue-rotate(40deg)' },
];
