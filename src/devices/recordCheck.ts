/*
 * Checks the parts of a device record that come from outside against the keyboard or mouse they
 * are meant for. The model's configuration and the device's own information give the limits, from
 * which a table of schemas is built, one for each part of the record. `checkRecord` runs the parts
 * through that table one by one, so a bad part is reported while the others are still taken. What
 * it hands back is the schemas' output, not the input: names may be cut, and keys are rebuilt from
 * the model's own list. Exported files are only taken apart here, without a look at the limits.
 */
import * as v from 'valibot';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { macroSizeOf, macroSlots } from '@/protocol/macroMemory';
import {
  byte,
  DKS_SLOTS,
  givenName,
  KEY_SLOTS,
  macroSchema,
  userKeySchema,
  whole,
  type DeviceInfo,
  type DeviceStorage,
  type KeyRows,
} from '@/records/deviceRecord';
import type { HeldDevice } from '@/store/heldDevice';

/** What fits one model, or at least the bytes that carry it to any device. */
interface Limits {
  brightness: number;
  speed: number;
  /** Of a key that the model has, in millimetres. */
  travel: number;
  /**
   * Highest x or y that a DPI level may have.
   */
  dpiSteps: number;
  /**
   * Room for the whole macro list together, in the unit of `macroSizeOf`.
   */
  macroSpace: number;
}

/**
 * Bounds every slot of the travel table, also those that belong to no key.
 */
const LONGEST_TRAVEL = 65.535;
const WORD = 0xffff;
/**
 * Replaces only the limits that vary by model. Layout, list lengths, macro places and unique
 * numbers are still checked with these.
 */
const widest: Limits = {
  brightness: 0xff,
  speed: 0xff,
  travel: LONGEST_TRAVEL,
  dpiSteps: WORD,
  macroSpace: WORD,
};

/** The deepest that any switch of the model goes. */
const travelOf = ({ maxTriggerTrip = 3.3, maxSensitivity = 3.3, axisList = [] } = {} as Performance) =>
  Math.max(maxTriggerTrip, maxSensitivity, ...axisList.map((axis) => axis.maxSensitivity ?? 3.3));
type Performance = NonNullable<KeyboardConfig['performanceConfig']>;

/**
 * A `maxBrightness` of 4 still gives 5, and one of 10 gives 10. A `maxDpiLevel` of 0 counts as not
 * told and falls back to the widest value, whereas a `macroSpaceSize` of 0 is taken at its word.
 */
const limitsOf = (config: KeyboardConfig | undefined, info: Partial<DeviceInfo>): Limits => ({
  // A new profile starts at 5 and 3, whatever the model's controls offer.
  brightness: Math.max(5, config?.lightingConfig?.maxBrightness ?? 0),
  speed: Math.max(5, config?.lightingConfig?.maxSpeed ?? 0),
  travel: travelOf(config?.performanceConfig),
  dpiSteps: info.maxDpiLevel || WORD,
  macroSpace: info.macroSpaceSize ?? WORD,
});

/**
 * Both DPI lists must have exactly this length and the current index stays below it, so the checks
 * can look up one list by a place in the other.
 */
const DPI_LEVELS = 8;

/**
 * The named fields are required; others may be there too, but have to be bytes as well.
 */
const bytes = (...fields: string[]) => v.objectWithRest(v.entriesFromList(fields, byte), byte);
/**
 * Takes fractions, unlike `whole`, which travels and the `lod` need.
 */
const upTo = (max: number) => v.pipe(v.number(), v.minValue(0), v.maxValue(max));
const listOf = <Schema extends v.GenericSchema>(length: number, item: Schema) =>
  v.pipe(v.array(item), v.length(length));
const isUnique = (numbers: number[]) => new Set(numbers).size === numbers.length;

/**
 * Fields other than these two are dropped.
 */
const key = v.object({ value: v.number(), userKey: v.optional(userKeySchema) });
type GivenKey = v.InferOutput<typeof key>;
/**
 * Comparing the joined values covers order and number at once: 4, 5 against 5, 4 differs, and so
 * does a list with a key missing.
 */
const isSameKeys = (given: GivenKey[], keys: { value: number }[]) =>
  given.map(({ value }) => value).join() === keys.map(({ value }) => value).join();
/**
 * Everything but the action comes from the model's key, so a file can't change what a key is. The
 * spread makes a new object, which leaves the configuration untouched.
 */
const withActions = <Key extends { userKey?: unknown }>(given: GivenKey[], keys: Key[]) =>
  keys.map((own, at) => {
    const key = { ...own, userKey: given[at]?.userKey };
    // A given key without an action also removes the one in the model's list, and the field goes
    // away instead of staying as undefined.
    if (!key.userKey) delete key.userKey;
    return key;
  });

