/*
 * Gives the 8K keyboard's receiver the cable record under its own ids.
 */
import { kavri8K } from '../kavriKeyboards';

export const keyboardConfig = kavri8K({
  vendorId: 3141,
  productId: 65278,
  name: '2.4G Dongle',
  connectType: '2.4G',
});
