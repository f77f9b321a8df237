/*
 * Translates between the stored device record and the values that the settings page's controls
 * hold, and decides which controls a model gets. readSettings fills gaps with defaults, and
 * writeSettings turns the values back into record fields. settingEntriesOf builds the table of
 * controls from the model's configuration. The report rate needs care throughout, as it lives in
 * two fields with different units.
 */
import type { KeyboardConfig } from '@/config/deviceConfig';
import type { GameModeInfo } from '@/records/deviceRecord';
import type { TextKey } from '@/locales/textKey';

/** The device settings as their controls hold them. */
export interface DeviceSettings {
  /**
   * Works together with sleepTime: when this is false, writeSettings stores 0 whatever sleepTime
   * says.
   */
  isOpenSleepMode: boolean;
  sleepTime: number;
  tftTimeMode: number;
  keyDelay: number;
  isSingleKeyWakeup: boolean;
  isStabilityMode: boolean;
  isAutoCalibration: boolean;
  isDisableWinKey: boolean;
  isDisableAltTab: boolean;
  isDisableAltF4: boolean;
  /**
   * A code from the reportRates table, such as 5 for 4000 Hz.
   */
  reportRate: number;
  /**
   * In hertz, not a code; 0 means that the keyboard has no separate wireless rate.
   */
  wirelessReportRate: number;
  currentEnduranceMode: number;
  pushButtonMode: number;
  systemMode: number;
}

interface SettingChoice {
  value: number;
  /** Without it the choice shows its value. */
  text?: TextKey;
}

/**
 * One of the device settings; the order of the table is the order on the page. Sleep and battery life have controls
 * of their own.
 */
interface SettingEntry {
  field: keyof DeviceSettings;
  /** Catalogue keys. */
  title: TextKey;
  note?: TextKey;
  /** Choices make radio buttons; without them the control is a switch. */
  choices?: SettingChoice[];
  /** Stands after values that are shown as they are. */
  unit?: TextKey;
  /**
   * Left undefined, it counts as hidden.
   */
  isShown?: boolean;
}

/**
 * The model's configuration lists rates by hz, while the reportRate setting holds the code. The
 * numbers in the text keys don't follow the order of the rates.
 */
const reportRates = [
  { hz: 1000, text: 'report_rate1', code: 3 },
  { hz: 2000, text: 'report_rate4', code: 4 },
  { hz: 4000, text: 'report_rate2', code: 5 },
  { hz: 8000, text: 'report_rate3', code: 6 },
] as const;

/**
 * The text keys of 2 and 3 are not in numeric order; the value is what is stored.
 */
const systems: SettingChoice[] = [
  { value: 0, text: 'fun2_4097' },
  { value: 1, text: 'fun2_4098' },
  { value: 2, text: 'fun2_4100' },
  { value: 3, text: 'fun2_4099' },
];

const pushButtonList: SettingChoice[] = [
  { value: 0, text: 'push_button_mode1' },
  { value: 1, text: 'push_button_mode2' },
  { value: 2, text: 'push_button_mode3' },
];

/**
 * Filtering the table keeps its rising order however the model lists its rates, and drops rates
 * that it doesn't know. Without a list the result is empty.
 */
const reportRateListOf = (config?: KeyboardConfig) =>
  reportRates.filter(({ hz }) => config?.settingsConfig?.reportRateList?.includes(hz));

const systemModeListOf = (config?: KeyboardConfig) =>
  systems.filter(({ value }) => config?.settingsConfig?.systemModeList?.includes(value));

/**
 * A missing report rate becomes code 6, which is 8000 Hz, and a missing key delay becomes 3. The
 * power mode falls back on 0 as well as on a missing value: a stored 0 with a first endurance mode
 * of 1 reads as 1, and without endurance modes it stays 0.
 */
export function readSettings(stored: Partial<GameModeInfo>, config?: KeyboardConfig): DeviceSettings {
  // Negative times count as off: a stored -1 becomes 0, and isOpenSleepMode is then false.
  const sleepTime = Math.max(stored.sleepTime ?? 0, 0);
  // Flags that the record keeps as numbers are on at exactly 1; writeSettings turns them back into
  // 1 or 0. The three key locks are booleans on both sides.
  return {
    isOpenSleepMode: sleepTime > 0,
    sleepTime,
    tftTimeMode: stored.tftDisplayTime ?? 0,
    keyDelay: stored.keyDelay ?? 3,
    isSingleKeyWakeup: stored.singleKeyWakeup === 1,
    isStabilityMode: stored.stabilityMode === 1,
    isAutoCalibration: stored.autoCalibration === 1,
    isDisableWinKey: stored.isDisableWinKey ?? false,
    isDisableAltTab: stored.isDisableAltTab ?? false,
    isDisableAltF4: stored.isDisableAltF4 ?? false,
    reportRate: stored.reportRate ?? 6,
    wirelessReportRate: stored.wirelessReportRate ?? 0,
    currentEnduranceMode: stored.powerMode || config?.settingsConfig?.enduranceConfig?.[0]?.value || 0,
    pushButtonMode: stored.pushButtonMode ?? 0,
    systemMode: stored.systemMode ?? 0,
  };
}

