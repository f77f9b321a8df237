/*
 * Records the 8K keyboard by cable; the file name is its lookup key.
 */
import { kavri8K } from '../kavriKeyboards';

export const keyboardConfig = kavri8K({
  vendorId: 14502,
  productId: 10059,
  name: 'KAVRI 8K',
  connectType: 'USB',
});
