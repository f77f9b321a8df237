/*
 * Records the 1K keyboard by cable, with its volume knob and lighting.
 */
import { kavri1K } from '../kavriKeyboards';

export const keyboardConfig = kavri1K({
  vendorId: 3141,
  productId: 32982,
  name: 'KAVRI 1K',
  connectType: 'USB',
});
