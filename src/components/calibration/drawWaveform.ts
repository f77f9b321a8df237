/**
 * Redraws the whole calibration chart on each call: first the millimetre grid and its axis, then
 * the trace of samples over it.
 */
const MARGIN = { left: 52, right: 12, top: 14, bottom: 26 };

/** Draws the newest sample at the right edge; a young trace starts part-way across. */
export function drawWaveform(
  canvas: HTMLCanvasElement,
  samples: number[],
  capacity: number,
  longest: number,
) {
  const pen = canvas.getContext('2d');
  if (!pen) return;
  const { clientWidth: width, clientHeight: height } = canvas;
  const ratio = devicePixelRatio;
  // Setting the size clears the canvas and resets its transform, so the scaling below does not
  // pile up from call to call.
  canvas.width = width * ratio;
  canvas.height = height * ratio;
  pen.scale(ratio, ratio);

  const style = getComputedStyle(canvas);
  const colourOf = (name: string) => style.getPropertyValue(name);
  const right = width - MARGIN.right;
  // Travel grows downwards: 0 lies at the top margin and `longest` at the bottom one.
  const yOf = (travel: number) => MARGIN.top + (travel / longest) * (height - MARGIN.top - MARGIN.bottom);

  pen.font = `12px ${style.fontFamily}`;
  pen.textAlign = 'right';
  pen.textBaseline = 'middle';
  pen.fillStyle = colourOf('--text-soft');
  pen.strokeStyle = colourOf('--line');
  for (let travel = 0; travel <= longest; travel++) {
    pen.setLineDash(travel === 0 || travel === longest ? [] : [4, 4]);
    pen.beginPath();
    pen.moveTo(MARGIN.left, yOf(travel));
    pen.lineTo(right, yOf(travel));
    pen.stroke();
    pen.fillText(travel.toFixed(1), MARGIN.left - 8, yOf(travel));
  }
  pen.setLineDash([]);
  pen.beginPath();
  pen.moveTo(MARGIN.left, yOf(0));
  pen.lineTo(MARGIN.left, yOf(longest));
  pen.stroke();
  pen.save();
  pen.translate(14, yOf(longest / 2));
  pen.rotate(-Math.PI / 2);
  pen.textAlign = 'center';
  pen.fillText('mm', 0, 0);
  pen.restore();

  if (samples.length < 2) return;
  const step = (right - MARGIN.left) / capacity;
  // With a capacity of 100 and 25 samples the trace starts 75 steps in, and its newest point lies
  // at step 99.
  const firstX = MARGIN.left + (capacity - samples.length) * step;
  pen.strokeStyle = `rgb(${colourOf('--primary-color')})`;
  pen.lineWidth = 2;
  pen.lineJoin = 'round';
  pen.beginPath();
  // The first `lineTo` on an empty path only sets the starting point, so no `moveTo` is needed.
  samples.forEach((travel, index) => pen.lineTo(firstX + index * step, yOf(travel)));
  pen.stroke();
}
