import type { InjectionKey } from 'vue';
import type { ColorPickerProps } from '@/composables/lighting/useColorPicker';

/** The form that colour pickers take where a layout's frame provides one; else they are wheels. */
export const colorAreaForm: InjectionKey<NonNullable<ColorPickerProps['pickerUi']>> = Symbol('colorAreaForm');
