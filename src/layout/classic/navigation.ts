import type { TextKey } from '@/locales/textKey';

interface NavigationEntry {
  routeName: string;
  text: TextKey;
  icon: string;
  /** Class of the icon that some editions put in its place. */
  supplierIcon?: string;
}

/** Every view that a device may offer, in the order of the side bar. */
export const navigation: NavigationEntry[] = [
  { routeName: 'customKeys', text: 'icon_3', icon: 'i-carbon:keyboard', supplierIcon: 'custom-keys-icon' },
  { routeName: 'lighting', text: 'icon_1', icon: 'i-carbon:light', supplierIcon: 'lighting-icon' },
  { routeName: 'macro', text: 'icon_5', icon: 'i-carbon:flow', supplierIcon: 'macro-icon' },
  { routeName: 'performance', text: 'icon_2', icon: 'i-carbon:meter-alt', supplierIcon: 'performance-icon' },
  { routeName: 'trigger', text: 'nav_trigger', icon: 'i-carbon:down-to-bottom' },
  {
    routeName: 'advancedKeys',
    text: 'icon_4',
    icon: 'i-carbon:layers',
    supplierIcon: 'advanced-keys-icon',
  },
  { routeName: 'led', text: 'icon_8', icon: 'i-carbon:grid', supplierIcon: 'led-icon' },
  { routeName: 'tft', text: 'icon_9', icon: 'i-carbon:screen' },
  { routeName: 'community', text: 'icon_7', icon: 'i-carbon:group' },
  { routeName: 'settings', text: 'setting', icon: 'i-carbon:settings', supplierIcon: 'settings-icon' },
  { routeName: 'mouseKeys', text: 'icon_3', icon: 'i-carbon:cursor-1' },
  { routeName: 'mouseDpi', text: 'nav_mouse_dpi', icon: 'i-carbon:meter-alt' },
  { routeName: 'mouseLighting', text: 'nav_mouse_lighting', icon: 'i-carbon:light' },
  { routeName: 'mouseParameter', text: 'nav_mouse_parameter', icon: 'i-carbon:settings-adjust' },
  { routeName: 'mouseMacro', text: 'icon_5', icon: 'i-carbon:flow' },
  { routeName: 'mouseSettings', text: 'setting', icon: 'i-carbon:settings' },
];
