import type { AxisType, KeyboardConfig } from '@/config/deviceConfig';

/** Catalogue keys of the switches that a keyboard reports itself, by their code. */
const axisInfoNames: (AxisType['name'] | undefined)[] = [
  undefined,
  'king',
  'jade',
  'axis_16',
  'axis_13',
  'axis_9',
  'ci-jing-zhou',
  'green',
  'jing-mo-zhou',
  'panda',
  'axis_4',
  'hai-mu-bei-ji-zhou',
  'axis_5',
  'he-jin-huang-lan-zhou',
  'ci-shuang-zhou',
  'axis_11',
  'axis_12',
  'axis_1',
  'key_v10',
  'key_v8',
  'key_v9',
  'key_v7',
  'lan-tian-zhou',
  'axis_10',
  'axis_20',
  'axis_21',
  'axis_29',
  'axis_30',
  'axis_31',
  'axis_7',
];

export interface SwitchTypes {
  /** What a key has whose own type was never set. */
  initial: number | undefined;
  list: AxisType[];
}

/** The switch types that a model offers, corrected by what the keyboard says it was built with. */
export function switchTypesOf(config: KeyboardConfig['performanceConfig'], reported = 0): SwitchTypes {
  const { axisList = [], defaultAxisValue } = config ?? {};
  const known = axisList.find(({ axisInfo }) => axisInfo === reported);
  if (known) return { initial: known.value, list: axisList };
  const name = axisInfoNames[reported];
  return {
    initial: defaultAxisValue,
    list: name
      ? axisList.map((type) => (type.value === defaultAxisValue ? { ...type, name } : type))
      : axisList,
  };
}
