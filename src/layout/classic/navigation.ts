import type { FrameEntry } from '@/composables/useDeviceFrame';

/** Every view that a device may offer, in the order of the side bar. */
export const navigation: FrameEntry[] = [
  { routeName: 'customKeys', text: 'icon_3' },
  { routeName: 'lighting', text: 'icon_1' },
  { routeName: 'macro', text: 'icon_5' },
  { routeName: 'performance', text: 'icon_2' },
  { routeName: 'trigger', text: 'nav_trigger' },
  { routeName: 'advancedKeys', text: 'icon_4' },
  { routeName: 'led', text: 'icon_8' },
  { routeName: 'tft', text: 'icon_9' },
  { routeName: 'community', text: 'icon_7' },
  { routeName: 'settings', text: 'setting' },
  { routeName: 'mouseKeys', text: 'icon_3' },
  { routeName: 'mouseDpi', text: 'nav_mouse_dpi' },
  { routeName: 'mouseLighting', text: 'nav_mouse_lighting' },
  { routeName: 'mouseParameter', text: 'nav_mouse_parameter' },
  { routeName: 'mouseMacro', text: 'icon_5' },
  { routeName: 'mouseSettings', text: 'setting' },
];
