/*
 * Lists the lighting modes as plain data, with a number, a text key, an icon and the settings that
 * apply to each. Key lights have a common list and an additional one whose numbers do not overlap,
 * while the light box and the side light each have a list of their own. Small shared fragments are
 * spread into the entries to switch settings on. Nothing here talks to a keyboard or keeps state,
 * so a mode is changed by editing its entry.
 */
import type { TextKey } from '@/locales/textKey';
/**
 * Only `value`, `text` and `icon` are required. A setting that does not apply is left out rather
 * than set to false, so readers have to treat undefined as off.
 */
export interface LightingMode {
  /**
   * Unique within one list only: 1 is `lighting_icon1` for the key lights but `lighting_icon24`
   * for the light box. The lighting records give the mode a single byte, so a number has to stay
   * within 0 to 255.
   */
  value: number;
  /**
   * Not an identifier: `lighting_icon7` is mode 7 of the key lights and mode 3 of the light box.
   * Its number need not follow `value` either, as mode 254 has `lighting_icon28`.
   */
  text: TextKey;
  /**
   * May repeat within a list, as modes 28 and 30 share one icon.
   */
  icon: string;
  /**
   * Among the key lights, modes 1, 28, 30 and 128 go without it.
   */
  isShowSpeed?: boolean;
  /**
   * Comes together with the next two fields, through `horizontal` or `vertical`.
   */
  isShowDirection?: boolean;
  /**
   * In these lists 'left' goes with a `directionValue` of 0 and 'top' with 3.
   */
  directionPosition?: 'top' | 'left';
  directionValue?: number;
  /**
   * Among the key lights, modes 6, 8 and 23 go without it.
   */
  isShowColor?: boolean;
  /**
   * Set by mode 254 alone; the key-light effect has separate bytes for a second colour.
   */
  isShowSecondaryRGB?: boolean;
  isShowEffectModeType?: boolean;
  /**
   * Needed where `isShowEffectModeType` is set. Mode 254 offers the values 0 to 3.
   */
  effectModeTypeOptions?: { text: TextKey; value: number }[];
  /**
   * A negative flag, so entries that say nothing keep the colour mode. Mode 29 sets it and still
   * has `isShowColor`.
   */
  isHideColorMode?: boolean;
  /**
   * Independent of `value` and of the place in the array: light-box mode 5 has 500, the highest of
   * its list. Numbers may repeat, as with modes 31 and 33 at 100, so they give no strict order on
   * their own. In the common key-light list it is ten times the mode, for example 120 for mode 12.
   */
  sort?: number;
}

/** The mode that shows one colour a key. */
export const CUSTOM_LIGHTING_MODE = 128;

/**
 * The fragments are copied into each entry by the spread, so changing one entry at run time leaves
 * the others alone.
 */
const speed = { isShowSpeed: true };
const color = { isShowColor: true };
/**
 * Without `as const` the position would widen to string and no longer fit `LightingMode`.
 */
const horizontal = { isShowDirection: true, directionPosition: 'left', directionValue: 0 } as const;
/**
 * Used by mode 10 alone. It has the same keys as `horizontal`, so if an entry spread both, the
 * later one would win.
 */
const vertical = { isShowDirection: true, directionPosition: 'top', directionValue: 3 } as const;

/** Key-light effects of every model, unless its record hides one. */
export const defalutLightingModeList: LightingMode[] = [
  { value: 1, text: 'lighting_icon1', icon: 'i-carbon:sun', sort: 10, ...color },
  { value: 2, text: 'lighting_icon2', icon: 'i-carbon:data-enrichment', sort: 20, ...speed, ...color },
  { value: 3, text: 'lighting_icon3', icon: 'i-carbon:idea', sort: 30, ...speed, ...color },
  { value: 4, text: 'lighting_icon4', icon: 'i-ion:sparkles-outline', sort: 40, ...speed, ...color },
  { value: 5, text: 'lighting_icon5', icon: 'i-carbon:snow-heavy', sort: 50, ...speed, ...color },
  { value: 6, text: 'lighting_icon6', icon: 'i-ion:flower-outline', sort: 60, ...speed },
  { value: 7, text: 'lighting_icon7', icon: 'i-carbon:windy', sort: 70, ...speed, ...color },
  { value: 8, text: 'lighting_icon8', icon: 'i-ion:ios-loop-strong', sort: 80, ...speed },
  { value: 9, text: 'lighting_icon9', icon: 'i-carbon:soil-moisture-global', sort: 90, ...speed, ...color },
  {
    value: 10,
    text: 'lighting_icon10',
    icon: 'i-carbon:chevron-sort',
    sort: 100,
    ...speed,
    ...vertical,
    ...color,
  },
  {
    value: 11,
    text: 'lighting_icon11',
    icon: 'i-carbon:binding-02',
    sort: 110,
    ...speed,
    ...horizontal,
    ...color,
  },
  {
    value: 12,
    text: 'lighting_icon12',
    icon: 'i-carbon:mountain',
    sort: 120,
    ...speed,
    ...horizontal,
    ...color,
  },
  { value: 13, text: 'lighting_icon13', icon: 'i-carbon:lightning', sort: 130, ...speed, ...color },
  { value: 14, text: 'lighting_icon14', icon: 'i-carbon:switch-layer-2', sort: 140, ...speed, ...color },
  { value: 15, text: 'lighting_icon15', icon: 'i-ion:radio-outline', sort: 150, ...speed, ...color },
  {
    value: 16,
    text: 'lighting_icon16',
    icon: 'i-carbon:smoke',
    sort: 160,
    ...speed,
    ...horizontal,
    ...color,
  },
  { value: 17, text: 'lighting_icon17', icon: 'i-ion:prism-outline', sort: 170, ...speed, ...color },
  {
    value: 18,
    text: 'lighting_icon18',
    icon: 'i-ion:rainy-outline',
    sort: 180,
    ...speed,
    ...horizontal,
    ...color,
  },
  {
    value: 19,
    text: 'lighting_icon19',
    icon: 'i-ion:swap-horizontal-outline',
    sort: 190,
    ...speed,
    ...color,
  },
  {
    value: CUSTOM_LIGHTING_MODE,
    text: 'lighting_icon20',
    icon: 'i-ion:create-outline',
    sort: 1280,
    ...color,
  },
];

