import * as v from 'valibot';
import { toRefs } from 'vue';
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
export const offeredBy = <T extends { value: number }>({ musicConfig }: KeyboardConfig, modes: T[]) => {
  const { filterMusicMode = [] } = musicConfig ?? {};
  return filterMusicMode.length ? modes.filter(({ value }) => filterMusicMode.includes(value)) : modes;
};

/** The player's choices for music lighting, shared by all keyboards; what isn't offered gives way to its default. */
export function useMusicSettings(key: string, options: MusicSettingsOptions) {
  const { initial, modes, backgrounds, minBrightness } = options;
  const oneOf = (choices: readonly { value: number }[]) => v.picklist(choices.map(({ value }) => value));
  const percent = (from: number) => v.pipe(v.number(), v.integer(), v.minValue(from), v.maxValue(100));
  const schema = v.object({
    mode: v.fallback(
      oneOf(modes),
      modes.find(({ value }) => value === initial.mode)?.value ?? modes[0]!.value,
    ),
    amplitude: v.fallback(percent(1), initial.amplitude),
    backmode: v.fallback(oneOf(backgrounds), initial.backmode),
    backmodebrightness: v.fallback(percent(minBrightness), initial.backmodebrightness),
  });
  const settings = usePersistedRef(key, initial);
  settings.value = v.parse(schema, settings.value);
  return toRefs(settings.value);
}
