/** Draws the animation that keyboards bring along: a heart that beats, and its glow that runs over the keys. */
import { writeFileSync } from 'node:fs';
import type { KeyRows } from '../src/records/deviceRecord.ts';
import { layout108 } from '../src/config/keyboards/layout108.ts';
import { layout84 } from '../src/config/keyboards/layout84.ts';
import { rgbToHex } from '../src/utils/colors.ts';
import { placeKeys } from '../src/components/keyboard/geometry.ts';

/** One beat: the size and the warmth of the heart, and how far and how strong its glow is by then. */
const beat = [
  { size: 0.84, warmth: 0.1, reach: 1.3, glow: 0.12 },
  { size: 0.96, warmth: 0.5, reach: 1.3, glow: 0.4 },
  { size: 0.9, warmth: 0.3, reach: 1.6, glow: 0.34 },
  { size: 1.1, warmth: 1, reach: 1.5, glow: 0.95 },
  { size: 1.04, warmth: 0.8, reach: 2.1, glow: 0.8 },
  { size: 0.98, warmth: 0.55, reach: 2.8, glow: 0.6 },
  { size: 0.93, warmth: 0.35, reach: 3.4, glow: 0.42 },
  { size: 0.89, warmth: 0.2, reach: 3.6, glow: 0.28 },
  { size: 0.86, warmth: 0.12, reach: 2.6, glow: 0.18 },
];

type Color = readonly [number, number, number];
const EMBER: Color = [12, 0, 3];
const GLOW: Color = [200, 34, 14];
const RED: Color = [228, 0, 26];
const FLAME: Color = [255, 78, 36];

const isInHeart = (x: number, y: number) => (x * x + y * y - 1) ** 3 <= x * x * y ** 3;

/** The size of the heart on whose edge a point lies. */
function heartThrough(x: number, y: number) {
  let [inner, outer] = [0, 50];
  while (outer - inner > 0.001) {
    const size = (inner + outer) / 2;
    if (isInHeart(x / size, y / size)) outer = size;
    else inner = size;
  }
  return outer;
}

const mix = (from: Color, to: Color, part: number) =>
  from.map((channel, i) => channel + (to[i]! - channel) * part) as unknown as Color;
const limit = (part: number) => Math.min(1, Math.max(0, part));

/** The notch of the heart lies on F6, above the middle of the letters. */
const NOTCH = 'F6';

function draw(id: string, rows: KeyRows) {
  const { height, boxes } = placeKeys(rows);
  const middles = boxes.flat().map((box) => ({ x: box.x + box.width / 2, y: box.y + box.height / 2 }));
  const notch = middles[rows.flat().findIndex(({ name }) => name === NOTCH)]!;
  const unit = height * 0.4;
  const points = middles.map(({ x, y }) => ({ x: (x - notch.x) / unit, y: (height * 0.5 - y) / unit }));
  const data = beat.flatMap(({ size, warmth, reach, glow }) =>
    points.map(({ x, y }) => {
      const heart = heartThrough(x, y);
      const inside = limit((size - heart) / 0.12 + 0.5);
      const around = mix(EMBER, GLOW, glow * Math.exp(-((Math.hypot(x, y) / reach) ** 2)));
      const [r, g, b] = mix(around, mix(RED, FLAME, warmth * limit(1.3 - heart)), inside).map(Math.round);
      return rgbToHex({ r: r!, g: g!, b: b! });
    }),
  );
  const cols = rows.map(({ length }) => length);
  const animation = { name: '爱心', text: 'gif_key_text2', gifId: id, speed: 87, data, cols };
  writeFileSync(
    new URL(`../public/assets/gif-lighting/${id}.json`, import.meta.url),
    JSON.stringify(animation),
  );
}

draw('heart_84', layout84);
draw('heart_108', layout108);
