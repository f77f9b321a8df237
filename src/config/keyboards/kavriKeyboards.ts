import type { KeyboardConfig } from '../deviceConfig';
import { layout84 } from './layout84';
import { volumeKnob } from './volumeKnob';

type Model = Pick<KeyboardConfig, 'vendorId' | 'productId' | 'name' | 'connectType'>;

const compactKeyboard = (model: Model, isShowKeyDelay: boolean): KeyboardConfig => ({
  ...model,
  supplierName: 'kavri',
  routesName: ['customKeys', 'lighting', 'macro', 'advancedKeys', 'settings'],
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
  advancedKeysConfig: { advancedKeysList: ['SOCD', 'MT', 'TGL', 'CB'] },
  settingsConfig: {
    isShowTftTimeMode: false,
    isShowKeyDelay,
    isShowSingleKeyWakeup: false,
    isShowStabilityMode: false,
    isShowAutoCalibration: false,
    isShowReportRate: false,
    reportRateList: [1000, 4000, 8000],
  },
});

/** The 8K keyboard, by cable or behind its receiver. */
export const kavri8K = (model: Model): KeyboardConfig => ({
  ...compactKeyboard(model, false),
  keyboardImg: 'KAVRI_8K.png',
});

/** The 1K keyboard with its volume knob, by cable or behind its receiver. */
export const kavri1K = (model: Model): KeyboardConfig => ({
  ...compactKeyboard(model, true),
  keyboardImg: 'KAVRI_1K.png',
  wheelKeys: volumeKnob,
  lightingConfig: {
    customEffect: [23, 24, 25],
    isEnableLightSync: true,
    isShowGifEffect: true,
    gifEffectIds: ['heart_84'],
  },
});
