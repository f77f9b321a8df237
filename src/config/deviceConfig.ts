/*
 * Describes what one keyboard or mouse model is and which parts of the program apply to it. Each
 * model's own file exports one such record, the registry collects those by path, and `sendReport`
 * hands the record to the device's protocol right after the device itself. Most sections are
 * optional, and shared builders fill the parts that several models have in common. Everything here
 * is a type, so the file leaves nothing behind at run time.
 */
import type { TextKey } from '@/locales/textKey';
import type { KeyRows, MouseButton, WheelKey } from '@/records/deviceRecord';

/**
 * The KAVRI records say `USB` for the cable and `2.4G` for the receiver, so one keyboard has a
 * record for each.
 */
export type ConnectType = 'USB' | '2.4G';

/**
 * Built by `axis`, which presets a range from 0.01 up to the given maximum and a sensitivity of
 * 0.1. It leaves the `axisInfo` key out when there is none and sets no `sensitivityStep`, so
 * readers must cope without either.
 */
export interface AxisType {
  name: TextKey;
  value: number;
  axisInfo?: number;
  minSensitivity: number;
  maxSensitivity: number;
  sensitivityStep?: number;
  sensitivityValue: number;
}

/** Travel of all keys at once, in millimetres; the mode of the user's own settings holds no values. */
export interface TravelMode {
  name: string;
  text?: TextKey;
  triggerTripValue?: number;
  downSensitivityValue?: number;
  upSensitivityValue?: number;
  keys?: {
    name: string;
    value: number;
    triggerTripValue: number;
    downSensitivityValue?: number;
    upSensitivityValue?: number;
  }[];
}

export interface EnduranceMode {
  value: number;
  name: string;
  text?: TextKey;
  min: number;
  max: number;
}

/**
 * A model lists the ones it offers in `advancedKeysList`; the compact KAVRI keyboards name SOCD,
 * MT, TGL and CB.
 */
export type AdvancedType = 'RS' | 'SOCD' | 'DKS' | 'MT' | 'TGL' | 'CB' | 'END' | 'MPT';

/** A place in the grid of key colours. */
export interface GridPosition {
  row: number;
  col: number;
}

export type RingTableName = 'ring_68' | 'ring_87' | 'ring_108';
/**
 * The template type spells out nine full names, so `80_iso` is written `volcano_80_iso` and any
 * other ending fails to compile.
 */
export type VolcanoTableName =
  `volcano_${'64' | '80_iso' | '84_iso' | '86_iso' | '87' | '96' | '98' | '101_iso' | '102'}`;
/** Three heaps, each in layers from the bottom up. */
export type VolcanoTable = Record<'left' | 'middle' | 'right', GridPosition[][]>;

export interface MusicConfig {
  version: 1 | 2;
  maxColOffset?: number;
  /**
   * `value` is the key's slot in `keyList`, not its place in the row; the compact keyboards give
   * F1, in slot 1, an `offsetX` of 1.
   */
  keyOffset?: { name: string; value: number; offsetX: number }[];
  filterMusicMode?: number[];
  isEnableMusicDiy?: boolean;
  isEnableAILighting?: boolean;
  /** The centre in its first entry, then the rings around it. */
  ringKeyPositions?: RingTableName | GridPosition[][];
  /**
   * Either the name of a table or the positions themselves, so code that reads it has to tell a
   * string from an object first.
   */
  volcanoKeyPositions?: VolcanoTableName | VolcanoTable;
}

/**
 * The registry finds a record by its folder and file name, not by the ids inside, so both have to
 * be kept in step when a model is added or renamed.
 */
