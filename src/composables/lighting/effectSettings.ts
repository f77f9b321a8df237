import type { Ref } from 'vue';
import type { KeyboardConfig } from '@/config/deviceConfig';
import type { LightingMode } from '@/protocol/default/lightingModes';
import type { Rgb } from '@/records/deviceRecord';
import { t } from '@/i18n';
import type { PickedColor } from './useColorPicker';

/** One of a few values that stand side by side. */
export interface Choice<T = number> {
  value: T;
  text: string;
  /** Takes the text's place, which stays as the button's name. */
  icon?: string;
  /** Where more values than its own mean this choice. */
  isActive?: boolean;
}

export const colorModeChoices = (): Choice[] => [
  { value: 0, text: t('lighting_single_color') },
  { value: 1, text: 'RGB' },
];

export const rgbTypeChoices = (): Choice[] => [
  { value: 0, text: t('lighting_main_rgb') },
  { value: 1, text: t('lighting_secondary_rgb') },
];

/** The device counts right, left, up, down; either pair also stands for the other. */
export function directionChoices(mode: LightingMode | undefined, direction: number): Choice[] {
  const isSecond = direction === 0 || direction === 3;
  return mode?.directionPosition === 'top'
    ? [
        { value: 2, text: '↑', icon: 'i-carbon:caret-up', isActive: !isSecond },
        { value: 3, text: '↓', icon: 'i-carbon:caret-down', isActive: isSecond },
      ]
    : [
        { value: 1, text: '←', icon: 'i-carbon:caret-left', isActive: !isSecond },
        { value: 0, text: '→', icon: 'i-carbon:caret-right', isActive: isSecond },
      ];
}

/** What the effect of any light can be set to. */
export interface EffectSettings {
  currentLighting: Ref<LightingMode | undefined>;
  isColorModeShown: Ref<boolean>;
  colorMode: Ref<number>;
  brightness: Ref<number>;
  speed: Ref<number>;
  limits: ReturnType<typeof limitsOf>;
  currentColor: Ref<Rgb>;
  handleColorChange: (color: PickedColor) => void;
}

/** The ranges of brightness and speed on a model. */
export const limitsOf = (config: KeyboardConfig['lightingConfig']) => ({
  minBrightness: config?.minBrightness || 1,
  maxBrightness: config?.maxBrightness || 5,
  minSpeed: config?.minSpeed || 1,
  maxSpeed: config?.maxSpeed || 5,
});
