import { computed, reactive, ref, shallowRef, watch } from 'vue';
import { useUnsavedWork } from '@/shell/unsavedWork';
import { fitInto, loadImage } from '@/utils/gif/tftFrames';
import { drawingTools, type Pen, type Point } from './drawing';
import type { TftLibrary } from './useTftLibrary';
import type { TftScreen } from './tftScreen';

/** More steps back than anyone remembers. */
const MAX_STEPS = 50;

/** Both ways up of a picture are kept and drawn on: made from one another, they would shrink with every turn. */
interface DrawingState {
  picture: ImageData;
  /** After a quarter turn, by which it grows to `scale`. */
  turned: ImageData;
  scale: number;
}

type Draw = (context: CanvasRenderingContext2D, picture: HTMLCanvasElement) => void;

type FrameTool = 'text' | 'crop' | (string & {});

/**
 * Draws on the chosen frame, pixel for pixel as the screen shows it, on whatever `canvas` the page gives it. What was
 * drawn is kept by `save`.
 */
export function useFrameEditor(
  { width, height }: TftScreen,
  { current, currentImage, frameIndex, frames, changeFrames }: TftLibrary,
) {
  const canvas = shallowRef<HTMLCanvasElement | null>(null);
  const contextOf = () => canvas.value!.getContext('2d', { willReadFrequently: true })!;
  /** Every state of the drawing, and which of them is shown. */
  const steps = shallowRef<DrawingState[]>([]);
  const step = ref(-1);
  const shown = computed(() => steps.value[step.value]);
  const { isChanged, markSaved } = useUnsavedWork(() => [shown.value]);

  const show = () => shown.value && contextOf().putImageData(shown.value.picture, 0, 0);

  function keep(state: DrawingState) {
    steps.value = [...steps.value.slice(0, step.value + 1), state].slice(-MAX_STEPS);
    step.value = steps.value.length - 1;
    show();
  }

  function go(by: 1 | -1) {
    if (!steps.value[step.value + by]) return;
    step.value += by;
    show();
  }

  // --- The frame ---------------------------------------------------------------------------------------------
  const place = computed(() => [canvas.value, current.value, frameIndex.value] as const);
  const addressOf = () => frames.value[frameIndex.value]?.dataUrl;
  let openedPlace: typeof place.value | undefined;
  /** Pictures that the drawing began with or was saved as. */
  const ownPictures = new Set<string>();
  /** A picture that was saved on its side can still be turned back in its full size. */
  const savedStates = new Map<string, DrawingState>();

  async function open() {
    const address = addressOf();
    if (openedPlace === place.value && address && ownPictures.has(address)) return;
    openedPlace = place.value;
    steps.value = [];
    markSaved();
    if (!address || !canvas.value) return;
    const picture = await loadImage(address);
    if (openedPlace !== place.value || addressOf() !== address) return;
    ownPictures.clear();
    ownPictures.add(address);
    const context = contextOf();
    context.clearRect(0, 0, width, height);
    context.drawImage(picture, 0, 0, width, height);
    steps.value = [savedStates.get(address) ?? stateOf(context.getImageData(0, 0, width, height))];
    step.value = 0;
    markSaved();
  }
  watch([place, addressOf], () => void open(), { flush: 'post' });

  async function save() {
    const image = currentImage.value;
    const index = frameIndex.value;
    const state = shown.value;
    if (!image || !state) return;
    const dataUrl = canvas.value!.toDataURL('image/png');
    ownPictures.add(dataUrl);
    savedStates.set(dataUrl, state);
    const isKept = await changeFrames(image, (list) => list.with(index, { ...list[index]!, dataUrl }));
    if (isKept && steps.value.includes(state)) markSaved([state]);
  }

  /** The chosen animation as it is drawn, saved or not. */
  function drawnImage() {
    const image = currentImage.value;
    if (!image || !isChanged.value) return image;
    const frame = { ...image.frameData[frameIndex.value]!, dataUrl: canvas.value!.toDataURL('image/png') };
    return { ...image, frameData: image.frameData.with(frameIndex.value, frame) };
  }

  // --- Changes of the whole picture ----------------------------------------------------------------------------
  function createContext() {
    const surface = Object.assign(document.createElement('canvas'), { width, height });
    return surface.getContext('2d', { willReadFrequently: true })!;
  }

  /** Gives the picture anew, as `draw` puts it on black. */
  function redrawn(picture: ImageData, draw: Draw) {
    const source = createContext();
    source.putImageData(picture, 0, 0);
    const context = createContext();
    context.fillRect(0, 0, width, height);
    draw(context, source.canvas);
    return context.getImageData(0, 0, width, height);
  }

  /** What is drawn next comes a quarter turn clockwise about the middle. */
  const turn = (context: CanvasRenderingContext2D, scale: number) =>
    context.transform(0, scale, -scale, 0, (width + scale * height) / 2, (height - scale * width) / 2);

  /** Begins with a picture that fills the screen, or a place in its middle. */
  function stateOf(picture: ImageData, place = { width, height }): DrawingState {
    const scale = Math.min(width / place.height, height / place.width);
    const turned = redrawn(picture, (context, source) => {
      turn(context, scale);
      context.drawImage(source, 0, 0);
    });
    return { picture, turned, scale };
  }

  /** Draws the picture anew both ways up. */
  function redraw(draw: Draw, drawTurned = draw) {
    if (!shown.value) return;
    const { picture, turned, scale } = shown.value;
    keep({ picture: redrawn(picture, draw), turned: redrawn(turned, drawTurned), scale });
  }

  const mirror =
    (x: 1 | -1, y: 1 | -1): Draw =>
    (context, picture) => {
      context.translate(x < 0 ? width : 0, y < 0 ? height : 0);
      context.scale(x, y);
      context.drawImage(picture, 0, 0);
    };

  const flip = (x: 1 | -1, y: 1 | -1) => redraw(mirror(x, y), mirror(y, x));

  function rotate() {
    if (!shown.value) return;
    const { picture, turned, scale } = shown.value;
    keep({ picture: turned, turned: redrawn(picture, mirror(-1, -1)), scale: 1 / scale });
  }

  /** Limits what is drawn to where a turn puts the screen: the sides stay black, and so do pixels that are part side. */
  function clipToTurned(context: CanvasRenderingContext2D, scale: number) {
    // A twentieth of a pixel can't be seen.
    const sideOf = (size: number, turnedSize: number) => Math.ceil((size - turnedSize) / 2 - 0.05);
    const [left, top] = [sideOf(width, scale * height), sideOf(height, scale * width)];
    context.beginPath();
    context.rect(left, top, width - 2 * left, height - 2 * top);
    context.clip();
  }

  function applyFilter(filter: string) {
    const drawFiltered: Draw = (context, picture) => {
      context.filter = filter;
      context.drawImage(picture, 0, 0);
    };
    redraw(drawFiltered, (context, picture) => {
      clipToTurned(context, shown.value!.scale);
      drawFiltered(context, picture);
    });
  }

  // --- Drawing -------------------------------------------------------------------------------------------------
  const tool = ref<FrameTool>('draw');
  const pen = reactive<Pen>({ color: '#ffffff', width: 3, isFilled: false });
  const text = ref('');
  const textSize = ref(24);
  let points: Point[] = [];

  const boxOf = (from: Point, to: Point) => ({
    left: Math.max(0, Math.min(from.x, to.x)),
    top: Math.max(0, Math.min(from.y, to.y)),
    right: Math.min(width, Math.max(from.x, to.x)),
    bottom: Math.min(height, Math.max(from.y, to.y)),
  });

  function drawStroke(context: CanvasRenderingContext2D) {
    const drawn = drawingTools.find(({ name }) => name === tool.value);
    if (!drawn) return;
    const path = drawn.pathOf(points);
    Object.assign(context, {
      strokeStyle: pen.color,
      fillStyle: pen.color,
      lineWidth: pen.width,
      lineCap: 'round',
      lineJoin: 'round',
    });
    if (pen.isFilled && !drawn.isLine) context.fill(path);
    else context.stroke(path);
  }

  function drawText(context: CanvasRenderingContext2D) {
    const { x, y } = points.at(-1)!;
    context.fillStyle = pen.color;
    context.font = `600 ${textSize.value}px system-ui, sans-serif`;
    context.textBaseline = 'middle';
    context.fillText(text.value, x, y);
  }

  const drawTool = (context: CanvasRenderingContext2D) =>
    tool.value === 'text' ? drawText(context) : drawStroke(context);

  /** The part that will remain. */
  function drawCropFrame(context: CanvasRenderingContext2D) {
    const { left, top, right, bottom } = boxOf(points[0]!, points.at(-1)!);
    context.fillStyle = '#000a';
    context.fillRect(0, 0, width, height);
    context.putImageData(shown.value!.picture, 0, 0, left, top, right - left, bottom - top);
  }

  function preview() {
    show();
    const context = contextOf();
    if (tool.value === 'crop') drawCropFrame(context);
    else drawTool(context);
  }

  function startStroke(point: Point) {
    if (!shown.value || (tool.value === 'text' && !text.value)) return;
    points = [point];
    preview();
  }

  function moveStroke(point: Point) {
    if (points.length === 0) return;
    points.push(point);
    preview();
  }

  function crop({ picture }: DrawingState) {
    const { left, top, right, bottom } = boxOf(points[0]!, points.at(-1)!);
    const [cropWidth, cropHeight] = [right - left, bottom - top];
    if (cropWidth < 4 || cropHeight < 4) return void show();
    const place = fitInto(cropWidth, cropHeight, width, height);
    const cropped = redrawn(picture, (context, source) =>
      context.drawImage(
        source,
        left,
        top,
        cropWidth,
        cropHeight,
        place.left,
        place.top,
        place.width,
        place.height,
      ),
    );
    keep(stateOf(cropped, place));
  }

  /** Whether two pictures differ where a turn, which lets the middle grow to `scale`, would leave something out. */
  function differBeside(before: ImageData, after: ImageData, scale: number) {
    const old = new Uint32Array(before.data.buffer);
    const isBeside = (at: number) =>
      Math.abs((at % width) + 0.5 - width / 2) > height / scale / 2 + 1 ||
      Math.abs(Math.floor(at / width) + 0.5 - height / 2) > width / scale / 2 + 1;
    return new Uint32Array(after.data.buffer).some((pixel, at) => pixel !== old[at] && isBeside(at));
  }

  function keepStroke({ picture, turned, scale }: DrawingState) {
    const drawn = redrawn(picture, (context, source) => {
      context.drawImage(source, 0, 0);
      drawTool(context);
    });
    // With what is drawn beside it, all of the screen is the picture.
    if (differBeside(picture, drawn, scale)) return keep(stateOf(drawn));
    const drawnTurned = redrawn(turned, (context, source) => {
      context.drawImage(source, 0, 0);
      turn(context, scale);
      drawTool(context);
    });
    keep({ picture: drawn, turned: drawnTurned, scale });
  }

  function endStroke() {
    if (points.length > 0 && shown.value) {
      if (tool.value === 'crop') crop(shown.value);
      else keepStroke(shown.value);
    }
    points = [];
  }

  return {
    canvas,
    size: { width, height },
    isChanged,
    canUndo: computed(() => step.value > 0),
    canRedo: computed(() => step.value < steps.value.length - 1),
    undo: () => go(-1),
    redo: () => go(1),
    save,
    drawnImage,
    flip,
    rotate,
    applyFilter,
    tool,
    pen,
    text,
    textSize,
    startStroke,
    moveStroke,
    endStroke,
  };
}

export type FrameEditor = ReturnType<typeof useFrameEditor>;
