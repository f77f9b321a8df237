/*
 * Narrows a list of modes to what a keyboard offers and turns the stored music choices into
 * writable computed values. Each value is a view of one field in a single persisted object,
 * checked against the caller's lists and limits whenever it is read.
 */
import * as v from 'valibot';
import { computed } from 'vue';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { usePersistedRef } from '@/store/persisted';

interface MusicSettings {
  mode: number;
  amplitude: number;
  backmode: number;
  backmodebrightness: number;
}

interface MusicSettingsOptions {
  initial: MusicSettings;
  modes: readonly { value: number }[];
  backgrounds: readonly { value: number }[];
  minBrightness: number;
}

/** The modes that a model wants to offer, or all of them. */
export function offeredBy<T extends { value: number }>({ musicConfig }: KeyboardConfig, modes: T[]) {
  // Without a filter, or with one that names nothing in this list, there is no match, and the next
  // line falls back to the whole list.
  const offered = modes.filter(({ value }) => musicConfig?.filterMusicMode?.includes(value));
  return offered.length ? offered : modes;
}

/** The player's choices for music lighting, shared by all keyboards; what one doesn't offer is kept for the others. */
export function useMusicSettings(key: string, options: MusicSettingsOptions) {
  const { initial, modes, backgrounds, minBrightness } = options;
  const oneOf = (choices: readonly { value: number }[]) => v.picklist(choices.map(({ value }) => value));
  const percent = (from: number) => v.pipe(v.number(), v.integer(), v.minValue(from), v.maxValue(100));
  const stored = usePersistedRef<Partial<MusicSettings>>(key, initial);

  const setting = (
    name: keyof MusicSettings,
    schema: v.GenericSchema<unknown, number>,
    standard = initial[name],
  ) =>
    computed({
      // An unfit value only reads as the standard: a stored mode 5 on a model that lacks it shows
      // the first mode, yet 5 stays stored until the setter runs.
      get: () => v.parse(v.fallback(schema, standard), stored.value[name]),
      set: (value) => (stored.value[name] = value),
    });
  return {
    mode: setting('mode', oneOf(modes), modes[0]!.value),
    amplitude: setting('amplitude', percent(1)),
    backmode: setting('backmode', oneOf(backgrounds)),
    backmodebrightness: setting('backmodebrightness', percent(minBrightness)),
  };
}