/** Keys or buttons in the model's own order, which decides where an action goes. Of each only the action is taken. */
const keysLike = (keys: { value: number; userKey?: unknown }[]) =>
  v.pipe(
    v.array(key),
    v.check((given) => isSameKeys(given, keys), 'The keys are others'),
    v.transform((given) => withActions(given, keys)),
  );

/**
 * The number of rows is compared first, since the lookup of each row relies on it. The rebuilding
 * runs only once the layout has passed.
 */
const rowsLike = (rows: KeyRows) =>
  v.pipe(
    v.array(v.array(key)),
    v.check(
      (given) => given.length === rows.length && rows.every((row, at) => isSameKeys(given[at]!, row)),
      'The layout is another',
    ),
    v.transform((given) => rows.map((row, at) => withActions(given[at]!, row))),
  );

const macros = (slots: number, { macroSpace }: Limits) =>
  v.pipe(
    v.array(macroSchema(slots)),
    v.check((list) => isUnique(list.map(({ macroId }) => macroId)), 'Two macros have one number'),
    v.check((list) => macroSizeOf(list) <= macroSpace, 'The macros are larger than their memory'),
  );

/**
 * A key's `value` is also its slot in the table. With a limit of 3.4, a travel of 3.5 is refused
 * in the slot of a key but passes in an unused one, where a device may report anything up to the
 * longest travel.
 */
function travelTable({ keyList }: KeyboardConfig, { travel }: Limits) {
  const keys = new Set(keyList.flat().map(({ value }) => value));
  const fields = ['triggerKeyStroke', 'pressRT', 'releaseRT'] as const;
  const record = v.looseObject({
    axisType: byte,
    isWholeFast: v.boolean(),
    isRivuzadMode: v.boolean(),
    ...v.entriesFromList(fields, upTo(LONGEST_TRAVEL)),
  });
  return v.pipe(
    listOf(KEY_SLOTS, record),
    v.check(
      (table) => table.every((key, slot) => !keys.has(slot) || fields.every((field) => key[field] <= travel)),
      'A key can not go so deep',
    ),
  );
}

const states = listOf(4, whole(2));
/**
 * The place of a keystroke is its `index`, not its position, so the list may be short and in any
 * order, but no index may occur twice.
 */
const keystrokes = v.pipe(
  v.array(
    v.looseObject({
      index: whole(DKS_SLOTS - 1),
      ...v.entriesFromList(['makeValue1', 'makeValue2', 'breakValue1', 'breakValue2'], byte),
      ...v.entriesFromList(['action1', 'action2', 'action3', 'action4'], byte),
      ...v.entriesFromList(['action1States', 'action2States', 'action3States', 'action4States'], states),
    }),
  ),
  v.check((list) => isUnique(list.map(({ index }) => index)), 'Two keystrokes have one place'),
);

/** A key that was never set may have no record. */
const triggers = v.pipe(
  v.array(
    v.nullable(
      v.looseObject({
        isFastTrigger: v.boolean(),
        triggerPoint: whole(2),
        releasePoint: whole(2),
        axisType: byte,
      }),
    ),
  ),
  v.maxLength(KEY_SLOTS),
);

const rgb = v.object({ r: byte, g: byte, b: byte });

/**
 * The names have to be those of the record's fields, as `checkRecord` looks parts up by them. A
 * field without an entry here is neither reported nor passed on.
 */
function keyboardParts(config: KeyboardConfig, limits: Limits) {
  const light = v.objectWithRest(
    {
      ...v.entriesFromList(['mode', 'red', 'green', 'blue', 'colorMode'], byte),
      brightness: whole(limits.brightness),
      speed: whole(limits.speed),
    },
    byte,
  );
  // Both key layers share this schema, so the second must have the same layout as the first.
  const rows = rowsLike(config.keyList);
  const travel = travelTable(config, limits);
  return {
    keyList: rows,
    fnKeyList: rows,
    wheelKeys: keysLike(config.wheelKeys ?? []),
    gameModeInfo: v.record(v.string(), v.union([v.boolean(), upTo(WORD)])),
    ledEffect: light,
    lastEffectMode: byte,
    customLedData: listOf(KEY_SLOTS, bytes('red', 'green', 'blue')),
    lightBoxData: light,
    sideLightData: light,
    ledData: v.object({
      bgRGB: rgb,
      textRGB: rgb,
      ...v.entriesFromList(['type', 'mode', 'dotMatrixMode', 'brightness'], byte),
    }),
    macroDataList: macros(macroSlots.keyboard, limits),
    magneticAxisRT: travel,
    magneticAxisRTConfig: v.object({ currentModeName: givenName, customModeRT: v.optional(travel) }),
    magneticAxisDKS: keystrokes,
    triggerData: triggers,
    musicDiyConfig: v.object({ shapes: v.array(v.unknown()) }),
    aiLightingKeyboardLayout: v.object(
      v.entriesFromList(['x', 'y', 'width', 'height', 'rotation'], v.pipe(v.number(), v.finite())),
    ),
  };
}

