/*
 * Edits one frame as a list of whole states, through which undo and redo step. A stroke is
 * collected from the pointer's points and only previewed on the visible canvas; when it ends, it
 * is painted on a copy of the picture, which becomes the next state. A state holds the picture
 * upright and turned, so a change has to bring both along, together with place and scale. Opening
 * another frame empties the list, while saving keeps it.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';
import { useUnsavedWork } from '@/shell/unsavedWork';
import { fitInto, loadImage } from '@/utils/gif/tftFrames';
import { drawingTools, type Pen, type Point } from './drawing';
import type { TftLibrary } from './useTftLibrary';
import type { TftScreen } from './tftScreen';

/** More steps back than anyone remembers. */
const MAX_STEPS = 50;

interface Place {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Both ways up of a picture are kept and drawn on: made from one another, they would shrink with every turn. */
interface DrawingState {
  picture: ImageData;
  /** Where the picture lies on the screen: what is beside it stays black. */
  place: Place;
  /** After a quarter turn, by which it grows to `scale`. */
  turned: ImageData;
  scale: number;
}

type Draw = (context: CanvasRenderingContext2D, picture: HTMLCanvasElement) => void;

/**
 * The odd last member lets any tool name through, while editors still suggest the two that are
 * written out.
 */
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
  // Needs a mounted canvas. It gives the same context at every call, so pen settings stay on it
  // from one preview to the next.
  const contextOf = () => canvas.value!.getContext('2d', { willReadFrequently: true })!;
  /** Every state of the drawing, and which of them is shown. */
  const steps = shallowRef<DrawingState[]>([]);
  const step = ref(-1);
  const shown = computed(() => steps.value[step.value]);
  const { isChanged, markSaved } = useUnsavedWork(() => [shown.value]);

  // Putting pixels ignores whatever style a preview left on the context, and replaces all that it
  // painted.
  const show = () => shown.value && contextOf().putImageData(shown.value.picture, 0, 0);

  function keep(state: DrawingState) {
    // States after the shown one are dropped, so a change after an undo ends the redo. With 50
    // states kept, the oldest falls out and the step stays at 49.
    steps.value = [...steps.value.slice(0, step.value + 1), state].slice(-MAX_STEPS);
    step.value = steps.value.length - 1;
    show();
  }

  function go(by: 1 | -1) {
    // Beyond either end there is no state, and the step stays where it is.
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
    // After a save the frame has a new address in the same place. It is the drawing's own, so it
    // isn't read again and the steps back remain.
    if (openedPlace === place.value && address && ownPictures.has(address)) return;
    openedPlace = place.value;
    steps.value = [];
    markSaved();
    if (!address || !canvas.value) return;
    const picture = await loadImage(address);
    // Another frame may have been chosen while the picture loaded. The tuple in `place` is made
    // anew whenever the canvas, the animation or the frame changes, so comparing its identity is
    // enough.
    if (openedPlace !== place.value || addressOf() !== address) return;
    ownPictures.clear();
    ownPictures.add(address);
    const context = contextOf();
    context.clearRect(0, 0, width, height);
    context.drawImage(picture, 0, 0, width, height);
    // A frame that was saved here gets back both its ways up and its place; any other counts as
    // filling the screen.
    steps.value = [savedStates.get(address) ?? stateOf(context.getImageData(0, 0, width, height))];
    step.value = 0;
    markSaved();
  }
  // Runs after the page is updated, when the canvas is already there.
  watch([place, addressOf], () => void open(), { flush: 'post' });

  async function save() {
    const image = currentImage.value;
    // Index and state are taken before the waiting below, as the user may go on to another frame
    // or draw meanwhile.
    const index = frameIndex.value;
    const state = shown.value;
    if (!image || !state) return;
    const dataUrl = canvas.value!.toDataURL('image/png');
    // Has to come before the frames change: the watcher would otherwise take the new address for a
    // foreign picture and drop all steps.
    ownPictures.add(dataUrl);
    savedStates.set(dataUrl, state);
    const isKept = await changeFrames(image, (list) => list.with(index, { ...list[index]!, dataUrl }));
    // What was written is marked, not what is shown by now, so that a stroke made while waiting
    // doesn't pass for saved. If another frame was opened, the state is no longer in the list.
    if (isKept && steps.value.includes(state)) markSaved([state]);
  }

