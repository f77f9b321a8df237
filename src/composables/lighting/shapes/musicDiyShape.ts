import * as v from 'valibot';

export const MUSIC_DIY_MAX_SHAPES = 20;

/** Where a shape lies: its centre and size, as parts of the keyboard's. */
export interface ShapeTransform {
  x: number;
  y: number;
  width: number;
  height: number;
}

const within = (min: number, max: number, initial: number) =>
  v.fallback(
    v.pipe(
      v.number(),
      v.transform((value) => Math.min(max, Math.max(min, value))),
    ),
    initial,
  );

const box = (width: number, height: number) =>
  v.fallback(
    v.object({ x: v.number(), y: v.number(), width: v.number(), height: v.number() }),
    (): ShapeTransform => ({ x: 0.5, y: 0.5, width, height }),
  );

const common = {
  id: v.string(),
  visible: v.fallback(v.boolean(), true),
  colorMode: v.fallback(v.picklist(['rgb', 'single']), 'rgb'),
  /** Of a shape in a single colour. */
  color: v.fallback(v.pipe(v.string(), v.hexColor()), '#ffffff'),
  /** How strongly the shape follows the sound, in per cent. */
  amplitude: v.fallback(v.number(), 100),
  transform: box(1, 1),
};
const side = v.fallback(v.picklist(['up', 'down', 'left', 'right']), 'up');

/** What is absent or unusable gets its first value; a kind that nobody knows is a block. */
const shapeSchema = v.union([
  v.object({
    ...common,
    type: v.literal('bar'),
    direction: side,
    count: within(1, 50, 36),
    /** In pixels, as far as the bars leave room for it. */
    spacing: within(0, 10, 4),
  }),
  v.object({
    ...common,
    type: v.literal('line'),
    direction: v.fallback(v.picklist(['horizontal', 'vertical']), 'horizontal'),
    /** In pixels. */
    thickness: within(1, 30, 12),
  }),
  v.object({
    ...common,
    type: v.literal('circle'),
    direction: v.fallback(v.literal('radial'), 'radial'),
    transform: box(0.36, 0.58),
  }),
  v.object({ ...common, type: v.fallback(v.literal('rect'), 'rect'), direction: side }),
]);

/** Something over the keys that moves with the music. */
export type MusicDiyShape = v.InferOutput<typeof shapeSchema>;
export type ShapeType = MusicDiyShape['type'];

/** Any settings of a shape; those that its kind doesn't have are ignored. */
export type ShapePatch = Partial<
  Omit<MusicDiyShape, 'id' | 'type' | 'direction'> & {
    direction: MusicDiyShape['direction'];
    count: number;
    spacing: number;
    thickness: number;
  }
>;

export const createMusicDiyShape = (type: ShapeType, id: string = crypto.randomUUID()) =>
  v.parse(shapeSchema, { type, id });

export const defaultShapes = () => [createMusicDiyShape('bar', 'default-bar')];

/** The usable shapes of a list, each with exactly what its kind has. */
export function normalizeMusicDiyShapes(list: unknown): MusicDiyShape[] {
  if (!Array.isArray(list)) return [];
  return list
    .flatMap((item) => {
      const shape = v.safeParse(shapeSchema, item);
      return shape.success ? shape.output : [];
    })
    .slice(0, MUSIC_DIY_MAX_SHAPES);
}