/**
 * The two checks at the end compare fields with each other: the current level must be switched on,
 * and each level that is on needs x and y above 0. One that is off may hold zeros.
 */
const mouseSettings = ({ dpiSteps }: Limits) =>
  v.pipe(
    v.looseObject({
      ...v.entriesFromList(
        ['isMotionSync', 'isLineCorrection', 'isRippleCorrection'],
        v.optional(v.boolean()),
      ),
      isEsportsMode: v.optional(v.boolean()),
      ...v.entriesFromList(['distanceBoost', 'sleepTime', 'keyDelay', 'reportRate'], v.optional(byte)),
      wheelDirection: v.optional(byte),
      lod: v.optional(upTo(2.55)),
      currentDpiIndex: whole(DPI_LEVELS - 1),
      dpiSupport: listOf(DPI_LEVELS, whole(1)),
      dpiGroups: listOf(DPI_LEVELS, v.object({ x: whole(dpiSteps), y: whole(dpiSteps), ...rgb.entries })),
    }),
    v.check(
      ({ dpiSupport, currentDpiIndex }) => dpiSupport[currentDpiIndex] === 1,
      'The level is not in use',
    ),
    v.check(
      ({ dpiSupport, dpiGroups }) => dpiGroups.every(({ x, y }, at) => !dpiSupport[at] || (x > 0 && y > 0)),
      'A level in use has no sensitivity',
    ),
  );

type Parts = Partial<Record<keyof DeviceStorage, v.GenericSchema>>;

/**
 * A device with neither configuration gets no schemas, so nothing of its content is taken and no
 * fault is reported. For a mouse only the DPI and macro limits have an effect; its light is held
 * to bytes.
 */
function partsOf({ keyboardConfig, mouseConfig, record }: HeldDevice, isOwn: boolean): Parts {
  const limits = isOwn ? widest : limitsOf(keyboardConfig, record.value.deviceInfo);
  if (keyboardConfig) return keyboardParts(keyboardConfig, limits);
  if (!mouseConfig) return {};
  return {
    gameModeInfo: mouseSettings(limits),
    buttonList: keysLike(mouseConfig.buttonList),
    mouseLedEffect: bytes('mode', 'red', 'green', 'blue', 'colorMode', 'brightness', 'speed'),
    macroDataList: macros(macroSlots.mouse, limits),
  };
}

/**
 * The one check of what comes to a device's record from elsewhere than the device: each part whole, against what the
 * model can take. What this program has stored itself (`isOwn`) may hold whatever the device once told, also beyond
 * what the controls of its model offer.
 */
export function checkRecord(content: object, device: HeldDevice, { isOwn = false } = {}) {
  const sound: Partial<DeviceStorage> = {};
  const faults: { part: keyof DeviceStorage; message: string }[] = [];
  for (const [name, schema] of Object.entries(partsOf(device, isOwn))) {
    const part = name as keyof DeviceStorage;
    const value = (content as Partial<DeviceStorage>)[part];
    // A part that is absent is no fault. Null is not absent: it goes to the schema, which refuses
    // it.
    if (value === undefined) continue;
    const { success, output, issues } = v.safeParse(schema, value);
    // Only the first issue of a part is told, with its path, as in `magneticAxisRT.49.pressRT`; an
    // issue with the part as a whole has no path.
    if (success) Object.assign(sound, { [part]: output });
    else faults.push({ part, message: `${part}.${v.getDotPath(issues[0]) ?? ''}: ${issues[0].message}` });
  }
  return { sound, faults };
}

/**
 * Of the profile only the name is looked at, and an unusable one is replaced instead of failing
 * the file. All other fields are kept unchecked, so they still have to go through `checkRecord`.
 */
const exported = v.pipe(
  v.string(),
  v.parseJson(),
  v.object({
    deviceId: v.string(),
    profile: v.looseObject({
      profileName: v.optional(v.fallback(v.pipe(givenName, v.trim()), ''), ''),
    }),
  }),
);

/** Takes a profile file apart, whatever device it is for; throws when it is no such file. */
export const readExported = (text: string) => v.parse(exported, text);
