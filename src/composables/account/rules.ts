import type { FormItemRule } from 'naive-ui';
import { t } from '@/i18n';
import type { TextKey } from '@/locales/textKey';

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export const isEmail = (value: string) => EMAIL.test(value);
export const isPasswordLength = (value: string) => value.length >= 6 && value.length <= 25;

type Trigger = FormItemRule['trigger'];

/** A rule of a form's field: its text is shown below the field while the value fails the test. */
export const rule = (
  isGood: (value: string) => boolean,
  text: TextKey,
  trigger: Trigger = 'blur',
): FormItemRule => ({
  trigger,
  validator: (_rule, value: string) => isGood(value) || new Error(t(text)),
});

export const filled = (text: TextKey, trigger?: Trigger): FormItemRule => ({
  required: true,
  ...rule((value) => value !== '', text, trigger),
});
