import { deviceKeys, nameOfUsage } from '@/composables/keys/deviceKeys';
import { useKeyNames } from '@/composables/keys/useKeyNames';
import { t } from '@/i18n';
import { KEY_ACTION } from '@/protocol/macroMemory';
import type { MacroStep } from './deviceMacros';

/** Milliseconds that the program keeps between two steps. */
export const MIN_DELAY_TIME = 5;
export const MAX_DELAY_TIME = 60000;

export const clampDelay = (ms: number) => Math.min(MAX_DELAY_TIME, Math.max(MIN_DELAY_TIME, Math.round(ms)));

/** What a step presses or releases: a key by the legend that it has on the keyboard. */
export function useStepLabels() {
  const names = useKeyNames();
  return ({ actionType, value, name, text }: MacroStep) =>
    text ? t(text) : (actionType === KEY_ACTION && names.nameOfUsage(value)) || name;
}

/** A step holds its key in one byte. */
const LAST_USAGE = 0xff;

/** The key that a keyboard event stands for, wherever the computer's layout puts its letter. */
export function keyOfEvent({ code }: KeyboardEvent): Pick<MacroStep, 'name' | 'value'> | undefined {
  const key = deviceKeys.allKeyCharsList.value.find(({ keyName }) => keyName && keyName === code);
  return key?.keyCode && key.keyCode <= LAST_USAGE
    ? { name: nameOfUsage(key.keyCode) || key.name, value: key.keyCode }
    : undefined;
}

export const warnUnknownKey = () => $message.warning(t('dang-qian-an-jian-bu-zhi-chi-hong-lu-zhi'));
