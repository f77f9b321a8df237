import type { WheelKey } from '@/records/deviceRecord';

/** `knob-dot` and `knob-mirrored` are drawn by the knob panel. */
export const volumeKnob: WheelKey[] = [
  { value: 13, action: 'right', text: 'medium_text9', name: '音量 +', className: 'i-carbon:rotate' },
  { value: 15, action: 'center', text: 'medium_text11', name: '静音', className: 'knob-dot' },
  {
    value: 14,
    action: 'left',
    text: 'medium_text10',
    name: '音量 -',
    className: 'i-carbon:rotate knob-mirrored',
  },
];
