import type { MacroItem, MacroStep } from '@/composables/useProtocol';
import { exportJsonFile } from '@/utils/files';
import { isRecord } from '@/utils/isRecord';
import { KEY_STEP } from './macroSteps';

/** One macro as a file of its own. */
export interface MacroFile {
  timestamp: number;
  id: number;
  name: string;
  actions?: (Omit<MacroStep, 'text'> & { text?: MacroStep['text'] })[];
}

/** The device keeps delays in 16 bits. */
const LONGEST_DELAY = 0xffff;

const isStep = (step: unknown): boolean =>
  isRecord(step) &&
  typeof step.name === 'string' &&
  (step.text === undefined || typeof step.text === 'string') &&
  typeof step.isPress === 'boolean' &&
  [1, 2, KEY_STEP].includes(step.actionType as number) &&
  Number.isInteger(step.value) &&
  (step.value as number) >= 0 &&
  (step.value as number) <= 0xff &&
  Number.isFinite(step.delay) &&
  (step.delay as number) >= 0;

export const isValidMacroFile = (content: unknown): content is MacroFile =>
  isRecord(content) &&
  Number.isFinite(content.timestamp) &&
  Number.isFinite(content.id) &&
  typeof content.name === 'string' &&
  content.name.trim() !== '' &&
  (content.actions === undefined || (Array.isArray(content.actions) && content.actions.every(isStep)));

export const stepsOfFile = ({ actions = [] }: MacroFile): MacroStep[] =>
  actions.map(({ name, text = '', value, isPress, delay, actionType }) => ({
    name,
    text,
    value,
    isPress,
    delay: Math.min(LONGEST_DELAY, Math.round(delay)),
    actionType,
  }));

export const saveMacroFile = ({ id, name, actions }: MacroItem) =>
  exportJsonFile({ timestamp: Date.now(), id, name, actions } satisfies MacroFile, name);