export interface KeyboardConfig {
  vendorId: number;
  productId: number;
  supplierName?: string;
  name: string;
  nameSuffix?: TextKey;
  connectType: ConnectType;
  /**
   * Must be a key of the module table in `sendReport`; any other name makes every operation log an
   * error and give null. Left out, it means `default`.
   */
  protocol?: string;
  routesName: string[];
  keyboardImg?: string;
  keyboardLang?: string;
  keyboardOutline?: string;
  keyboardClassName?: string;
  /**
   * Rows from top to bottom. Each key needs a slot of its own from 0 to 127, which the registry
   * test checks for the 84-key and 108-key layouts.
   */
  keyList: KeyRows;
  wheelKeys?: WheelKey[];
  customKeysConfig?: {
    isShowFn?: boolean;
    isShowNormalFuncKeys?: boolean;
    fnFuncIds?: number[];
    fnDisabledKeyIds?: number[];
  };
  lightingConfig?: {
    minBrightness?: number;
    maxBrightness?: number;
    minSpeed?: number;
    maxSpeed?: number;
    customEffect?: number[];
    hiddenDefaultEffect?: number[];
    isSingleColor?: boolean;
    isShowLightBox?: boolean;
    lightBoxList?: number[];
    isShowLightBoxEdit?: boolean;
    isShowSideLight?: boolean;
    sideLightList?: number[];
    isShowSideLightEdit?: boolean;
    isShowGifEffect?: boolean;
    gifEffectIds?: string[];
    isEnableLightSync?: boolean;
  };
  musicConfig?: MusicConfig;
  macroConfig?: { isShowFn?: boolean; isGetMaxMacroSpaceSize?: boolean };
  advancedKeysConfig?: { advancedKeysList: AdvancedType[] };
  settingsConfig?: {
    isShowTftTimeMode?: boolean;
    isShowKeyDelay?: boolean;
    isShowSingleKeyWakeup?: boolean;
    isShowStabilityMode?: boolean;
    isShowAutoCalibration?: boolean;
    isShowReportRate?: boolean;
    /**
     * May be filled while `isShowReportRate` is false, as in the KAVRI records, so a list alone
     * doesn't say that the flag is set.
     */
    reportRateList?: number[];
    isShowSleepMode?: boolean;
    isShowSystemMode?: boolean;
    systemModeList?: number[];
    isShowPushButtonMode?: boolean;
    isShowDisableWinKey?: boolean;
    isShowDisableAltTab?: boolean;
    isShowDisableAltF4?: boolean;
    enduranceConfig?: EnduranceMode[];
    helpLink?: string;
  };
  performanceConfig?: {
    triggerTripValue?: number;
    minTriggerTrip?: number;
    maxTriggerTrip?: number;
    triggerTripStep?: number;
    sensitivityValue?: number;
    minSensitivity?: number;
    maxSensitivity?: number;
    sensitivityStep?: number;
    isSwitchAxis?: boolean;
    defaultAxisValue?: number;
    axisList?: AxisType[];
    isShowRivuzadMode?: boolean;
    /**
     * The word `default` stands in place of a list, so check for it before going through the
     * modes.
     */
    modeList?: 'default' | TravelMode[];
    isShowDeadZone?: boolean;
    isShow24GCalibration?: boolean;
  };
  triggerConfig?: { disabledKeyIds?: number[] };
  ledConfig?: {
    rows?: number;
    cols?: number;
    screenKey: string;
    maxBrightness?: number;
    isShowCharMode?: boolean;
    isShowVoiceMode?: boolean;
    /**
     * Has to be true for the clock of this screen to be set; left out, `syncDeviceClock` passes
     * the screen by.
     */
    isShowTimeCalibration?: boolean;
  };
  tftConfig?: {
    name?: string;
    width: number;
    height: number;
    screenKey: string;
    builtInCount?: number;
    defaultAnimationCount?: number;
    dataTransform?: { rotate?: 0 | 90 | 180 | 270; flip?: boolean };
    materialIds?: number[];
    /**
     * Works the other way round from the flag in `ledConfig`: left out, the clock is set, unless
     * the device reports a `tftDirection` of 255.
     */
    hideScreenTimeCalibration?: boolean;
    isShowTftInfo?: boolean;
  };
  communityConfig?: {
    communityList?: ('led' | 'tft' | 'gif')[];
    communityDeviceInfo?: { deviceProductId: number | string; deviceName: string };
  };
  otherConfig?: {
    /**
     * When the user opens or chooses such a keyboard, `makeCurrent` leaves for the `hub/` page and
     * gives false instead of following the device.
     */
    isJumpOldDrive?: boolean;
    keyboardColorList?: { name: string; keyboardImg: string; pointBg: string }[];
    docsLink?: string;
    isShowCustomIcon?: boolean;
  };
}

export interface MouseConfig {
  vendorId: number;
  productId: number;
  supplierName?: string;
  name?: string;
  connectType: ConnectType;
  /**
   * Left out, it means `mouse` here, not `default` as for keyboards.
   */
  protocol?: string;
  mouseImg?: string;
  routesName: string[];
  buttonList: MouseButton[];
  parameterConfig?: {
    reportRateList?: number[];
    isShowReportRate?: boolean;
    isShowMotionSync?: boolean;
    isShowLineCorrection?: boolean;
    isShowRippleCorrection?: boolean;
    isShowEsportsMode?: boolean;
    isShowDistanceBoost?: boolean;
    isShowWheelDirection?: boolean;
    isShowLod?: boolean;
    isShowSleepTime?: boolean;
    isShowKeyDelay?: boolean;
  };
}
