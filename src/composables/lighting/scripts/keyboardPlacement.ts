/** Points and directions; y points down. */
export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** How a keyboard of some natural size lies over a picture: its centre, its stretch and its turn in degrees. */
export interface Placement {
  position: Point;
  scale: number;
  scaleY: number;
  rotation: number;
}

/** The same as it is kept: the shown size in place of the stretch. */
export interface KeyboardLayout extends Point, Size {
  rotation: number;
}

/** The part of the picture that stays free around a keyboard that was never moved. */
const MARGIN = 40;
const SAME_SCALE = 0.001;

const clampScale = (scale: number) => Math.min(Math.max(scale, 0.1), 3);
const round = (value: number) => Math.round(value * 100) / 100;

export const isProportional = ({ scale, scaleY }: Placement) => Math.abs(scale - scaleY) < SAME_SCALE;

/** Turns a point around the origin. */
export function turn({ x, y }: Point, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

export function fitKeyboard(natural: Size, area: Size): Placement {
  const free = (side: 'width' | 'height') => (area[side] - 2 * MARGIN) / natural[side];
  const scale = Math.min(free('width'), free('height'), 1);
  return { position: { x: area.width / 2, y: area.height / 2 }, scale, scaleY: scale, rotation: 0 };
}

/** Keeps the unturned keyboard inside the area; one that is larger starts at its upper left corner. */
export function keepInside(placement: Placement, natural: Size, area: Size): Placement {
  const within = (center: number, length: number, room: number) =>
    Math.max(length / 2, Math.min(center, room - length / 2));
  const { position, scale, scaleY } = placement;
  return {
    ...placement,
    position: {
      x: within(position.x, natural.width * scale, area.width),
      y: within(position.y, natural.height * scaleY, area.height),
    },
  };
}

export function readLayout(
  { x, y, width, height, rotation }: KeyboardLayout,
  natural: Size,
  area: Size,
): Placement {
  const scale = clampScale(width / natural.width);
  const scaleY = clampScale(height / natural.height);
  return keepInside({ position: { x, y }, scale, scaleY, rotation }, natural, area);
}

export const toLayout = (
  { position, scale, scaleY, rotation }: Placement,
  natural: Size,
): KeyboardLayout => ({
  x: round(position.x),
  y: round(position.y),
  width: round(natural.width * scale),
  height: round(natural.height * scaleY),
  rotation: round(rotation),
});

/**
 * Stretches the keyboard by one of its edges or corners, `side` (0 or ±1 each way), which the pointer has moved by
 * `moved`. The side across stays where it is, and the turned keyboard grows no further than the edge of the area.
 */
export function stretchKeyboard(
  start: Placement,
  side: Point,
  moved: Point,
  isLocked: boolean,
  natural: Size,
  area: Size,
): Placement {
  const pulled = turn(moved, -start.rotation);
  const outward = { x: pulled.x * side.x, y: pulled.y * side.y };
  let scale = side.x ? clampScale(start.scale + outward.x / natural.width) : start.scale;
  let scaleY = side.y ? clampScale(start.scaleY + outward.y / natural.height) : start.scaleY;
  if (isLocked) {
    const longest = Math.max(natural.width, natural.height);
    if (side.x && side.y) scale = clampScale(start.scale + (outward.x + outward.y) / 2 / longest);
    scale = scaleY = side.x ? scale : scaleY;
  }

  /** From the keyboard's centre to the side that is pulled. */
  const reach = (scale: number, scaleY: number) =>
    turn(
      { x: (side.x * natural.width * scale) / 2, y: (side.y * natural.height * scaleY) / 2 },
      start.rotation,
    );
  const toStart = reach(start.scale, start.scaleY);
  const anchor = { x: start.position.x - toStart.x, y: start.position.y - toStart.y };

  /** The keyboard on a part of its way from the start to the wanted size. */
  function at(part: number): Placement {
    const grown = {
      scale: start.scale + part * (scale - start.scale),
      scaleY: start.scaleY + part * (scaleY - start.scaleY),
    };
    const toCenter = reach(grown.scale, grown.scaleY);
    return {
      ...start,
      ...grown,
      position: { x: anchor.x + toCenter.x, y: anchor.y + toCenter.y },
    };
  }

  function fits({ position, scale, scaleY, rotation }: Placement) {
    const corner = { x: (natural.width * scale) / 2, y: (natural.height * scaleY) / 2 };
    const corners = [turn(corner, rotation), turn({ x: corner.x, y: -corner.y }, rotation)];
    const width = Math.max(...corners.map(({ x }) => Math.abs(x)));
    const height = Math.max(...corners.map(({ y }) => Math.abs(y)));
    // A keyboard that lies at the edge fits in spite of rounding.
    const room = 1e-6;
    return (
      position.x - width >= -room &&
      position.y - height >= -room &&
      position.x + width <= area.width + room &&
      position.y + height <= area.height + room
    );
  }

  if (fits(at(1))) return at(1);
  if (!fits(start)) return start;
  let [fitting, tooLarge] = [0, 1];
  for (let step = 0; step < 20; step++) {
    const middle = (fitting + tooLarge) / 2;
    if (fits(at(middle))) fitting = middle;
    else tooLarge = middle;
  }
  return at(fitting);
}
