import type { TextKey } from '@/locales/textKey';
import { serializeFunctions } from '@/utils/presetFunctions';
import type { AiLightingPreset, ParameterValue, PresetParameter } from './preset';

export interface RenderContext {
  canvas2d: OffscreenCanvasRenderingContext2D;
  width: number;
  height: number;
}

/** Milliseconds since the frame before, and since the first one. */
interface FrameTiming {
  deltaTime: number;
  elapsedTime: number;
}

/** What a light script does; each function stands alone, as it is sent to the sandbox as text. */
export interface LightScript<Values, State> {
  initialize: (context: RenderContext, values: Values) => State;
  render: (context: RenderContext, state: State, timing: FrameTiming, values: Values) => void;
  shutdown: (context: RenderContext, state: State) => void;
}

type Texts = { name: TextKey };
type BuiltInParameter<Key> = Omit<PresetParameter, 'key' | 'name' | 'default'> &
  Texts & { key: Key; default: ParameterValue };

/** A preset that comes with the program: its texts are keys of the catalogue. */
type BuiltInPreset = Omit<AiLightingPreset, 'name' | 'description' | 'params'> &
  Texts & { icon: string; description: TextKey; params: BuiltInParameter<string>[] };

export const slider = <Key extends string>(
  key: Key,
  name: TextKey,
  [min, max, step]: [min: number, max: number, step: number],
  initial: number,
) => ({ key, name, type: 'slider' as const, min, max, step, default: initial });

export const color = <Key extends string>(key: Key, name: TextKey, initial: string) => ({
  key,
  name,
  type: 'color' as const,
  default: initial,
});

type ValuesOf<P extends { key: string; default: ParameterValue }[]> = {
  [Each in P[number] as Each['key']]: Each['default'];
};

export function defineLightScript<const P extends BuiltInParameter<string>[], State>(
  about: Omit<BuiltInPreset, 'params' | keyof LightScript<never, never>> & { params: P },
  script: LightScript<ValuesOf<P>, State>,
): BuiltInPreset {
  return { ...about, ...serializeFunctions(script) };
}
