/*
 * Lists the tabs of the settings as data, in an array whose entries name their text, their icon
 * and, for some, the device settings that belong there.
 */
import type { DeviceSettings } from '@/composables/settings/deviceSettings';
import type { TextKey } from '@/locales/textKey';

interface SettingTab {
  name: string;
  text: TextKey;
  icon: string;
  /** The device's settings that stand there, in this order. Without one that the device has, the tab isn't offered. */
  fields?: (keyof DeviceSettings)[];
}

/**
 * The field names are checked against DeviceSettings, so a setting that is renamed there fails to
 * compile here. The first and the last tab name no fields and so depend on no setting.
 */
export const settingTabs: SettingTab[] = [
  { name: 'update', text: 'settings_tab_update', icon: 'i-carbon:upgrade' },
  {
    name: 'keys',
    text: 'settings_tab_keys',
    icon: 'i-carbon:keyboard',
    fields: [
      'keyDelay',
      'reportRate',
      'wirelessReportRate',
      'currentEnduranceMode',
      'isStabilityMode',
      'isAutoCalibration',
      'isDisableWinKey',
      'isDisableAltTab',
      'isDisableAltF4',
      'pushButtonMode',
      'systemMode',
    ],
  },
  { name: 'screen', text: 'settings_tab_screen', icon: 'i-carbon:screen', fields: ['tftTimeMode'] },
  {
    name: 'wireless',
    text: 'settings_tab_wireless',
    icon: 'i-carbon:wifi',
    fields: ['sleepTime', 'isSingleKeyWakeup'],
  },
  { name: 'system', text: 'settings_tab_system', icon: 'i-carbon:settings' },
];
