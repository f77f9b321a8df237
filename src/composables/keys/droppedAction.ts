import type { PageName, UserKey } from '@/config/protocols/records';

const pages = new Set<string>([
  'MOUSE',
  'KEYBOARD',
  'CONSUMER_KEY',
  'MACRO',
  'CB',
  'DKS',
  'MT',
  'TGL',
  'SOCD',
  'RS',
  'FUNC',
  'END',
  'MPT',
  'FUNC_V2',
] satisfies PageName[]);

const isByteOrMissing = (value: unknown) =>
  value === undefined || (Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 0xffffff);

/** Anything can be dropped on a key or stand in a file: only a whole key action passes. */
function isUserKey(value: unknown): value is UserKey {
  if (typeof value !== 'object' || value === null) return false;
  const action = value as Record<string, unknown>;
  return (
    typeof action.name === 'string' &&
    pages.has(String(action.page)) &&
    [action.value, action.param1, action.param2, action.param3].every(isByteOrMissing) &&
    (action.text === undefined || typeof action.text === 'string')
  );
}

/** The action that a drag carries, or nothing when the dropped data is none. */
export function readDroppedAction(event: DragEvent): UserKey | undefined {
  const text = event.dataTransfer?.getData('application/json');
  if (!text) return undefined;
  try {
    const value: unknown = JSON.parse(text);
    if (isUserKey(value)) return value;
  } catch {
    // Told below, with every other drop that is no action.
  }
  console.warn('The dropped data is no key action');
  return undefined;
}
