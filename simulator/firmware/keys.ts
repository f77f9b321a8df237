/** The switch matrix of the 84-key boards: runs of [first slot, key usages...] in the order of the rows. */
const runs = [
  [0, 41, 58, 59, 60, 61, 62, 63, 64, 65, 66, 67, 68, 69],
  [16, 53, 30, 31, 32, 33, 34, 35, 36, 37, 38, 39, 45, 46],
  [92, 42],
  [103, 73, 74, 75],
  [32, 43, 20, 26, 8, 21, 23, 28, 24, 12, 18, 19, 47, 48],
  [60, 49],
  [106, 76, 77, 78],
  [48, 57, 4, 22, 7, 9, 10, 11, 13, 14, 15, 51, 52],
  [76, 40],
  [64, 225, 29, 27, 6, 25, 5, 17, 16, 54, 55, 56, 229],
  [90, 82],
  [80, 224, 227, 226, 44, 230, 175, 101, 228, 80, 81],
  [91, 79],
];

/** Every key with its slot in the tables and what it types, row by row. */
export const matrix = runs.flatMap(([first = 0, ...usages]) =>
  usages.map((usage, index) => ({ slot: first + index, usage })),
);

type Slot = readonly [number, number, number, number];

const key = (usage: number): Slot => [2, 0, usage, 0];
const consumer = (usage: number): Slot => [3, usage & 0xff, usage >> 8, 0];

const VOLUME_UP = consumer(0xe9);
const VOLUME_DOWN = consumer(0xea);
const MUTE = consumer(0xe2);

function table(entries: (readonly [slot: number, action: Slot])[]) {
  const bytes = new Uint8Array(512);
  for (const [slot, action] of entries) bytes.set(action, slot * 4);
  return bytes;
}

export const factoryKeys = (hasKnob: boolean) =>
  table([
    ...matrix.map(({ slot, usage }) => [slot, key(usage)] as const),
    ...(hasKnob
      ? ([
          [13, VOLUME_UP],
          [14, VOLUME_DOWN],
          [15, MUTE],
        ] as const)
      : []),
  ]);

/** Esc resets, F1 to F9 steer the lights and lock the Windows key, F10 to F12 set the volume. */
export function factoryFnKeys(frameVersion: number) {
  const functions: Slot[] =
    frameVersion === 1
      ? [
          [0x90, 0x00, 0, 0],
          ...[0x3003, 0x3002, 0x3005, 0x3004, 0x3000, 0x3001, 0x3010, 0x3011, 0x1008].map((id): Slot => [
            0x80,
            0,
            id >> 8,
            id & 0xff,
          ]),
        ]
      : [1, 14, 13, 16, 15, 11, 12, 32, 17, 22].map((id): Slot => [13, 0, id >> 8, id & 0xff]);
  return table([...functions, MUTE, VOLUME_DOWN, VOLUME_UP].map((action, slot) => [slot, action]));
}

/** An Fn key without an action of its own does what the factory made it do, and says so when it is read. */
export function withFactoryFn(layer: Uint8Array, frameVersion: number) {
  const bytes = factoryFnKeys(frameVersion);
  for (let at = 0; at < layer.length; at += 4) {
    const slot = layer.subarray(at, at + 4);
    if (slot.some(Boolean)) bytes.set(slot, at);
  }
  return bytes;
}