  /** The chosen animation as it is drawn, saved or not. */
  function drawnImage() {
    const image = currentImage.value;
    if (!image || !isChanged.value) return image;
    // Frame and list are copied, so the library's own animation stays as it was.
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
    // The pixels go through a canvas of their own because `putImageData` heeds no transform, clip
    // or filter, whereas `drawImage` does.
    const source = createContext();
    source.putImageData(picture, 0, 0);
    // Being new for each call, the context carries no clip, turn or filter over to the next
    // change.
    const context = createContext();
    context.fillRect(0, 0, width, height);
    draw(context, source.canvas);
    return context.getImageData(0, 0, width, height);
  }

  /** What is drawn next comes a quarter turn clockwise about the middle. */
  const turn = (context: CanvasRenderingContext2D, scale: number) =>
    context.transform(0, scale, -scale, 0, (width + scale * height) / 2, (height - scale * width) / 2);

  /** Where a turn brings what lies at a place. */
  const turnedPlace = ({ left, top, ...size }: Place, scale: number): Place => ({
    left: (width + scale * height) / 2 - scale * (top + size.height),
    top: (height - scale * width) / 2 + scale * left,
    width: scale * size.height,
    height: scale * size.width,
  });

  /** Begins with a picture that fills the screen, or a place in its middle. */
  function stateOf(picture: ImageData, place: Place = { left: 0, top: 0, width, height }): DrawingState {
    // The largest scale at which the turned place still fits. On a screen of 160 by 80, a full
    // picture gets min(160 / 80, 80 / 160) = 0.5 and stands 40 by 80 in the middle, 60 from the
    // left.
    const scale = Math.min(width / place.height, height / place.width);
    const turned = redrawn(picture, (context, source) => {
      turn(context, scale);
      context.drawImage(source, 0, 0);
    });
    return { picture, place, turned, scale };
  }

  const mirror =
    (x: 1 | -1, y: 1 | -1): Draw =>
    (context, picture) => {
      // A negative scale draws to the left or upwards, so the origin first moves to the opposite
      // edge.
      context.translate(x < 0 ? width : 0, y < 0 ? height : 0);
      context.scale(x, y);
      context.drawImage(picture, 0, 0);
    };

  const mirroredPlace = ({ left, top, ...size }: Place, x: 1 | -1, y: 1 | -1): Place => ({
    left: x < 0 ? width - left - size.width : left,
    top: y < 0 ? height - top - size.height : top,
    ...size,
  });

  function flip(x: 1 | -1, y: 1 | -1) {
    if (!shown.value) return;
    const { picture, place, turned, scale } = shown.value;
    // On its side the picture has its axes exchanged: what is flipped left to right here is
    // flipped top to bottom there, hence `mirror(y, x)`.
    keep({
      picture: redrawn(picture, mirror(x, y)),
      place: mirroredPlace(place, x, y),
      turned: redrawn(turned, mirror(y, x)),
      scale,
    });
  }

  function rotate() {
    if (!shown.value) return;
    const { picture, place, turned, scale } = shown.value;
    // Nothing is scaled again: the turned picture moves up, and the next turn is the present one
    // upside down, as two quarter turns make a half. The scale is inverted, from 0.5 to 2, and
    // four turns lead back to the beginning.
    keep({
      picture: turned,
      place: turnedPlace(place, scale),
      turned: redrawn(picture, mirror(-1, -1)),
      scale: 1 / scale,
    });
  }

  /** Limits what is drawn to a place: what is beside it stays black. */
  function clipTo(context: CanvasRenderingContext2D, place: Place) {
    // A turn can leave fractions, and a clip between two pixels would blend its edge. The far
    // edges are rounded as sums: left 10.4 and width 20.4 end at 31, not at 10 + 20.
    const [left, top] = [Math.round(place.left), Math.round(place.top)];
    const [right, bottom] = [Math.round(place.left + place.width), Math.round(place.top + place.height)];
    context.beginPath();
    context.rect(left, top, right - left, bottom - top);
    context.clip();
  }

  function applyFilter(filter: string) {
    if (!shown.value) return;
    const { picture, place, turned, scale } = shown.value;
    const filtered = (image: ImageData, imagePlace: Place) =>
      redrawn(image, (context, source) => {
        // Without the clip, a filter such as `invert(1)` would make the black sides white.
        clipTo(context, imagePlace);
        context.filter = filter;
        context.drawImage(source, 0, 0);
      });
    keep({
      picture: filtered(picture, place),
      place,
      turned: filtered(turned, turnedPlace(place, scale)),
      scale,
    });
  }

