import { hexToRgb } from '@/utils/colors';

/** Pixels of the canvas from one light to the next; what shows it scales it down. */
export const PITCH = 20;

const GLASS = '#0a0b0e';
const UNLIT = '#1b1d23';

function createSurface(width: number, height: number) {
  const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
  if (!context) throw new Error('There is no surface to draw on');
  return context;
}

type Ink = string | ((context: CanvasRenderingContext2D, x: number, y: number) => CanvasGradient);

function drawDots(cols: number, rows: number, size: number, ink: Ink) {
  const context = createSurface(cols * PITCH, rows * PITCH);
  for (let row = 0; row < rows; row++)
    for (let col = 0; col < cols; col++) {
      const [x, y] = [(col + 0.5) * PITCH, (row + 0.5) * PITCH];
      context.fillStyle = typeof ink === 'string' ? ink : ink(context, x, y);
      context.beginPath();
      context.arc(x, y, size * PITCH, 0, 2 * Math.PI);
      context.fill();
    }
  return context.canvas;
}

/**
 * Draws frames as lights behind dark glass. Each frame is a small picture of a pixel a light; scaled up it is the
 * lights, cut out by a mask of dots, and once more, blurred, the glow around them.
 */
function createLedPainter(cols: number, rows: number) {
  const [width, height] = [cols * PITCH, rows * PITCH];
  const pixels = createSurface(cols, rows);
  const lights = createSurface(width, height);
  lights.imageSmoothingEnabled = false;
  const unlit = drawDots(cols, rows, 0.3, UNLIT);
  const mask = drawDots(cols, rows, 0.42, (context, x, y) => {
    const gradient = context.createRadialGradient(x, y, 0, x, y, PITCH * 0.42);
    gradient.addColorStop(0.6, '#000');
    gradient.addColorStop(1, 'transparent');
    return gradient;
  });

  return (context: CanvasRenderingContext2D, colors: string[]) => {
    const picture = pixels.createImageData(cols, rows);
    for (let at = 0; at < cols * rows; at++) {
      const { r, g, b } = hexToRgb(colors[at] ?? '');
      picture.data.set([r, g, b, 255], at * 4);
    }
    pixels.putImageData(picture, 0, 0);

    lights.globalCompositeOperation = 'copy';
    lights.drawImage(pixels.canvas, 0, 0, width, height);
    lights.globalCompositeOperation = 'destination-in';
    lights.drawImage(mask, 0, 0);

    context.globalCompositeOperation = 'source-over';
    context.fillStyle = GLASS;
    context.fillRect(0, 0, width, height);
    context.drawImage(unlit, 0, 0);
    context.globalCompositeOperation = 'lighter';
    context.globalAlpha = 0.28;
    context.drawImage(pixels.canvas, 0, 0, width, height);
    context.globalAlpha = 1;
    context.drawImage(lights.canvas, 0, 0);
  };
}

const painters = new Map<string, ReturnType<typeof createLedPainter>>();

/** Paints frames of a size; all canvases of that size share the surfaces. */
export function ledPainterOf(cols: number, rows: number) {
  const size = `${cols} × ${rows}`;
  const painter = painters.get(size) ?? createLedPainter(cols, rows);
  painters.set(size, painter);
  return painter;
}
