/*
 * Checks the lanes and partners that `laneSteps` gives to short key sequences, written as strings.
 */
import { expect, test } from 'vitest';
import { laneSteps } from './stepLanes';

/** Capital letters are presses, small ones releases. */
const steps = (keys: string) =>
  [...keys].map((key) => ({
    name: key,
    text: '' as const,
    value: key.toLowerCase().charCodeAt(0),
    isPress: key !== key.toLowerCase(),
    delay: 5,
    actionType: 3,
  }));

// In `ABab`, B goes down at index 1 while A's line still holds lane 0 up to index 2, so B gets
// lane 1. In `AAab` the first A meets another press before a release and stays alone.
test.each([
  ['one after the other', 'AaBb', ['0start', '0end', '0start', '0end'], [1, 0, 3, 2]],
  ['overlapping', 'ABab', ['0start', '0through 1start', '0end 1through', '1end'], [2, 3, 0, 1]],
  ['inside another', 'ABba', ['0start', '0through 1start', '0through 1end', '0end'], [3, 2, 1, 0]],
  ['without a partner', 'AAab', ['0alone', '0start', '0end', '0alone'], [undefined, 2, 1, undefined]],
])('keys %s', (_, keys, lines, partners) => {
  const laned = laneSteps(steps(keys));
  expect(laned.map(({ marks }) => marks.map(({ lane, kind }) => `${lane}${kind}`).join(' '))).toEqual(lines);
  expect(laned.map(({ partner }) => partner)).toEqual(partners);
});