  // --- Drawing -------------------------------------------------------------------------------------------------
  const tool = ref<FrameTool>('draw');
  const pen = reactive<Pen>({ color: '#ffffff', width: 3, isFilled: false });
  const text = ref('');
  const textSize = ref(24);
  // Empty means that no stroke is under way, which is how moves without a start are told apart.
  let points: Point[] = [];

  // The corners may come in any order and lie outside: (50, 70) and (-5, 20) give left 0, top 20,
  // right 50, bottom 70. With both beyond the same edge, right can fall below left; `crop` refuses
  // such a box as too small.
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
    // A line tool is stroked even when the pen is set to fill.
    if (pen.isFilled && !drawn.isLine) context.fill(path);
    else context.stroke(path);
  }

  function drawText(context: CanvasRenderingContext2D) {
    // Text follows the pointer: it starts at the last point and is centred on it in height.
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
    // Puts back the bright pixels of the box over the shade, replacing instead of blending.
    context.putImageData(shown.value!.picture, 0, 0, left, top, right - left, bottom - top);
  }

  function preview() {
    // Each move begins from the kept picture, so that earlier previews don't pile up.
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

  function crop({ picture, place: before }: DrawingState) {
    const { left, top, right, bottom } = boxOf(points[0]!, points.at(-1)!);
    const [cropWidth, cropHeight] = [right - left, bottom - top];
    // So small a box counts as a slip; showing the state again removes the crop frame.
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
    // Black sides that were left on stay sides.
    const [growthX, growthY] = [place.width / cropWidth, place.height / cropHeight];
    // Only the part of the picture inside the box counts. With a picture from 60 to 100 and a box
    // from 40 to 120, it begins at 60 and is 40 wide, before growing with the crop.
    const [partLeft, partTop] = [Math.max(left, before.left), Math.max(top, before.top)];
    const part = {
      left: place.left + (partLeft - left) * growthX,
      top: place.top + (partTop - top) * growthY,
      width: Math.max(0, Math.min(right, before.left + before.width) - partLeft) * growthX,
      height: Math.max(0, Math.min(bottom, before.top + before.height) - partTop) * growthY,
    };
    // The turned copy is made from the whole crop, which lies in the middle as `stateOf` needs;
    // the place then tells the picture from its black sides.
    keep({ ...stateOf(cropped, place), place: part });
  }

  /** A place with all that differs between two pictures. */
  function placeWith(place: Place, before: ImageData, after: ImageData): Place {
    // Seen as 32-bit numbers, all four channels of a pixel are compared at once.
    const old = new Uint32Array(before.data.buffer);
    let { left, top } = place;
    let [right, bottom] = [left + place.width, top + place.height];
    new Uint32Array(after.data.buffer).forEach((pixel, at) => {
      if (pixel === old[at]) return;
      // With a width of 160, index 325 is x 5, y 2. Right and bottom lie one past the pixel, hence
      // the + 1 below.
      const [x, y] = [at % width, Math.floor(at / width)];
      [left, top] = [Math.min(left, x), Math.min(top, y)];
      [right, bottom] = [Math.max(right, x + 1), Math.max(bottom, y + 1)];
    });
    return { left, top, width: right - left, height: bottom - top };
  }

  function keepStroke({ picture, place, turned, scale }: DrawingState) {
    const drawn = redrawn(picture, (context, source) => {
      context.drawImage(source, 0, 0);
      drawTool(context);
    });
    const grown = placeWith(place, picture, drawn);
    // On 160 by 80, a picture from 60 to 100 with scale 2 fills the screen when turned. A stroke
    // out to x 10 widens its place to 90, and the turned top falls to -100: cut off.
    const { left, top, ...size } = turnedPlace(grown, scale);
    // A pixel over the edge, which a turn brings to `scale`, isn't missed.
    const isCutOff =
      Math.min(left, top) < -scale || left + size.width > width + scale || top + size.height > height + scale;
    // All that was drawn has to stay on the screen in a turn.
    if (isCutOff) return keep({ ...stateOf(drawn), place: grown });
    const drawnTurned = redrawn(turned, (context, source) => {
      context.drawImage(source, 0, 0);
      // The old pixels are already turned, so only the stroke gets the transform. Drawn anew as a
      // path, it stays sharp at any scale.
      turn(context, scale);
      drawTool(context);
    });
    keep({ picture: drawn, place: grown, turned: drawnTurned, scale });
  }

  function endStroke() {
    if (points.length > 0 && shown.value) {
      if (tool.value === 'crop') crop(shown.value);
      else keepStroke(shown.value);
    }
    // Cleared last, as cropping and drawing still read the points.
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
