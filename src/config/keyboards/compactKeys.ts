import type { KeyboardConfig } from '../deviceConfig';
import { layout84 } from './layout84';

/** The 84 keys of the compact keyboards, and what follows from where they stand. */
export const compactKeys = {
  keyList: layout84,
  customKeysConfig: {
    isShowFn: true,
    isShowNormalFuncKeys: true,
    fnFuncIds: [],
    fnDisabledKeyIds: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12],
  },
  musicConfig: {
    version: 2,
    maxColOffset: 0,
    keyOffset: [
      { name: 'F1', value: 1, offsetX: 1 },
      { name: 'Z', value: 65, offsetX: 1 },
      { name: '↑', value: 90, offsetX: 2 },
      { name: 'Spacebar', value: 83, offsetX: 3 },
      { name: 'R-Alt', value: 84, offsetX: 3 },
    ],
  },
  macroConfig: { isShowFn: true },
} satisfies Partial<KeyboardConfig>;
