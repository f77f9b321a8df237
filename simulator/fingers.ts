/** Whoever presses the keys of a simulated keyboard while it samples their travel. */
import { layout84 } from '../src/config/keyboards/layout84';
import { FULL_TRAVEL } from './firmware/switches';
import type { SimulatedKeyboard } from './models';

const keys = layout84.flat();
const PAUSE = 250;

const isSampling = (keyboard: SimulatedKeyboard) => keyboard.firmware.switches.sampling !== 'off';

/** The real keyboard in front of the page moves the simulated one's keys. */
export function followTyping(keyboards: SimulatedKeyboard[]) {
  const slotOf = (event: KeyboardEvent) => keys.find(({ key }) => key === event.code)?.value;
  // Before the page, which keeps the keys of a calibration to itself.
  addEventListener(
    'keydown',
    (event) => {
      const slot = slotOf(event);
      if (slot === undefined || event.repeat) return;
      for (const keyboard of keyboards.filter(isSampling)) void keyboard.glide(slot);
    },
    true,
  );
  addEventListener(
    'keyup',
    (event) => {
      const slot = slotOf(event);
      if (slot === undefined) return;
      for (const keyboard of keyboards.filter(isSampling)) void keyboard.glide(slot, 0);
    },
    true,
  );
}

/** Presses one key after the other, some not quite to the bottom, for as long as the keyboard samples. */
export async function pressByItself(keyboard: SimulatedKeyboard) {
  for (let at = 0; ; at = (at + 1) % keys.length) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE));
    const depth = at % 5 === 4 ? 0.7 * FULL_TRAVEL : FULL_TRAVEL;
    if (isSampling(keyboard)) await keyboard.press(keys[at]!.value, depth, PAUSE);
    else at = -1;
  }
}
