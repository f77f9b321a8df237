/*
 * Fills the shared mouse record with a picture and six pages, lighting included.
 */
import { zemtoMouse } from '../../zemtoMouse';

export const mouseConfig = zemtoMouse('qev.png', [
  'mouseKeys',
  'mouseDpi',
  'mouseLighting',
  'mouseParameter',
  'mouseMacro',
  'mouseSettings',
]);
