import { hexToRgb } from '@/utils/colors';

const GLASS = '#0a0b0e';
const UNLIT = '#1b1d23';

function createSurface(width: number, height: number) {
  const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
  if (!context) throw new Error('There is no surface to draw on');
  return context;
}

type Ink = string | ((context: CanvasRenderingContext2D, x: number, y: number) => CanvasGradient);

function drawDots(cols: number, rows: number, pitch: number, size: number, ground: string, ink: Ink) {
  const context = createSurface(cols * pitch, rows * pitch);
  context.fillStyle = ground;
  context.fillRect(0, 0, cols * pitch, rows * pitch);
  for (let row = 0; row < rows; row++)
    for (let col = 0; col < cols; col++) {
      const [x, y] = [(col + 0.5) * pitch, (row + 0.5) * pitch];
      context.fillStyle = typeof ink === 'string' ? ink : ink(context, x, y);
      context.beginPath();
      context.arc(x, y, size * pitch, 0, 2 * Math.PI);
      context.fill();
    }
  return context.canvas;
}

/** Black that fades out from the outermost lights to the edge. */
function drawFade(width: number, height: number, pitch: number) {
  const context = createSurface(width, height);
  for (const [x, y] of [
    [width, 0],
    [0, height],
  ] as const) {
    const gradient = context.createLinearGradient(0, 0, x, y);
    const edge = pitch / 2 / (x + y);
    gradient.addColorStop(0, 'transparent');
    gradient.addColorStop(edge, '#000');
    gradient.addColorStop(1 - edge, '#000');
    gradient.addColorStop(1, 'transparent');
    context.fillStyle = gradient;
    context.fillRect(0, 0, width, height);
    context.globalCompositeOperation = 'destination-in';
  }
  return context.canvas;
}

/**
 * Draws frames as lights behind dark glass. Each frame is a small picture of a pixel a light; scaled up it is the
 * lights, cut out by a mask of dots, and once more, blurred, the glow around them.
 */
function createLedPainter(cols: number, rows: number, pitch: number) {
  const [width, height] = [cols * pitch, rows * pitch];
  const pixels = createSurface(cols, rows);
  const picture = pixels.createImageData(cols, rows);
  const unlit = drawDots(cols, rows, pitch, 0.3, GLASS, UNLIT);
  const mask = drawDots(cols, rows, pitch, 0.42, '#000', (context, x, y) => {
    const gradient = context.createRadialGradient(x, y, 0, x, y, pitch * 0.42);
    gradient.addColorStop(0.6, '#fff');
    gradient.addColorStop(1, '#000');
    return gradient;
  });

  const glow = createSurface(width, height);
  const fade = drawFade(width, height, pitch);

  return (context: CanvasRenderingContext2D, colors: string[]) => {
    for (let at = 0; at < cols * rows; at++) {
      const { r, g, b } = hexToRgb(colors[at] ?? '');
      picture.data.set([r, g, b, 255], at * 4);
    }
    pixels.putImageData(picture, 0, 0);
    glow.globalCompositeOperation = 'copy';
    glow.drawImage(pixels.canvas, 0, 0, width, height);
    glow.globalCompositeOperation = 'destination-in';
    glow.drawImage(fade, 0, 0);

    context.imageSmoothingEnabled = false;
    context.globalCompositeOperation = 'copy';
    context.drawImage(pixels.canvas, 0, 0, width, height);
    context.globalCompositeOperation = 'multiply';
    context.drawImage(mask, 0, 0);
    context.globalCompositeOperation = 'lighter';
    context.drawImage(unlit, 0, 0);
    context.globalAlpha = 0.28;
    context.drawImage(glow.canvas, 0, 0);
    context.globalAlpha = 1;
  };
}

const painters = new Map<string, ReturnType<typeof createLedPainter>>();

/**
 * Paints frames of a size, with so many pixels from one light to the next. All canvases of that size share the
 * surfaces.
 */
export function ledPainterOf(cols: number, rows: number, pitch: number) {
  const size = `${cols} × ${rows} × ${pitch}`;
  const painter = painters.get(size) ?? createLedPainter(cols, rows, pitch);
  painters.set(size, painter);
  return painter;
}
