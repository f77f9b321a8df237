import type { FrameEntry } from '@/composables/useDeviceFrame';

/** Every view that a keyboard may offer, in the order of the side bar. */
export const navigation: FrameEntry[] = [
  { routeName: 'customKeys', text: 'nav_custom_keys' },
  { routeName: 'lighting', text: 'nav_lighting' },
  { routeName: 'macro', text: 'nav_macro' },
  { routeName: 'performance', text: 'nav_performance' },
  { routeName: 'trigger', text: 'nav_trigger' },
  { routeName: 'advancedKeys', text: 'nav_advanced_keys' },
  { routeName: 'led', text: 'nav_led' },
  { routeName: 'tft', text: 'nav_tft' },
  { routeName: 'community', text: 'nav_community' },
  { routeName: 'settings', text: 'nav_settings' },
];
