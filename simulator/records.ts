/**
 * Models that nobody ships: between them they open every view of the program. They are known to a page only
 * after `serveSimulatedModels`.
 */
import { build } from '../src/config/build';
import type { KeyboardConfig, MouseConfig } from '../src/config/deviceConfig';
import { axis } from '../src/config/keyboards/axis';
import { compactKeys } from '../src/config/keyboards/compactKeys';
import { volumeKnob } from '../src/config/keyboards/volumeKnob';
import { keyboardConfigModules, mouseConfigModules } from '../src/config/registry';
import { servedModels } from '../src/config/suppliers';
import { mouseConfig } from '../src/config/mouses/kavri/0-0-dev';

/**
 * Spread first into a model's configuration, so that whatever the model lists afterwards wins. The
 * spread is shallow: a `musicConfig` in a model replaces the whole object, which is why the
 * screens model spreads `compactKeys.musicConfig` once more inside its own. `satisfies` checks the
 * fields but keeps their exact types, so required ones that are absent here still have to come
 * from the model.
 */
const shared = {
  ...compactKeys,
  connectType: 'USB',
} satisfies Partial<KeyboardConfig>;

/** Magnetic switches: travel, trigger stages, calibration and all advanced behaviours. */
const magneticConfig: KeyboardConfig = {
  ...shared,
  vendorId: 14502,
  productId: 20001,
  name: 'Magnetic 84',
  routesName: [
    'customKeys',
    'lighting',
    'macro',
    'performance',
    'trigger',
    'advancedKeys',
    'profiles',
    'settings',
  ],
  lightingConfig: { isEnableLightSync: true },
  musicConfig: { version: 1 },
  performanceConfig: {
    triggerTripValue: 1.2,
    minTriggerTrip: 0.1,
    maxTriggerTrip: 3.4,
    triggerTripStep: 0.01,
    isSwitchAxis: true,
    defaultAxisValue: 1,
    axisList: [
      axis('jade', 1, 3.4, 2),
      axis('king', 2, 3.3, 1),
      axis('axis_6', 3, 3.3),
      axis('axis_11', 4, 3.4, 15),
    ],
    isShowRivuzadMode: true,
    modeList: 'default',
    isShowDeadZone: true,
  },
  triggerConfig: { disabledKeyIds: [85] },
  advancedKeysConfig: { advancedKeysList: ['RS', 'SOCD', 'DKS', 'MT', 'TGL', 'CB', 'END', 'MPT'] },
  settingsConfig: {
    isShowKeyDelay: true,
    isShowStabilityMode: true,
    isShowAutoCalibration: true,
    isShowReportRate: true,
    reportRateList: [1000, 2000, 4000, 8000],
    isShowSleepMode: true,
    isShowPushButtonMode: true,
    isShowDisableWinKey: true,
    isShowDisableAltTab: true,
    isShowDisableAltF4: true,
  },
};

/** Magnetic switches alone: what acts at a depth is set where it is bound. */
const analogConfig: KeyboardConfig = {
  ...magneticConfig,
  productId: 20003,
  name: 'Analog 84',
  routesName: magneticConfig.routesName.filter((name) => name !== 'trigger'),
  triggerConfig: undefined,
};

/** Screens and lights of every kind, music and the community. */
const screensConfig: KeyboardConfig = {
  ...shared,
  vendorId: 14502,
  productId: 20002,
  name: 'Screens 84',
  routesName: [
    'customKeys',
    'lighting',
    'led',
    'tft',
    'macro',
    'advancedKeys',
    'community',
    'userInfo',
    'settings',
  ],
  wheelKeys: volumeKnob,
  lightingConfig: {
    customEffect: [23, 24, 25, 254],
    isShowLightBox: true,
    lightBoxList: [1, 2, 3, 4, 5, 6, 7],
    isShowLightBoxEdit: true,
    isShowSideLight: true,
    sideLightList: [1, 2, 3, 4, 5, 6],
    isShowSideLightEdit: true,
    isShowGifEffect: true,
    gifEffectIds: ['heart_84'],
    isEnableLightSync: true,
  },
  musicConfig: {
    ...compactKeys.musicConfig,
    isEnableMusicDiy: true,
    isEnableAILighting: true,
  },
  advancedKeysConfig: { advancedKeysList: ['SOCD', 'MT', 'TGL', 'CB'] },
  ledConfig: {
    rows: 5,
    cols: 63,
    screenKey: 'r5c63',
    isShowCharMode: true,
    isShowVoiceMode: true,
    isShowTimeCalibration: true,
  },
  tftConfig: {
    name: 'qev',
    defaultAnimationCount: 0,
    width: 240,
    height: 135,
    screenKey: 'w240h135',
    materialIds: [0],
    isShowTftInfo: true,
  },
  communityConfig: { communityList: ['led', 'tft', 'gif'] },
  settingsConfig: {
    isShowTftTimeMode: true,
    isShowSleepMode: true,
    isShowSystemMode: true,
    systemModeList: [0, 1, 2, 3],
    isShowSingleKeyWakeup: true,
    isShowReportRate: true,
    reportRateList: [1000, 8000],
    enduranceConfig: [
      { value: 1, name: 'Saving', text: 'endurance_mode1', min: 120, max: 200 },
      { value: 2, name: 'Balanced', text: 'endurance_mode2', min: 60, max: 110 },
      { value: 3, name: 'Esports', text: 'endurance_mode3', min: 18, max: 32 },
    ],
  },
};

/** Enters the models in the program's own tables; call it before the program looks for devices. */
export function serveSimulatedModels() {
  // Builds the end of a key from the ids and the name, for example `14502-20001-Magnetic 84.ts`
  // behind the supplier's folder. The supplier is read from `build` when this runs, so it has to
  // be set before the models are entered. The keyboards' ids are written out again in `models.ts`;
  // a change to one has to be made in both places.
  const fileOf = ({ vendorId, productId, name }: KeyboardConfig | MouseConfig) =>
    `${build.supplier}/${vendorId}-${productId}-${name}.ts`;
  // An imported binding cannot be assigned, so the entries go into the existing tables. The value
  // is the configuration itself, not a function that loads it, and the key only has the form of a
  // file path. Entering a model again writes over the same key.
  for (const config of [magneticConfig, analogConfig, screensConfig])
    keyboardConfigModules[`/src/config/keyboards/${fileOf(config)}`] = config;
  // The mouse uses a configuration that the program already has, so its ids and name come from
  // there.
  mouseConfigModules[`/src/config/mouses/${fileOf(mouseConfig)}`] = mouseConfig;
  // Keyboards and the mouse share this one list, which takes only their ids. Unlike the keyed
  // tables above, it grows with every call: a second one would append the same four pairs again,
  // so call the function once a page.
  for (const { vendorId, productId } of [magneticConfig, analogConfig, screensConfig, mouseConfig])
    servedModels.push({ vendorId, productId });
}
