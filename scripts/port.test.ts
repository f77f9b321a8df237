/*
 * Pins both ends of the accepted range: 1024 and 65534 pass while 1023 and 65535 throw, and an
 * unset or empty setting gives 18620.
 */
import { expect, test } from 'vitest';
import { portFrom } from './port.ts';

test.each([
  [undefined, 18620],
  ['', 18620],
  ['1024', 1024],
  ['65534', 65534],
])('the setting %j gives port %i', (setting, port) => expect(portFrom(setting)).toBe(port));

test.each(['0', '80', '1023', '65535', '-5000', '2000.5', 'abc'])(
  '%j is refused with what is wanted',
  (setting) =>
    expect(() => portFrom(setting)).toThrow(`"${setting}", but must be a number from 1024 to 65534`),
);
