/*
 * Fills the shared mouse record with another picture and no lighting page.
 */
import { zemtoMouse } from '../../zemtoMouse';

export const mouseConfig = zemtoMouse('ZEMTO USB Mouse.png', [
  'mouseKeys',
  'mouseDpi',
  'mouseParameter',
  'mouseMacro',
  'mouseSettings',
]);
