/** A function as it is kept in storage: its source text only. */
export interface StoredFunction {
  __fn__: true;
  body: string;
}

type Stored<T> = { [K in keyof T]: T[K] extends (...args: never[]) => unknown ? StoredFunction : T[K] };

/**
 * A copy, one level deep, with every function replaced by its source text.
 *
 * There is no way back on purpose: presets come from strangers, and this page holds the user's devices.
 * Whoever runs stored text must do it in an isolated place, such as a sandboxed frame of another origin
 * that gets numbers and returns colours.
 */
export function serializeFunctions<T extends object>(source: T): Stored<T> {
  const members = Object.entries(source).map(([name, value]: [string, unknown]) => [
    name,
    typeof value === 'function' ? { __fn__: true, body: value.toString() } : value,
  ]);
  return Object.fromEntries(members) as Stored<T>;
}
