/*
 * Builds the records of two compact keyboards from one base. A model file passes in its ids, name
 * and connection, `compactKeyboard` adds what both share, and the exported builders spread that
 * and add their own picture. Only the 1K builder adds a knob and lighting.
 */
import type { KeyboardConfig } from '../deviceConfig';
import { compactKeys } from './compactKeys';
import { volumeKnob } from './volumeKnob';

/**
 * What differs between cable and receiver; all else is set below.
 */
type Model = Pick<KeyboardConfig, 'vendorId' | 'productId' | 'name' | 'connectType'>;

/**
 * The spread of `compactKeys` is shallow, so all these records share one key list: copy it before
 * changing a key.
 */
const compactKeyboard = (model: Model, isShowKeyDelay: boolean): KeyboardConfig => ({
  ...model,
  supplierName: 'kavri',
  routesName: ['customKeys', 'lighting', 'macro', 'advancedKeys', 'settings'],
  ...compactKeys,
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
