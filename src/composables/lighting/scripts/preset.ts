import * as v from 'valibot';
import type { StoredFunction } from '@/utils/presetFunctions';

/** What a parameter's control gives: a number, a colour as "#rrggbb", a switch, or the value of an option. */
export type ParameterValue = number | string | boolean;
export type ParameterValues = Record<string, ParameterValue>;

const orNothing = <T extends v.GenericSchema>(schema: T) => v.fallback(v.optional(schema), undefined);
const value = v.union([v.number(), v.string(), v.boolean()]);

/** Only the key is required: whatever else is odd about a stranger's parameter costs it that part alone. */
const parameter = v.object({
  key: v.string(),
  name: orNothing(v.string()),
  type: orNothing(v.string()),
  min: orNothing(v.number()),
  max: orNothing(v.number()),
  step: orNothing(v.pipe(v.number(), v.gtValue(0))),
  default: orNothing(value),
  options: orNothing(v.array(v.object({ label: v.string(), value: v.union([v.number(), v.string()]) }))),
});

const functionText = v.object({ __fn__: v.literal(true), body: v.string() });
const filled = v.pipe(
  v.string(),
  v.check((text) => text.trim() !== ''),
);

/** A light script as it is kept: its functions are texts, and only the sandbox makes them run. */
const presetSchema = v.looseObject({
  id: filled,
  name: filled,
  icon: orNothing(v.string()),
  description: orNothing(v.string()),
  params: v.optional(v.array(parameter)),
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

/** Takes a preset from outside or out of storage, if it is one. */
export function readPreset(stored: unknown): AiLightingPreset | undefined {
  const { success, output } = v.safeParse(presetSchema, stored);
  return success ? output : undefined;
}

function defaultOf({ type, default: given, options }: PresetParameter): ParameterValue {
  if (given !== undefined) return given;
  if (type === 'color') return '#000000';
  if (type === 'switch') return false;
  return (type === 'select' && options?.[0]?.value) || 0;
}

export const defaultValuesOf = ({ params = [] }: AiLightingPreset): ParameterValues =>
  Object.fromEntries(params.map((parameter) => [parameter.key, defaultOf(parameter)]));
