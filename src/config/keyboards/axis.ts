import type { AxisType } from '../deviceConfig';

/** A kind of magnetic switch, measured in millimetres. */
export const axis = (
  name: AxisType['name'],
  value: number,
  maxSensitivity: number,
  axisInfo?: number,
): AxisType => ({
  name,
  value,
  ...(axisInfo === undefined ? {} : { axisInfo }),
  minSensitivity: 0.01,
  maxSensitivity,
  sensitivityValue: 0.1,
});
