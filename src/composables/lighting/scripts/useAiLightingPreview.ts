/*
 * Plays the selected light script on a canvas and streams the colours found under the keys. Two
 * loops meet only at that canvas: the player has a sandbox render a picture per refresh and draws
 * it, and the colour stream samples whatever is drawn there. Preset, parameter values and a
 * restart counter are combined into a run, and a new run object is what makes the player start the
 * script again.
 */
import { tryOnScopeDispose } from '@vueuse/core';
import { computed, ref, shallowRef, watch } from 'vue';
import { t } from '@/i18n';
import { sampleKeyColors, type KeyOverCanvas } from '../streams/sampleKeyColors';
import { useKeyColorStream } from '../streams/useKeyColorStream';
import { useRefresh } from '../streams/useRefresh';
import type { LightingPage } from '../useLighting';
import { defaultValuesOf, type AiLightingPreset, type ParameterValue, type ParameterValues } from './preset';
import { openScriptSandbox, ScriptTooSlow } from './scriptSandbox';
import { useAiLightingPresets } from './useAiLightingPresets';

/** The picture's size, in which keyboards are laid over it. */
export const PICTURE = { width: 800, height: 480 };

/**
 * Runs are compared by identity, so a new object counts as a new run even if its contents are
 * equal.
 */
interface Run {
  preset: AiLightingPreset;
  values: ParameterValues;
}

/** Plays a light script on a canvas. A new run takes the place of the one before; a failure ends it and is told. */
function useScriptPlayer(wanted: () => Run, context: () => CanvasRenderingContext2D | null | undefined) {
  let sandbox: ReturnType<typeof openScriptSandbox> | undefined;
  let current: Run | undefined;
  // One frame at a time: refreshes that come while the sandbox still works are skipped, not
  // queued.
  let isBusy = false;
  // Shallow, because a deep ref would hand back a proxy, which is never identical to the run it
  // wraps.
  const failed = shallowRef<Run>();

  function clear() {
    const shown = context();
    shown?.clearRect(0, 0, shown.canvas.width, shown.canvas.height);
  }

  /** Each script has a sandbox for itself, and is gone with it. */
  function leave() {
    sandbox?.close();
    sandbox = undefined;
    current = undefined;
  }
  // Runs at once, so that a frame still waiting for its answer finds its sandbox replaced and
  // drops the picture. New parameter values keep the preset and therefore the sandbox.
  watch(() => wanted().preset, leave, { flush: 'sync' });
  tryOnScopeDispose(leave);

  function fail(error: unknown) {
    const name = current?.preset.name;
    console.warn(`The light script "${name}" was ended`, error);
    if (error instanceof ScriptTooSlow) $message.error(t('light_script_slow', [name]));
    else $message.error(t('light_script_failed', [name, (error as Error).message]));
    // Has to be noted before leave() forgets the current run. It keeps playFrame from trying the
    // same run again at each refresh.
    failed.value = current;
    leave();
    clear();
  }

  async function playFrame(now: number) {
    const next = wanted();
    const shown = context();
    if (isBusy || !shown || (!current && next === failed.value)) return;
    isBusy = true;
    // Remembered for this frame, since `sandbox` may be closed or replaced during any of the
    // awaits below.
    const own = (sandbox ??= openScriptSandbox());
    try {
      if (current !== next) {
        // `current` changes only after this, so an error while stopping is put down to the old
        // run, and the new one can still start in a fresh sandbox.
        if (current) await own.call('stop');
        current = next;
        await own.call('start', { ...next, ...PICTURE });
      }
      const picture = await own.call('render', now);
      // A picture of a run that is no longer wanted isn't shown, but it is closed below like any
      // other.
      if (sandbox === own && wanted() === current) {
        clear();
        shown.drawImage(picture, 0, 0);
      }
      picture.close();
    } catch (error) {
      // What it did after it was left matters to nobody.
      if (sandbox === own) fail(error);
    } finally {
      isBusy = false;
    }
  }
  useRefresh((now) => void playFrame(now));

  return { isStopped: computed(() => failed.value === wanted()) };
}

/** Plays the selected light script and shows its colours on the keys that lie over the picture. */
export function useAiLightingPreview(
  page: LightingPage,
  context: () => CanvasRenderingContext2D | null | undefined,
  keys: () => KeyOverCanvas[],
) {
  const { selectedPreset } = useAiLightingPresets();
  const paramValues = ref<ParameterValues>({});
  // Watches the id, not the preset: a reload of the list makes new objects, and the user's values
  // should outlast that.
  watch(
    () => selectedPreset.value.id,
    () => (paramValues.value = defaultValuesOf(selectedPreset.value)),
    { immediate: true },
  );

  const attempt = ref(0);
  // Reading the counter makes this depend on it, so restart() yields a new run although preset and
  // values are the same.
  const run = computed((): Run & { attempt: number } => ({
    preset: selectedPreset.value,
    values: { ...paramValues.value },
    attempt: attempt.value,
  }));
  const { isStopped } = useScriptPlayer(() => run.value, context);

  const stream = useKeyColorStream(page, {
    draw() {
      const shown = context();
      return shown ? sampleKeyColors(page.keyboardConfig, shown, keys()) : undefined;
    },
  });
  stream.start();

  const handleParamChange = (key: string, value: ParameterValue) => {
    paramValues.value = { ...paramValues.value, [key]: value };
  };

  return {
    selectedPreset,
    paramValues,
    paramFields: computed(() => selectedPreset.value.params ?? []),
    handleParamChange,
    isStopped,
    restart: () => attempt.value++,
  };
}
