import * as v from 'valibot';
import { userKeySchema, type DeviceStorage } from '@/records/deviceRecord';

/** Fields that have to be numbers; the others of a record may differ from one program version to the next. */
const numbers = (...fields: string[]) => v.looseObject(v.entriesFromList(fields, v.number()));

const keys = v.array(v.looseObject({ value: v.number(), userKey: v.optional(userKeySchema) }));
const areaLight = numbers('mode', 'red', 'green', 'blue', 'colorMode', 'brightness', 'speed');
const states = v.array(v.number());

/** The parts of a record that a file may bring. */
const parts = {
  protocol: v.string(),
  gameModeInfo: v.looseObject({}),
  keyList: v.array(keys),
  fnKeyList: v.array(keys),
  wheelKeys: keys,
  buttonList: keys,
  ledEffect: numbers('mode', 'red', 'green', 'blue', 'colorMode', 'brightness', 'speed', 'direction'),
  customLedData: v.array(numbers('red', 'green', 'blue')),
  lightBoxData: areaLight,
  sideLightData: areaLight,
  mouseLedEffect: areaLight,
  ledData: numbers('type', 'mode', 'dotMatrixMode', 'brightness'),
  macroDataList: v.array(
    v.looseObject({ macroId: v.number(), actions: v.array(numbers('actionType', 'keyCode', 'delay')) }),
  ),
  magneticAxisRT: v.array(numbers('axisType', 'triggerKeyStroke', 'pressRT', 'releaseRT')),
  magneticAxisRTConfig: v.looseObject({ currentModeName: v.string() }),
  magneticAxisDKS: v.array(
    v.looseObject({
      ...numbers('index', 'action1', 'action2', 'action3', 'action4').entries,
      ...v.entriesFromList(['action1States', 'action2States', 'action3States', 'action4States'], states),
    }),
  ),
  triggerData: v.array(numbers('triggerPoint', 'releasePoint', 'axisType')),
  musicDiyConfig: v.looseObject({ shapes: v.array(v.unknown()) }),
  aiLightingKeyboardLayout: numbers('x', 'y', 'width', 'height', 'rotation'),
} satisfies Partial<Record<keyof DeviceStorage, v.GenericSchema>>;

/** What every profile file is, whatever device it is for. */
export const fileSchema = v.object({ deviceId: v.string(), profile: v.looseObject({}) });

export const profileSchema = v.object({
  ...v.partial(v.object(parts)).entries,
  profileName: v.fallback(v.pipe(v.string(), v.trim()), ''),
});

const DPI_LEVELS = 8;
const levels = <Schema extends v.GenericSchema>(level: Schema) =>
  v.pipe(v.array(level), v.length(DPI_LEVELS));

/** Nothing of a mouse works without its sensitivity levels and its buttons. */
export const mouseProfileSchema = v.object({
  ...profileSchema.entries,
  gameModeInfo: v.looseObject({
    currentDpiIndex: v.number(),
    dpiSupport: levels(v.number()),
    dpiGroups: levels(numbers('x', 'y', 'r', 'g', 'b')),
  }),
  buttonList: keys,
});
