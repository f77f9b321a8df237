/*
 * Offers the settings of the sensitivity light as writable values over the `mouseLedEffect` block.
 * Switch and effect are two views of one stored number, `dpiMode`, in which 0 is off and an effect
 * is stored one higher.
 */
import { computed } from 'vue';
import type { Choice } from '@/composables/lighting/effectSettings';
import type { MouseLedEffect } from '@/records/deviceRecord';
import { t } from '@/i18n';
import type { TextKey } from '@/locales/textKey';
import { useMouseBlock } from './useMouseBlock';

const OFF = 0;
const CONSTANT = 1;

/**
 * The value is the place in the list, so the order of the texts matters.
 */
const choicesOf = (...texts: TextKey[]): Choice[] => texts.map((text, value) => ({ value, text: t(text) }));

/** The light that shows the sensitivity level. */
export function useMouseLighting() {
  const { block, change } = useMouseBlock('mouseLedEffect');

  const field = (name: keyof MouseLedEffect, initial: number) =>
    computed({
      get: () => block.value?.[name] ?? initial,
      // Setting an unchanged value writes nothing.
      set: (value) => value !== block.value?.[name] && change({ [name]: value }),
    });

  const dpiMode = field('dpiMode', OFF);
  const isDpiLightOn = computed({
    get: () => dpiMode.value !== OFF,
    // Switching on a light that is already on keeps its mode; from 0 it goes to 1.
    set: (isOn) => (dpiMode.value = isOn ? dpiMode.value || CONSTANT : OFF),
  });
  const dpiLightEffect = computed({
    // While the light is off this would be -1, so the first effect is shown.
    get: () => Math.max(0, dpiMode.value - 1),
    set: (effect) => (dpiMode.value = effect + 1),
  });

  return {
    isDpiLightOn,
    dpiLightEffect,
    dpiLightBrightness: field('dpiBrightness', 2),
    dpiLightSpeed: field('dpiSpeed', 1),
    effectChoices: choicesOf(
      'mouse_param_effect_static',
      'mouse_param_effect_breath',
      'mouse_param_effect_switch',
    ),
    brightnessChoices: choicesOf('mouse_param_level_low', 'mouse_param_level_mid', 'mouse_param_level_high'),
    speedChoices: choicesOf('mouse_param_speed_slow', 'mouse_param_level_mid', 'mouse_param_speed_fast'),
  };
}
