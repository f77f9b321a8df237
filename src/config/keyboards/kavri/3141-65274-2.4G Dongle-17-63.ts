/*
 * Gives the 1K keyboard's receiver the cable record under its own ids.
 */
import { kavri1K } from '../kavriKeyboards';

export const keyboardConfig = kavri1K({
  vendorId: 3141,
  productId: 65274,
  name: '2.4G Dongle',
  connectType: '2.4G',
});
