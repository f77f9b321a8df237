import type { MusicDiyShape } from './musicDiyShape';

/** How loud the music is and its parts are, each from 0 to 1. */
export interface SoundLevels {
  amplitude: number;
  low: number;
  mid: number;
  high: number;
}

type Context = CanvasRenderingContext2D;
type ShapeOf<T extends MusicDiyShape['type']> = Extract<MusicDiyShape, { type: T }>;

const LINE_STEPS = 64;

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));
/** A loud sound may drive a shape beyond its box, which cuts it off. */
const limit = (value: number) => clamp(value, 0, 1.5);

/** A rainbow that turns with the time, in the direction in which the shape is long. */
function rainbow(context: Context, { type, direction }: MusicDiyShape, w: number, h: number, now: number) {
  const addColors = (gradient: CanvasGradient) => {
    for (let stop = 0; stop <= 6; stop++)
      gradient.addColorStop(stop / 6, `hsl(${(now / 30 + 60 * stop) % 360}, 100%, 50%)`);
    return gradient;
  };
  if (type === 'circle') return addColors(context.createRadialGradient(0, 0, 0, 0, 0, Math.max(w, h) / 2));

  // All lines of pixels are alike: a gradient worked out once and repeated takes half the time to paint.
  const isVertical = direction === 'vertical';
  const { width, height } = context.canvas;
  const place = context.getTransform();
  const line = new OffscreenCanvas(isVertical ? 1 : width, isVertical ? height : 1);
  const pen = line.getContext('2d', { willReadFrequently: true })!;
  pen.fillStyle = addColors(
    isVertical
      ? pen.createLinearGradient(0, place.f - h / 2, 0, place.f + h / 2)
      : pen.createLinearGradient(place.e - w / 2, 0, place.e + w / 2, 0),
  );
  pen.fillRect(0, 0, line.width, line.height);
  const pattern = context.createPattern(line, 'repeat')!;
  pattern.setTransform(place.inverse());
  return pattern;
}

/** A block that grows from one side of the box; `start` and `thickness` lie across that. */
function fillFrom(
  context: Context,
  direction: MusicDiyShape['direction'],
  [w, h]: [number, number],
  value: number,
  start: number,
  thickness: number,
) {
  if (direction === 'left') context.fillRect(w / 2 - w * value, start, w * value, thickness);
  else if (direction === 'right') context.fillRect(-w / 2, start, w * value, thickness);
  else if (direction === 'down') context.fillRect(start, -h / 2, thickness, h * value);
  else context.fillRect(start, h / 2 - h * value, thickness, h * value);
}

const isSideways = (direction: MusicDiyShape['direction']) => direction === 'left' || direction === 'right';

/** From the low sounds in the first bar over the middle ones to the high ones in the last. */
export function drawMusicDiyBars(
  context: Context,
  w: number,
  h: number,
  { direction, count, spacing }: ShapeOf<'bar'>,
  { low, mid, high }: SoundLevels,
  gain: number,
) {
  const length = isSideways(direction) ? h : w;
  const bars = clamp(Math.round(count), 1, 50);
  // Every bar keeps a pixel, at the cost of the gaps.
  const gap = bars > 1 ? Math.min(spacing, Math.max(0, (length - bars) / (bars - 1))) : 0;
  const thickness = Math.max(1, (length - gap * (bars - 1)) / bars);
  for (let bar = 0; bar < bars; bar++) {
    const part = bars === 1 ? 0 : (2 * bar) / (bars - 1);
    const level = part <= 1 ? low + (mid - low) * part : mid + (high - mid) * (part - 1);
    const start = -length / 2 + bar * (thickness + gap);
    fillFrom(context, direction, [w, h], limit(level * gain), start, thickness);
  }
}

/** A line that is held at both ends: low sounds lift its middle, higher ones ripple along it. */
export function drawMusicDiyLine(
  context: Context,
  w: number,
  h: number,
  { direction, thickness }: ShapeOf<'line'>,
  { amplitude, low, mid, high }: SoundLevels,
  gain: number,
  now: number,
) {
  const phase = now * 0.0015;
  context.lineCap = context.lineJoin = 'round';
  context.lineWidth = thickness;
  context.beginPath();
  for (let step = 0; step <= LINE_STEPS; step++) {
    const at = step / LINE_STEPS;
    const value = limit(
      gain *
        (amplitude * 0.12 +
          low * (0.28 + 0.5 * Math.exp(-(((at - 0.52) / 0.18) ** 2))) +
          mid * (0.12 + 0.32 * Math.abs(Math.sin(10 * at + phase))) +
          high * 0.22 * Math.abs(Math.sin(25 * at - 1.4 * phase))),
    );
    // The sine of pi may be a little below 0, which has no such power.
    const rise = Math.max(0, Math.sin(Math.PI * at)) ** 0.35 * value;
    if (direction === 'vertical') context.lineTo(-w / 2 + rise * w, -h / 2 + at * h);
    else context.lineTo(-w / 2 + at * w, h / 2 - rise * h);
  }
  context.stroke();
}

/** Draws all shapes as they stand at these levels, later ones over earlier ones, on a surface of this size. */
export function drawMusicDiyShape(
  context: Context,
  width: number,
  height: number,
  shapes: MusicDiyShape[],
  levels: SoundLevels,
) {
  const now = performance.now();
  context.clearRect(0, 0, width, height);
  for (const shape of shapes) {
    if (!shape.visible) continue;
    const { transform, direction } = shape;
    const w = Math.max(1, transform.width * width);
    const h = Math.max(1, transform.height * height);
    const gain = shape.amplitude / 100;
    const level = limit(levels.amplitude * gain);

    context.save();
    context.translate(transform.x * width, transform.y * height);
    context.beginPath();
    context.rect(-w / 2, -h / 2, w, h);
    context.clip();
    context.fillStyle = context.strokeStyle =
      shape.colorMode === 'single' ? shape.color : rainbow(context, shape, w, h, now);
    if (shape.type === 'bar') drawMusicDiyBars(context, w, h, shape, levels, gain);
    else if (shape.type === 'line') drawMusicDiyLine(context, w, h, shape, levels, gain, now);
    else if (shape.type === 'circle') {
      context.beginPath();
      context.ellipse(0, 0, (w * level) / 2, (h * level) / 2, 0, 0, 2 * Math.PI);
      context.fill();
    } else {
      const length = isSideways(direction) ? h : w;
      fillFrom(context, direction, [w, h], level, -length / 2, length);
    }
    context.restore();
  }
}
