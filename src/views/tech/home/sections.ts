import { defineAsyncComponent, type Component } from 'vue';
import type { TextKey } from '@/locales/textKey';
import DeviceList from './DeviceList.vue';
import Preferences from './Preferences.vue';
import TestTools from './TestTools.vue';

/** What the start view offers, in this order. Each panel stays as it was left, and gets the view's logic as `home`. */
export const sections: { text: TextKey; icon: string; panel: Component }[] = [
  { text: 'myDevice', icon: 'i-carbon:keyboard', panel: DeviceList },
  { text: 'home_nav_test_tools', icon: 'i-carbon:tool-kit', panel: TestTools },
  { text: 'home_nav_preferences', icon: 'i-carbon:settings', panel: Preferences },
  {
    text: 'home_nav_feedback',
    icon: 'i-carbon:chat',
    panel: defineAsyncComponent(() => import('@/components/feedback/index.vue')),
  },
];
