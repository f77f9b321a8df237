import type { KeyboardConfig } from '@/config/deviceConfig';
import type { TextKey } from '@/locales/textKey';
import { isWindows } from '@/utils/platform';

interface LightingTab {
  /** Also the file of the tab's controls. */
  name: string;
  /** Key of its text. */
  label: TextKey;
  isOffered: (config: KeyboardConfig) => boolean;
  /** The keys on the screen show the colours that the keyboard reports, read again and again. */
  isLive?: boolean;
  /** The effect that the keyboard is given when the tab opens; without one it keeps its own. */
  effectMode?: number;
}

/** The effect in which a keyboard plays the animation that it was sent. */
export const ANIMATION_MODE = 255;

/**
 * The tabs of the lighting page, in their order.
 *
 * To add one: a row here, and its controls, `<name>.vue` in `src/components/lighting/tabs/`. They get the page's
 * model (`page: LightingPage`), live while their tab is open, show colours on the keys by setting
 * `page.keyColors`, write through `page.useLightWriter`, and stream only while `page.isSwitching` is false.
 * A file of the same name in `stages/` takes the key grid's place; what both share goes into a `createSharedComposable`.
 */
export const lightingTabs: LightingTab[] = [
  { name: 'color', label: 'color_name', isOffered: () => true, isLive: true },
  {
    name: 'lightBox',
    label: 'light_box',
    isOffered: ({ lightingConfig }) => lightingConfig?.isShowLightBox === true,
    isLive: true,
  },
  {
    name: 'sideLight',
    label: 'side_light',
    isOffered: ({ lightingConfig }) => lightingConfig?.isShowSideLight === true,
    isLive: true,
  },
  {
    name: 'music',
    label: 'icon_6',
    isOffered: ({ musicConfig }) => musicConfig !== undefined && isWindows(),
  },
  {
    name: 'musicDiy',
    label: 'music_diy',
    isOffered: ({ musicConfig }) => musicConfig?.version === 2 && musicConfig.isEnableMusicDiy === true,
  },
  {
    name: 'gif',
    label: 'gif_text2',
    isOffered: ({ lightingConfig }) => lightingConfig?.isShowGifEffect === true,
    effectMode: ANIMATION_MODE,
  },
  {
    name: 'aiLighting',
    label: 'ai-lighting',
    isOffered: ({ musicConfig }) => musicConfig?.version === 2 && musicConfig.isEnableAILighting === true,
  },
];