/** The fields of the stored record that the settings own; the record's other fields are sent as they stand. */
export const writeSettings = (settings: DeviceSettings, config?: KeyboardConfig): Partial<GameModeInfo> => ({
  sleepTime: settings.isOpenSleepMode ? settings.sleepTime : 0,
  tftDisplayTime: settings.tftTimeMode,
  keyDelay: settings.keyDelay,
  singleKeyWakeup: Number(settings.isSingleKeyWakeup),
  stabilityMode: Number(settings.isStabilityMode),
  autoCalibration: Number(settings.isAutoCalibration),
  isDisableWinKey: settings.isDisableWinKey,
  isDisableAltTab: settings.isDisableAltTab,
  isDisableAltF4: settings.isDisableAltF4,
  reportRate: settings.reportRate,
  wirelessReportRate: settings.wirelessReportRate,
  powerMode: config?.settingsConfig?.enduranceConfig?.length ? settings.currentEnduranceMode : 0,
  pushButtonMode: settings.pushButtonMode,
  systemMode: settings.systemMode,
});

/** Over 2.4 GHz the rate is a frequency of its own, on keyboards that have one. */
const hasWirelessRate = (settings: DeviceSettings, config?: KeyboardConfig) =>
  config?.connectType === '2.4G' && settings.wirelessReportRate !== 0;

/**
 * Changes the passed settings in place, and just one of the two rate fields. Over 2.4 GHz with a
 * wireless rate of 2000, forcing 1000 sets that rate to 1000 and leaves reportRate alone; over a
 * cable it sets reportRate to code 3.
 */
export function forceReportRate(settings: DeviceSettings, hz: 1000 | 8000, config?: KeyboardConfig) {
  if (hasWirelessRate(settings, config)) settings.wirelessReportRate = hz;
  else settings.reportRate = hz === 1000 ? 3 : 6;
}

/** The settings that the model has. */
export function settingEntriesOf(settings: DeviceSettings, config?: KeyboardConfig): SettingEntry[] {
  // Without a configuration no entry passes the filter at the end, so the page gets an empty
  // table.
  const shown = config?.settingsConfig ?? {};
  // Decides both the field and the unit of the rate control: the choice of 4000 Hz has the value
  // 4000 in wirelessReportRate, but 5 in reportRate. The two must change together.
  const isWireless = hasWirelessRate(settings, config);
  const entries: SettingEntry[] = [
    {
      field: 'sleepTime',
      title: 'sleepMode',
      isShown: config?.connectType === '2.4G' || shown.isShowSleepMode,
    },
    {
      field: 'tftTimeMode',
      title: 'show_time',
      choices: [
        { value: 0, text: 'time_1' },
        { value: 1, text: 'time_2' },
      ],
      isShown: shown.isShowTftTimeMode,
    },
    {
      field: 'keyDelay',
      title: 'gif_text15',
      note: 'gif_text16',
      choices: [1, 2, 3, 4, 5].map((value) => ({ value })),
      unit: 'gif_text14',
      isShown: shown.isShowKeyDelay,
    },
    {
      field: 'isSingleKeyWakeup',
      title: 'all_key_name',
      note: 'all_key_text',
      isShown: shown.isShowSingleKeyWakeup,
    },
    {
      field: 'isStabilityMode',
      title: 'stabilize',
      note: 'stabilize_text',
      isShown: shown.isShowStabilityMode,
    },
    {
      field: 'isAutoCalibration',
      title: 'auto_calibration',
      note: 'auto_calibration_text',
      isShown: shown.isShowAutoCalibration,
    },
    {
      field: 'isDisableWinKey',
      title: 'disable_win_key',
      note: 'disable_win_key_text',
      isShown: shown.isShowDisableWinKey,
    },
    {
      field: 'isDisableAltTab',
      title: 'disable_alt_tab',
      note: 'disable_alt_tab_text',
      isShown: shown.isShowDisableAltTab,
    },
    {
      field: 'isDisableAltF4',
      title: 'disable_alt_f4',
      note: 'disable_alt_f4_text',
      isShown: shown.isShowDisableAltF4,
    },
    {
      field: isWireless ? 'wirelessReportRate' : 'reportRate',
      title: 'report_rate_title',
      note: 'gif_text17',
      choices: reportRateListOf(config).map(({ hz, code, text }) => ({
        value: isWireless ? hz : code,
        text,
      })),
      isShown: shown.isShowReportRate,
    },
    {
      field: 'currentEnduranceMode',
      title: 'endurance_title',
      isShown: Boolean(shown.enduranceConfig?.length),
    },
    {
      field: 'pushButtonMode',
      title: 'push_button_title',
      choices: pushButtonList,
      isShown: shown.isShowPushButtonMode,
    },
    {
      field: 'systemMode',
      title: 'settings_tab_system',
      choices: systemModeListOf(config),
      isShown: shown.isShowSystemMode,
    },
  ];
  // Entries are left out but not reordered, so the table above sets the order on the page.
  return entries.filter(({ isShown }) => isShown);
}