/** Key-light effects of the models that list them. */
export const appendLightingModeList: LightingMode[] = [
  { value: 23, text: 'lighting_icon21', icon: 'i-tabler:windmill', sort: 230, ...speed, ...horizontal },
  { value: 24, text: 'lighting_icon22', icon: 'i-carbon:data-collection', sort: 240, ...speed, ...color },
  {
    value: 25,
    text: 'lighting_icon23',
    icon: 'i-ion:recording-sharp',
    sort: 250,
    ...speed,
    ...horizontal,
    ...color,
  },
  {
    value: 254,
    text: 'lighting_icon28',
    icon: 'i-carbon:favorite',
    sort: 260,
    ...speed,
    ...color,
    isShowSecondaryRGB: true,
    isShowEffectModeType: true,
    effectModeTypeOptions: [
      { text: 'color_model_heart', value: 0 },
      { text: 'color_model_background', value: 1 },
      { text: 'color_model_both', value: 2 },
      { text: 'color_model_constant', value: 3 },
    ],
  },
  { value: 26, text: 'lighting_icon34', icon: 'i-carbon-tides', sort: 270, ...speed, ...color },
  { value: 27, text: 'lighting_icon35', icon: 'i-hugeicons:microchip', sort: 280, ...speed, ...color },
  { value: 28, text: 'lighting_icon37', icon: 'i-carbon:sun', sort: 10, ...color },
  {
    value: 29,
    text: 'lighting_icon38',
    icon: 'i-carbon:windy',
    sort: 30,
    ...speed,
    ...color,
    isHideColorMode: true,
  },
  { value: 30, text: 'lighting_icon39', icon: 'i-carbon:sun', sort: 40, ...color },
  { value: 31, text: 'lighting_icon40', icon: 'i-carbon:chevron-sort', sort: 100, ...speed, ...color },
  { value: 32, text: 'lighting_icon41', icon: 'i-carbon:windy', sort: 70, ...speed, ...color },
  { value: 33, text: 'lighting_icon42', icon: 'i-carbon:chevron-sort', sort: 100, ...speed, ...color },
];

/** Light-box and side-light modes count on their own: their numbers are not those of the key lights. */
export const lightBoxModeList: LightingMode[] = [
  { value: 1, text: 'lighting_icon24', icon: 'i-carbon:ibm-event-streams', sort: 10, ...speed },
  { value: 2, text: 'lighting_icon1', icon: 'i-carbon:sun', sort: 20, ...color },
  { value: 3, text: 'lighting_icon7', icon: 'i-carbon:windy', sort: 30, ...speed, ...color },
  { value: 4, text: 'lighting_icon8', icon: 'i-ion:ios-loop-strong', sort: 40, ...speed },
  { value: 5, text: 'lighting_icon25', icon: 'i-carbon:close-outline', sort: 500 },
  { value: 6, text: 'lighting_icon26', icon: 'i-carbon:global-loan-and-trial', sort: 50, ...speed },
  {
    value: 7,
    text: 'lighting_icon27',
    icon: 'i-carbon:ibm-cloud-direct-link-2-dedicated',
    sort: 60,
    ...speed,
  },
  { value: 8, text: 'lighting_icon29', icon: 'i-hugeicons:lamp', sort: 70, ...speed },
  { value: 9, text: 'lighting_icon30', icon: 'i-hugeicons:lamp', sort: 80, ...speed },
  { value: 10, text: 'lighting_icon31', icon: 'i-hugeicons:lamp', sort: 90, ...speed },
  { value: 11, text: 'lighting_icon32', icon: 'i-hugeicons:lamp', sort: 100, ...speed },
  { value: 12, text: 'lighting_icon36', icon: 'i-ion:star-outline', sort: 100, ...speed },
];

/**
 * Modes 1 to 5 match those of the light box, but 6 is a different effect, with a colour instead of
 * a speed, and there is no 7 or above. A mode number therefore has to be looked up in the list of
 * its own area.
 */
export const sideLightModeList: LightingMode[] = [
  { value: 1, text: 'lighting_icon24', icon: 'i-carbon:ibm-event-streams', sort: 10, ...speed },
  { value: 2, text: 'lighting_icon1', icon: 'i-carbon:sun', sort: 20, ...color },
  { value: 3, text: 'lighting_icon7', icon: 'i-carbon:windy', sort: 30, ...speed, ...color },
  { value: 4, text: 'lighting_icon8', icon: 'i-ion:ios-loop-strong', sort: 40, ...speed },
  { value: 5, text: 'lighting_icon25', icon: 'i-carbon:close-outline', sort: 500 },
  { value: 6, text: 'lighting_icon33', icon: 'i-carbon:auto-scroll', sort: 60, ...color },
];
