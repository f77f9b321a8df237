import * as v from 'valibot';
import type { StoredFunction } from '@/utils/presetFunctions';

/** What a parameter's control gives: a number, a colour as "#rrggbb", a switch, or the value of an option. */
export type ParameterValue = number | string | boolean;
export type ParameterValues = Record<string, ParameterValue>;

const orNothing = <T extends v.GenericSchema>(schema: T) => v.fallback(v.optional(schema), undefined);

/** More than this would hold up whoever shows it. */
const shortText = v.pipe(v.string(), v.maxLength(500));
const shortList = <T extends v.GenericSchema>(item: T) => v.pipe(v.array(item), v.maxLength(100));
/** Characters of a whole preset, as text. */
const LONGEST_PRESET = 200_000;

const value = v.union([v.number(), shortText, v.boolean()]);

/** Only the key is required: whatever else is odd about a stranger's parameter costs it that part alone. */
const parameter = v.object({
  key: shortText,
  name: orNothing(shortText),
  type: orNothing(shortText),
  min: orNothing(v.number()),
  max: orNothing(v.number()),
  step: orNothing(v.pipe(v.number(), v.gtValue(0))),
  default: orNothing(value),
  options: orNothing(shortList(v.object({ label: shortText, value: v.union([v.number(), shortText]) }))),
});

const functionText = v.object({ __fn__: v.literal(true), body: v.string() });
const filled = v.pipe(
  shortText,
  v.check((text) => text.trim() !== ''),
);

/** A light script as it is kept: its functions are texts, and only the sandbox makes them run. */
const presetSchema = v.looseObject({
  id: filled,
  name: filled,
  icon: orNothing(shortText),
  description: orNothing(shortText),
  params: v.optional(shortList(parameter)),
  initialize: functionText,
  render: functionText,
  shutdown: functionText,
});

export type PresetParameter = v.InferOutput<typeof parameter>;

export interface AiLightingPreset {
  id: string;
  name: string;
  icon?: string | undefined;
  description?: string | undefined;
  params?: PresetParameter[] | undefined;
  initialize: StoredFunction;
  render: StoredFunction;
  shutdown: StoredFunction;
}

/** Takes a preset from outside or out of storage, if it is one and not too large. */
export function readPreset(stored: unknown): { preset?: AiLightingPreset; isTooLarge?: boolean } {
  if ((JSON.stringify(stored)?.length ?? 0) > LONGEST_PRESET) return { isTooLarge: true };
  const { success, output, issues } = v.safeParse(presetSchema, stored);
  return success ? { preset: output } : { isTooLarge: issues.some(({ type }) => type === 'max_length') };
}

function defaultOf({ type, default: given, options }: PresetParameter): ParameterValue {
  if (given !== undefined) return given;
  if (type === 'color') return '#000000';
  if (type === 'switch') return false;
  return (type === 'select' && options?.[0]?.value) || 0;
}

export const defaultValuesOf = ({ params = [] }: AiLightingPreset): ParameterValues =>
  Object.fromEntries(params.map((parameter) => [parameter.key, defaultOf(parameter)]));
