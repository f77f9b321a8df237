/*
 * Writes one macro to a JSON file and checks such a file when it is read back, with one schema
 * that describes both directions.
 */
import * as v from 'valibot';
import { givenName } from '@/records/deviceRecord';
import { KEY_ACTION, mouseActions } from '@/protocol/macroMemory';
import { exportJsonFile } from '@/shell/files';
import type { MacroItem, MacroStep } from './deviceMacros';

/** The device keeps delays in 16 bits. */
const LONGEST_DELAY = 0xffff;

/**
 * A `value` outside 0 to 255 makes the whole file fail, while a long delay is only cut: 12.6
 * becomes 13 and 70000 becomes 65535.
 */
const step = v.object({
  name: givenName,
  text: v.optional(v.string() as v.GenericSchema<MacroStep['text']>, ''),
  actionType: v.pipe(v.number(), v.values([...mouseActions, KEY_ACTION])),
  value: v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(0xff)),
  isPress: v.boolean(),
  delay: v.pipe(
    v.number(),
    v.minValue(0),
    v.transform((delay) => Math.min(LONGEST_DELAY, Math.round(delay))),
  ),
});

/** One macro as a file of its own. */
const macroFile = v.object({
  timestamp: v.number(),
  id: v.number(),
  name: v.pipe(
    givenName,
    v.check((name) => name.trim() !== ''),
  ),
  actions: v.optional(v.array(step), []),
});
/**
 * The input type, since files are written before the schema fills in defaults or rounds delays.
 */
type MacroFile = v.InferInput<typeof macroFile>;

/** Throws when the content is no macro. */
export const readMacroFile = (content: unknown) => v.parse(macroFile, content);

export const saveMacroFile = ({ id, name, actions }: MacroItem) =>
  exportJsonFile({ timestamp: Date.now(), id, name, actions } satisfies MacroFile, name);
