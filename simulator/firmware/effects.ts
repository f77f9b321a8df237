/** How the effects of the key lights look, as good as a picture of them has to be. */
import { placeKeys } from '../../src/components/keyboard/geometry';
import { layout84 } from '../../src/config/keyboards/layout84';

/** A key's place, from 0 to 1 across and down, and numbers of its own. */
interface Place {
  slot: number;
  x: number;
  y: number;
  /** In the order of the rows, from 0 to 1. */
  order: number;
  chance: number;
}

interface Light {
  /** From 0 to 1. */
  light?: number;
  /** The same, of a single colour alone: a colourful effect shows its shape in its hues. */
  shade?: number;
  /** Of a colourful effect, in turns of the colour circle. */
  hue: number;
  /** In the effect's second colour. */
  isSecond?: boolean;
}

/** The light of a key at a time; `turn` is 1, or -1 against the usual direction, `kind` a choice that few have. */
type Effect = (key: Place, time: number, turn: number, kind: number) => Light;

const chanceOf = (seed: number) => Math.abs(Math.sin(seed * 12.9898 + 4.1) * 43_758.5453) % 1;

const { boxes, width, height } = placeKeys(layout84);
const keys = layout84.flat().map(({ value }, index, all): Place => {
  const box = boxes.flat()[index]!;
  return {
    slot: value,
    x: (box.x + box.width / 2) / width,
    y: (box.y + box.height / 2) / height,
    order: index / all.length,
    chance: chanceOf(value),
  };
});
const places = new Map(keys.map((key) => [key.slot, key]));

const part = (value: number) => value - Math.floor(value);
const wave = (phase: number) => 0.5 + 0.5 * Math.cos(2 * Math.PI * phase);
/** Bright at the start of each turn, then fading. */
const trail = (phase: number) => Math.max(0, 1 - 2.5 * part(phase));
const near = (distance: number, reach: number) => Math.max(0, 1 - Math.abs(distance) / reach);
const distance = (a: Pick<Place, 'x' | 'y'>, b: Pick<Place, 'x' | 'y'>) =>
  Math.hypot(a.x - b.x, (a.y - b.y) / 3);
const MIDDLE = { x: 0.5, y: 0.5 };

/** Somebody types: the keys that went down last, with the time since. */
const pressesAt = (time: number) =>
  [0, 1, 2].map((back) => {
    const press = Math.floor(time) - back;
    return { key: keys[Math.floor(chanceOf(press) * keys.length)]!, age: time - press };
  });
const afterPress =
  (lightOf: (key: Place, pressed: Place, age: number) => number): Effect =>
  (key, time) => ({
    light: Math.max(...pressesAt(time).map(({ key: pressed, age }) => lightOf(key, pressed, age))),
    hue: key.x + time / 8,
  });
const isSame = (key: Place, pressed: Place) => Number(key === pressed);

const still: Effect = ({ x }) => ({ hue: x });
const breathing: Effect = (_, time) => ({ light: wave(time / 4), hue: Math.floor(time / 4 + 0.5) / 7 });
const flowing =
  (along: (key: Place) => number): Effect =>
  (key, time, turn) => {
    const phase = along(key) - (turn * time) / 4;
    return { shade: 0.15 + 0.85 * wave(phase), hue: phase };
  };
const falling =
  (wind: number): Effect =>
  ({ x, y }, time, turn) => {
    const column = Math.round(x * 16 + turn * wind * y);
    return { light: trail(time / 3 - y * 0.7 + chanceOf(column)), hue: chanceOf(column + 50) };
  };

const [HEART, BACKGROUND, BOTH] = [0, 1, 2];
/** A heart before a background: one of them breathes, or both, or none. */
const heart: Effect = ({ x, y }, time, _, kind) => {
  const [across, up] = [5 * (x - 0.45), 2.6 * (0.55 - y)];
  const isHeart = (across ** 2 + up ** 2 - 1) ** 3 < across ** 2 * up ** 3;
  const isBreathing = kind === BOTH || kind === (isHeart ? HEART : BACKGROUND);
  return { light: isBreathing ? wave(time / 4) : 1, hue: isHeart ? 0 : 0.6, isSecond: !isHeart };
};

const effects: Record<number, Effect> = {
  1: still,
  2: afterPress((key, pressed, age) => isSame(key, pressed) * Math.max(0, 1 - age / 2)),
  3: (key, time) => {
    const isPressed = pressesAt(time).some(({ key: pressed, age }) => key === pressed && age < 1);
    return { light: Number(!isPressed), hue: key.x };
  },
  4: ({ chance }, time) => ({ light: wave(time / 4 + chance) ** 4, hue: chance }),
  5: falling(0),
  6: ({ chance }, time) => ({ hue: chanceOf(chance * 99 + Math.floor(time / 2 + chance)) }),
  7: breathing,
  8: (_, time) => ({ hue: time / 10 }),
  9: flowing((key) => 2 * distance(key, MIDDLE)),
  10: flowing(({ y }) => y),
  11: flowing(({ x }) => x),
  12: ({ x, y }, time, turn) => ({
    light: near(y - 0.5 - 0.4 * Math.sin(2 * Math.PI * (x - (turn * time) / 4)), 0.35),
    hue: x,
  }),
  13: afterPress(
    (key, pressed, age) => Number(key.y === pressed.y) * near(key.x - pressed.x, age) * (1 - age / 3),
  ),
  14: afterPress(
    (key, pressed, age) => Number(key.y === pressed.y) * near(Math.abs(key.x - pressed.x) - age / 2, 0.1),
  ),
  15: afterPress((key, pressed, age) => near(distance(key, pressed) - age / 3, 0.08)),
  16: ({ order }, time, turn) => ({ light: trail((turn * time) / 6 - order), hue: order }),
  17: flowing(({ x, y }) => Math.abs(x - 0.5) + y / 2),
  18: falling(3),
  19: ({ x }, time) => ({ light: near(x - Math.abs(2 * part(time / 6) - 1), 0.2), hue: x }),
  23: flowing(({ x, y }) => Math.atan2((y - 0.5) / 3, x - 0.5) / (2 * Math.PI)),
  24: (key, time) => flowing(({ x }) => Math.abs(x - 0.5))(key, time, -1, 0),
  25: flowing(({ x, y }) => x + y / 2),
  26: ({ x, y }, time) => ({ light: Number(y > 0.5 + 0.4 * Math.sin(time + 3 * x)), hue: x + time / 10 }),
  27: ({ x }, time) => ({ light: wave(time / 4 + x / 3), hue: x }),
  29: breathing,
  30: (_, time) => ({ hue: time / 20 }),
  31: flowing(({ y }) => y),
  32: breathing,
  33: flowing(({ x, y }) => x - y / 2),
  254: heart,
};
/** Against the usual way: to the left, and up. */
const BACKWARDS = [1, 2];

/** The light of a key under an effect, with the time in seconds at the middle speed. */
export function lightAt(
  slot: number,
  [mode, direction, kind]: [number, number, number],
  time: number,
): Light {
  const place = places.get(slot);
  const turn = BACKWARDS.includes(direction) ? -1 : 1;
  return place ? (effects[mode] ?? still)(place, time, turn, kind) : { hue: 0 };
}
