/**
 * Shapes a lighting mode as a number with its text and icon; everything about its controls is
 * optional.
 */
export interface LightingMode {
  value: number;
  text: string;
  icon: string;
  isShowSpeed?: boolean;
  isShowDirection?: boolean;
  directionPosition?: 'top' | 'left';
  directionValue?: number;
  isShowColor?: boolean;
  isShowSecondaryRGB?: boolean;
  isShowEffectModeType?: boolean;
  effectModeTypeOptions?: { text: string; value: number }[];
  isHideColorMode?: boolean;
  sort?: number;
}
